import type { MessageRefer } from '../../chat/messages/refer.ts';
import type { NewChatSession } from '../../chat/runtime/chat-controls.ts';
import type { ChatSession } from '../history/reducer.ts';

/** Which chat the ask panel is to show. */

/** The item of the home page that a chat is about. */
export interface HomeContext {
  readonly title: string;
  readonly iconUrl?: string;
  /** Where in the window the chat rises from. */
  readonly anchor?: { readonly left: number; readonly top: number };
  /** Reads the item again; nothing when it is no longer there. */
  readonly refreshReference?: () => Promise<HomeReference | undefined>;
}

export interface HomeReference {
  readonly title: string;
  readonly refer: MessageRefer;
}

interface AskContext {
  readonly home?: HomeContext | undefined;
  /** Called once the chat is on the screen. */
  readonly onPresented?: (() => void) | undefined;
}

export interface AskSessionTarget extends AskContext {
  readonly kind: 'session';
  readonly session: ChatSession;
  /** What the chat was created for. */
  readonly request?: NewChatSession;
}

export interface AskCreateTarget extends AskContext {
  readonly kind: 'create';
  readonly request: NewChatSession;
}

export type AskPanelTarget = AskSessionTarget | AskCreateTarget;

const REQUEST_FIELDS = [
  'chatType',
  'taskId',
  'routineId',
  'listeningReplaceActive',
  'listeningProactiveVariant',
  'listeningEpisodeRecapCapable',
] as const satisfies (keyof NewChatSession)[];

export const sameSessionRequest = (a: NewChatSession, b: NewChatSession): boolean => REQUEST_FIELDS.every((field) => a[field] === b[field]);

/** Whether the second is, or has become, what the first asks for. */
export function sameTarget(wanted: AskPanelTarget, shown: AskPanelTarget | null): boolean {
  if (wanted.kind === 'create') return shown?.request !== undefined && sameSessionRequest(wanted.request, shown.request);
  const { chatId, chatType } = wanted.session;
  return shown?.kind === 'session' && shown.session.chatId === chatId && shown.session.chatType === chatType;
}
