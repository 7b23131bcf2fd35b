import type { HomeContext } from '../../workspace/ask-zelu.ts';
import type { ChatSession, NewChatSession } from '../../workspace/chat-records.ts';

/** Which chat the ask panel is to show. */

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

/** Whether the shown chat is the wanted one, or a new chat that was created for the wanted purpose. */
export function sameTarget(wanted: AskPanelTarget, shown: AskPanelTarget | null): boolean {
  if (wanted.kind === 'create') return shown?.request !== undefined && sameSessionRequest(wanted.request, shown.request);
  const { chatId, chatType } = wanted.session;
  return shown?.kind === 'session' && shown.session.chatId === chatId && shown.session.chatType === chatType;
}
