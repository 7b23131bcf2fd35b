import type { Todo } from '../../common/server/api/tasks.ts';
import type { ServiceContext } from '../context.ts';
import { isLate } from '../events/banners.ts';
import { describeMoment } from '../language/wall-clock.ts';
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
    const planned_at = due[0]?.deadline_at ?? 0;
    const text = tellDue(due, routines.timeZoneOf(account));
    const cause = `due-${ids[0]}-${planned_at}`;
    const run = routineRuns.end({ account, routine: Number(id), cause, planned_at, attempts: 0 });
    const message = { text, cardsJson: cardsOfTodos(ids, run) };
    tellResult({ chat, routine, triggerKind: 'event' }, run, { message, words: text }, context);
    return isSilent ? undefined : routineAddress(id);
  });
}

/** They may have waited for a device to come. */
function tellDue(due: readonly Todo[], timeZone: string): string {
  const missed = due.find(({ deadline_at }) => deadline_at !== null && isLate(deadline_at));
  if (due.length > 1) return missed ? `${due.length} to-dos were due in the meantime.` : `${due.length} to-dos are due now.`;
  return missed?.deadline_at ? `This was due ${describeMoment(missed.deadline_at, Date.now() / 1000, timeZone)}.` : 'This is due now.';
}
