import type { LanguageReader } from '../../language/reader.ts';
import type { Weights } from '../../language/regression.ts';
import { readPlan } from '../orders/read-plans.ts';
import { readTask, readWishes, type Wish } from '../orders/read-wishes.ts';
import { readNewWish } from './read-new-todo.ts';

/** What a text that holds something to be done puts on the list. It changes nothing that is there already. */
export async function wishesIn(text: string, reader: Pick<LanguageReader, 'read'>, weights?: Weights): Promise<readonly Wish[]> {
  const { wishes } = readWishes(text);
  if (wishes.length > 0) return wishes;
  const plan = await readPlan(text, reader);
  if (plan) return [{ ...plan, isPlan: plan.repeat !== undefined }];
  return [(await readNewWish(text, reader, weights)) ?? { ...readTask(text), isReminder: false }];
}
