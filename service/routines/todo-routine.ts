import type { Todo } from '../../common/server/api/tasks.ts';
import { ChatMessageSource, ChatMessageSourceKind } from '../../common/services/chat/message.ts';
import { todoCards } from '../assistant/todo-card.ts';
import type { ServiceContext } from '../context.ts';
import { isLate } from '../events/banners.ts';
import { describeMoment } from '../language/wall-clock.ts';

/** The routine that everybody has: it shows to-dos in its chat when they are due. While it is paused, only the reminder comes. */
export function todoRoutine({ broker, chats, conversations, identity, routines, todos }: ServiceContext): void {
  identity.accounts.giveToAll((account) => routines.forTodos(account));
  todos.showDueIn((account, due) => {
    const { id, status, triggerText } = routines.forTodos(account);
    const chat = status === 'active' ? routines.openChat(account, id) : undefined;
    const isSilent = routines.settings.of(id).is_silent === 1;
    if (!chat) return isSilent ? undefined : '';
    const source = ChatMessageSource.create({
      kind: ChatMessageSourceKind.CHAT_MESSAGE_SOURCE_KIND_TRIGGERED,
      viaRoutineId: id,
      triggerKind: 'event',
      triggerText,
    });
    const ids = due.map(({ id_str }) => id_str);
    const cardsJson = todoCards(ids, `due-${ids[0]}-${due[0]?.deadline_at}`).map((card) => JSON.stringify(card));
    const text = tellDue(due, routines.timeZoneOf(account));
    const message = chats.messages.say(chat, { text, cardsJson, source });
    broker.afterCommit(() => conversations.show(chat, message));
    return isSilent ? undefined : `zelu://sidekick?${new URLSearchParams({ id })}`;
  });
}

/** They may have waited for a device to come. */
function tellDue(due: readonly Todo[], timeZone: string): string {
  const missed = due.find(({ deadline_at }) => deadline_at !== null && isLate(deadline_at));
  if (due.length > 1) return missed ? `${due.length} to-dos were due in the meantime.` : `${due.length} to-dos are due now.`;
  return missed?.deadline_at ? `This was due ${describeMoment(missed.deadline_at, Date.now() / 1000, timeZone)}.` : 'This is due now.';
}
