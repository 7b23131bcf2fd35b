import type { LanguageReader } from '../../language/reader.ts';
import type { Weights } from '../../language/regression.ts';
import { readPlan } from '../orders/read-plans.ts';
import { readTask, readWishes, type Wish } from '../orders/read-wishes.ts';
import { withLearned } from './read-new-todo.ts';

/** What a text that holds something to be done puts on the list. It changes nothing that is there already. */
export async function wishesIn(text: string, reader: Pick<LanguageReader, 'read'>, weights?: Weights): Promise<readonly Wish[]> {
  const { wishes } = readWishes(text);
  const plan = wishes.length > 0 ? undefined : await readPlan(text, reader);
  const known = plan ? [{ ...plan, isPlan: plan.repeat !== undefined }] : wishes;
  const read = await withLearned(known, text, reader, weights);
  return read.length > 0 ? read : [{ ...readTask(text), isReminder: false }];
}
