import { ChatMessageSource, ChatMessageSourceKind } from '../../common/services/chat/message.ts';
import { todoCards } from '../assistant/todo-card.ts';
import type { ServiceContext } from '../context.ts';
import { describeMoment } from '../language/wall-clock.ts';

const LATE_SECONDS = 60;

/** The routine that everybody has: it shows each to-do in its chat when that is due. While it is paused, only the reminder comes. */
export function todoRoutine({ broker, chats, conversations, identity, routines, todos }: ServiceContext): void {
  identity.accounts.giveToAll((account) => routines.forTodos(account));
  todos.showDueIn((account, { id_str, deadline_at }) => {
    const { id, status, triggerText } = routines.forTodos(account);
    const chat = status === 'active' ? routines.openChat(account, id) : undefined;
    if (!chat) return '';
    const source = ChatMessageSource.create({
      kind: ChatMessageSourceKind.CHAT_MESSAGE_SOURCE_KIND_TRIGGERED,
      viaRoutineId: id,
      triggerKind: 'event',
      triggerText,
    });
    const cardsJson = todoCards([id_str], `due-${id_str}-${deadline_at}`).map((card) => JSON.stringify(card));
    const now = Math.floor(Date.now() / 1000);
    // It may have waited for a device to come.
    const isLate = deadline_at !== null && now - deadline_at > LATE_SECONDS;
    const text = isLate ? `This was due ${describeMoment(deadline_at, now, routines.timeZoneOf(account))}.` : 'This is due now.';
    const message = chats.messages.say(chat, { text, cardsJson, source });
    broker.afterCommit(() => conversations.show(chat, message));
    return `zelu://sidekick?${new URLSearchParams({ id })}`;
  });
}
