import type { Disposer } from '../../common/concurrency/disposers.ts';
import { describeError } from '../../common/describe-error.ts';
import type { ChatProxy } from '../../common/services/chat/chat.ts';
import type { AgentEventHub } from './agent-event-hub.ts';

/** A routine's chat shows the routine's card, so the chat list is read anew when a card changes. */
export function registerRoutineChatListRefresh(
  hub: Pick<AgentEventHub, 'subscribe'>,
  chat: Pick<ChatProxy, 'refreshChatList'>,
  logger: Pick<Console, 'warn'> = console,
): Disposer {
  return hub.subscribe('sidekick', ({ kind }) => {
    if (kind?.$case !== 'cardUi') return;
    chat.refreshChatList({}).catch((error) => logger.warn('[routine-chat-list-refresh] refresh failed', { error: describeError(error) }));
  });
}
