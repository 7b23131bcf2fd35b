import { object } from 'valibot';
import type { ServiceContext } from '../context.ts';
import { integer, optionalInteger, optionalText } from '../input.ts';
import { RoutinesAtWork } from './at-work.ts';
import { RoutineClock } from './clock.ts';

/** Of one routine, or of all that the account has. Times are in seconds. */
const Times = object({ account: integer, id: optionalText, next_at: optionalInteger, try_at: optionalInteger });

/** Has the routines work: while somebody listens, and at their times. */
export function routineWork(context: ServiceContext): void {
  const { api, control, conversations, routines, routineRuns } = context;
  new RoutinesAtWork(context, () => control.get<number>('questionPatience'));
  const clock = new RoutineClock(context, () => control.takeOne('failRoutineRuns'));
  routines.onChange((account, id) => conversations.tellRoutine(account, id));

  api.onPrivate('POST /control/routine', Times, ({ body: { account, id, next_at, try_at } }) => {
    if (next_at !== undefined) routines.setNextTime(account, next_at, id);
    if (try_at !== undefined) routineRuns.setNextTry(account, try_at, id);
    clock.look();
  });
}
