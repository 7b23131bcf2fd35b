import { randomUUID } from 'node:crypto';
import { array, type InferOutput, object, optional } from 'valibot';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { integer, optionalInteger, optionalText, requiredText, text } from '../input.ts';
import { RoutinesAtWork } from './at-work.ts';
import { RoutineClock } from './clock.ts';
import { cardsOfTodos, tellResult } from './tell-result.ts';

/** Of one routine, or of all that the account has. Times are in seconds. */
const Times = object({ account: integer, id: optionalText, next_at: optionalInteger, try_at: optionalInteger });

/** What a routine is to have found, and when, with the to-dos that it shows and the stored file that it has written. */
const Results = object({
  ...{ account: integer, id: requiredText },
  results: array(object({ text: requiredText, time: optionalInteger, todos: optional(array(text), []), file: optionalText })),
});
const MOST_BYTES = 16 * 1024 * 1024;

/** Has the routines work: while somebody listens, and at their times. */
export function routineWork(context: ServiceContext): void {
  const { api, broker, control, conversations, routines, routineRuns } = context;
  new RoutinesAtWork(context, () => control.get<number>('questionPatience'));
  const clock = new RoutineClock(context, () => control.takeOne('failRoutineRuns'));
  routines.onChange((account, id) => conversations.tellRoutine(account, id));

  api.onPrivate('POST /control/routine', Times, ({ body: { account, id, next_at, try_at } }) => {
    if (next_at !== undefined) routines.setNextTime(account, next_at, id);
    if (try_at !== undefined) routineRuns.setNextTry(account, try_at, id);
    clock.look();
  });
  const addResults = ({ account, id, results }: InferOutput<typeof Results>) => {
    const routine = routines.find(account, id);
    const chat = routines.openChat(account, id);
    if (!routine || !chat) throw new ApiFailure(NOT_FOUND, 'there is no such routine');
    for (const { text, time, todos, file } of results) {
      const cause = `control ${randomUUID()}`;
      const run = routineRuns.end({ account, routine: Number(id), cause, planned_at: time ?? 0, attempts: 0 });
      const message = { text, cardsJson: cardsOfTodos(todos, run) };
      tellResult({ chat, routine, triggerKind: 'schedule' }, run, { message, words: text, time, file }, context);
    }
  };
  api.onPrivate('POST /control/routine-results', Results, ({ body }) => broker.commit(() => addResults(body)), MOST_BYTES);
}
