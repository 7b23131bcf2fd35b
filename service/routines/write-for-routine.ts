import type { ServiceContext } from '../context.ts';
import { asNotes, describeUser, NO_ORDERS } from '../model/about-user.ts';
import { whatFits } from '../model/room.ts';
import { makeSafe, withLineBreaks } from '../model/safe-text.ts';
import type { Assignment } from './jobs.ts';

/**
 * Has a language model write what a routine's instructions ask for, with the notes that there are for it, the most fitting first.
 * Undefined without a model. Where that fails, so does the run, which is then tried again.
 */
export async function writeForRoutine(
  { account, words, now, timeZone }: Pick<Assignment, 'account' | 'words' | 'now' | 'timeZone'>,
  notes: readonly string[],
  sources: Pick<ServiceContext, 'identity' | 'model' | 'tones'>,
): Promise<string | undefined> {
  const { model } = sources;
  if (!model) return undefined;
  const instructions = `You write a text that a user wants to get again and again. The notes hold what is new since the last time.
${describeUser(account, now, timeZone, sources)}

Rules:
- Do what the user's instructions say, for this one time. When to do it is settled already, so don't speak of that.
- Write in the language of the instructions, unless they name another one.
- Answer with the finished text only. No introduction, no question, no remark at the end.
- Take names, days, numbers and other facts from the notes only. Use those notes that belong to the instructions. If there are none, say in one sentence that there is nothing new.
- You can only write. Never say that you have sent, booked or changed anything.
- ${NO_ORDERS}`;
  const request = `Instructions of the user:\n${words}`;
  const given = whatFits([instructions, request], notes, String);
  const content = [asNotes(given), request].filter(Boolean).join('\n\n');
  const text = await model.write({ instructions, messages: [{ role: 'user', content }], isPatient: true });
  return withLineBreaks(makeSafe(text, content).trim()) || undefined;
}
