import type { ModuleEvents } from '../../common/agent-events.ts';
import { listeningEventChatId, listeningEventRecapId } from '../server/listening-events.ts';

/** What of a recap has to be read again. */
export interface Outdated {
  readonly card: boolean;
  /** The transcript, and the summary as a tree. */
  readonly artifact: boolean;
}

const NOTHING: Outdated = { card: false, artifact: false };

export interface FollowedRecap {
  readonly chatId: number;
  /** Without it, the recap is of the whole session. */
  readonly recapId: string | undefined;
  readonly live: boolean;
}

/** What an event of a listening means for one recap of it. */
export function outdatedBy(event: ModuleEvents['listening'], { chatId, recapId, live }: FollowedRecap): Outdated {
  if (listeningEventChatId(event) !== chatId) return NOTHING;
  switch (event.kind?.$case) {
    case 'summaryReady':
    case 'messageReady':
    case 'topicCard':
    case 'sweepContext':
      // Only "summaryReady" can name an episode's recap. The others are about the session's.
      return listeningEventRecapId(event) === recapId ? { card: true, artifact: true } : NOTHING;
    case 'sessionStarted':
    case 'statusChanged':
    case 'sessionClosed':
      // The transcript of a session tells whether it runs.
      return { card: true, artifact: recapId === undefined };
    case 'livePointsSediment':
      return { card: false, artifact: live };
    default:
      return NOTHING;
  }
}
