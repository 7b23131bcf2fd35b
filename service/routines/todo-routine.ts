import type { ServiceContext } from '../context.ts';
import { isLate } from '../events/banners.ts';
import { describeMoment } from '../language/wall-clock.ts';
import type { DueTodo } from '../todos/todos.ts';
import { labelWhen } from './plan.ts';
import { cardsOfTodos, routineAddress, tellResult } from './tell-result.ts';

/** The routine that everybody has: it shows to-dos in its chat when they are due. While it is paused, only the reminder comes. */
export function todoRoutine(context: ServiceContext): void {
  const { identity, routines, routineRuns, todos } = context;
  identity.accounts.giveToAll((account) => routines.forTodos(account));
  todos.showDueIn((account, due) => {
    const routine = routines.forTodos(account);
    const { id, status } = routine;
    const chat = status === 'active' ? routines.openChat(account, id) : undefined;
    const isSilent = routines.settings.of(id).is_silent === 1;
    if (!chat) return isSilent ? undefined : '';
    const ids = due.map(({ id_str }) => id_str);
    const planned_at = due[0]?.due_at ?? 0;
    const text = tellDue(due, routines.timeZoneOf(account));
    const cause = `due-${ids[0]}-${planned_at}`;
    const run = routineRuns.end({ account, routine: Number(id), cause, planned_at, attempts: 0 });
    const message = { text, cardsJson: cardsOfTodos(ids, run) };
    tellResult({ chat, routine: { id, triggerText: labelWhen('todo-due') }, triggerKind: 'event' }, run, { message, words: text }, context);
    return isSilent ? undefined : routineAddress(id);
  });
}

/** They may have waited for a device to come. */
function tellDue(due: readonly DueTodo[], timeZone: string): string {
  const missed = due.find(({ due_at }) => isLate(due_at));
  if (due.length > 1) return missed ? `${due.length} to-dos were due in the meantime.` : `${due.length} to-dos are due now.`;
  if (missed) return `This was due ${describeMoment(missed.due_at, Date.now() / 1000, timeZone)}.`;
  // The card says since when.
  return due.some(({ due_at, deadline_at }) => due_at !== deadline_at) ? 'This is due again.' : 'This is due now.';
}
