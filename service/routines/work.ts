import { object } from 'valibot';
import type { ServiceContext } from '../context.ts';
import { integer, optionalInteger, requiredText } from '../input.ts';
import { RoutinesAtWork } from './at-work.ts';
import { RoutineClock } from './clock.ts';

/** Times are in seconds. */
const Times = object({ account: integer, id: requiredText, next_at: optionalInteger, try_at: optionalInteger });

/** Has the routines work: while somebody listens, and at their times. */
export function routineWork(context: ServiceContext): void {
  const { api, control, conversations, routines, routineRuns } = context;
  new RoutinesAtWork(context, () => control.get<number>('questionPatience'));
  const clock = new RoutineClock(context, () => control.takeOne('failRoutineRuns'));
  routines.onChange((account, id) => conversations.tellRoutine(account, id));

  api.onPrivate('POST /control/routine', Times, ({ body: { account, id, next_at, try_at } }) => {
    if (next_at !== undefined) routines.setNextTime(account, id, next_at);
    if (try_at !== undefined) routineRuns.setNextTry(account, id, try_at);
    clock.look();
  });
}
