import type { ChatRoutineReference } from '../../../common/services/chat/session.ts';
import type { RoutineCapabilities } from '../../../common/services/core.ts';
import type { RoutineAttribution } from '../../workspace/chat-records.ts';
import type { ChatSessionSummary } from '../chat-sidebar.ts';

/** What is known of the chat on a page, from wherever it is known first. */
export interface PageChatSources {
  /** Nothing was sent in it yet, so it belongs to no routine, whatever the link says. */
  readonly freshSession: boolean;
  readonly listed: ChatSessionSummary | undefined;
  /** The kind that the page's link names. */
  readonly linkedType: string | undefined;
  /** Whose chat it is, as the chat itself tells. */
  readonly reference: ChatRoutineReference | undefined;
  /** Who wrote in it. */
  readonly author: RoutineAttribution | undefined;
}

export interface PageRoutine {
  readonly id: string;
  readonly name: string;
  readonly iconUrl?: string;
}

export interface PageChat {
  /** The chat belongs to a routine, which writes there what it finds. */
  readonly isRoutineChat: boolean;
  /** The routine that the title names: the chat's own, or the one that a plain chat comes from. */
  readonly routine?: PageRoutine | undefined;
  readonly capabilities?: RoutineCapabilities | undefined;
  /** Empty where the chat has no name. */
  readonly title: string;
}

export function describePageChat({ freshSession, listed, linkedType, reference, author }: PageChatSources): PageChat {
  if (freshSession) return { isRoutineChat: false, title: '' };
  const title = listed?.title.trim() ?? '';
  const isRoutineChat = (listed?.chatType ?? linkedType) === 'routine_chat';
  if (!isRoutineChat) return { isRoutineChat, routine: listed?.routine ?? completeAuthor(author), title };

  const told = reference?.routineId ? { id: reference.routineId, name: reference.name, iconUrl: reference.iconUrl } : undefined;
  const routine = listed?.routine ?? told;
  const isTold = told !== undefined && told.id === routine?.id;
  return {
    isRoutineChat,
    routine,
    capabilities: isTold ? reference?.capabilities : listed?.routine?.capabilities,
    title: routine?.name || title,
  };
}

const completeAuthor = ({ id, name }: RoutineAttribution = {}): PageRoutine | undefined => (id && name ? { id, name } : undefined);
