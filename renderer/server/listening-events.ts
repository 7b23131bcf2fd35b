import { contentOf, type ModuleEvents } from '../../common/agent-events.ts';

/** What listening events say about their session, wherever the case keeps it. */

type ListeningEvent = ModuleEvents['listening'];

/** Some cases name their session in a snapshot, others in the payload itself. */
function sessionOf({ kind }: ListeningEvent): { readonly chatId?: string; readonly listeningId?: string } {
  switch (kind?.$case) {
    case 'sessionStarted':
    case 'statusChanged':
    case 'sessionClosed':
    case 'finalized':
    case 'messageReady':
    case 'summaryReady':
    case 'ownerLinkStage':
      return contentOf(kind).snapshot ?? {};
    case 'livePoint':
    case 'livePointsSediment':
    case 'sweepContext':
    case 'backgroundDelivery':
    case 'topicCard':
    case 'timelineItem':
    case 'recapItem':
    case 'effort':
      return contentOf(kind);
    default:
      return {};
  }
}

/** An id that travels as text, or null when there is none or a number can't hold it. */
export function eventIdentifierNumber(value: string | undefined): number | null {
  const id = Number(value);
  return value && Number.isSafeInteger(id) ? id : null;
}

export const listeningEventChatId = (event: ListeningEvent) => eventIdentifierNumber(sessionOf(event).chatId);

export function listeningEventListeningId(event: ListeningEvent): string | null {
  return sessionOf(event).listeningId || event.header?.objectId || null;
}

/** The recap that became ready, where the event names one. */
export function listeningEventRecapId({ kind }: ListeningEvent): string | undefined {
  return kind?.$case === 'summaryReady' ? kind.summaryReady.recapId || undefined : undefined;
}

/** Whether the recap of the whole session is there or its session has ended. */
export function isTerminalSessionRecapEvent({ kind }: ListeningEvent): boolean {
  if (kind?.$case !== 'summaryReady') return kind?.$case === 'sessionClosed' || kind?.$case === 'finalized';
  const { recapReady, recapKind } = kind.summaryReady;
  return recapReady && recapKind === 'session_full';
}
