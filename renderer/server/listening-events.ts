import type { ModuleEvent } from '../../common/agent-events.ts';

/** What listening events say about their session, wherever the case keeps it. */

const SNAPSHOT_CASES = ['sessionStarted', 'statusChanged', 'sessionClosed', 'finalized', 'messageReady', 'summaryReady', 'ownerLinkStage'];
const CHAT_CASES = ['livePoint', 'livePointsSediment', 'sweepContext', 'backgroundDelivery', 'topicCard', 'effort'];
const LISTENING_CASES = ['timelineItem', 'recapItem', 'effort'];

type Fields = Readonly<Record<string, unknown>>;

/** The payload of an event, whatever its case. */
export const payloadOf = ({ kind }: ModuleEvent): Fields => (kind?.[kind.$case] ?? {}) as Fields;

/** The place of a field that some cases keep in their snapshot and others in the payload itself. */
function fieldOf(event: ModuleEvent, name: string, payloadCases: readonly string[]): unknown {
  const $case = event.kind?.$case ?? '';
  const payload = payloadOf(event);
  if (SNAPSHOT_CASES.includes($case)) return (payload.snapshot as Fields | undefined)?.[name];
  return payloadCases.includes($case) ? payload[name] : undefined;
}

/** An id that travels as text, or null when there is none or a number can't hold it. */
export function eventIdentifierNumber(value: unknown): number | null {
  if (value === undefined || value === null || value === '') return null;
  const id = Number(value);
  return Number.isSafeInteger(id) ? id : null;
}

export const listeningEventChatId = (event: ModuleEvent) => eventIdentifierNumber(fieldOf(event, 'chatId', CHAT_CASES));

export function listeningEventListeningId(event: ModuleEvent): string | null {
  return (fieldOf(event, 'listeningId', LISTENING_CASES) as string | undefined) || event.header?.objectId || null;
}

/** The recap that became ready, where the event names one. */
export function listeningEventRecapId(event: ModuleEvent): string | undefined {
  return event.kind?.$case === 'summaryReady' ? (payloadOf(event).recapId as string) || undefined : undefined;
}

/** Whether the recap of the whole session is there or its session has ended. */
export function isTerminalSessionRecapEvent(event: ModuleEvent): boolean {
  const $case = event.kind?.$case;
  const { recapReady, recapKind } = payloadOf(event);
  return (
    $case === 'sessionClosed' || $case === 'finalized' || ($case === 'summaryReady' && recapReady === true && recapKind === 'session_full')
  );
}
