import { createLogger } from '../../common/logger.ts';
import type { Reply } from '../chat/reply.ts';
import { type LanguageModel, ModelFailure, type ModelRequest } from '../model/language-model.ts';
import { SafeText, withLineBreaks } from '../model/safe-text.ts';

const logger = createLogger('service');

const BROKEN_OFF = 'This text isn’t complete: the language model has stopped in the middle of it. Ask me again to get all of it.';

/** What a request holds for the model to go by. */
const givenIn = ({ messages }: ModelRequest): string => messages.map(({ content }) => content).join('\n');

/** Answers with what the model writes, as it writes it. Undefined where it has failed before its first words. */
export async function tellByModel(model: LanguageModel, request: ModelRequest, reply: Reply): Promise<string | undefined> {
  const safe = new SafeText(givenIn(request));
  let told = '';
  let blank = '';
  const tell = (text: string) => {
    // What follows the text comes after a blank line of its own.
    const words = (blank + text).trimEnd();
    blank = (blank + text).slice(words.length);
    if (words === '') return;
    told += words;
    void reply.write(withLineBreaks(words), true);
  };
  try {
    await model.write({ ...request, signal: reply.signal }, (piece) => tell(safe.push(piece)));
    tell(safe.end());
  } catch (failure) {
    if (!(failure instanceof ModelFailure)) throw failure;
    logger.warn('The language model has failed:', failure.message);
    if (told === '') return undefined;
    tell(safe.end());
    blank = '';
    tell(`\n\n${BROKEN_OFF}`);
  }
  return told || undefined;
}

/** A short text of the model that is looked at before anybody sees it. Undefined where it has failed. */
export async function askModel(model: LanguageModel, request: ModelRequest): Promise<string | undefined> {
  try {
    return (await model.write(request)).trim() || undefined;
  } catch (failure) {
    if (!(failure instanceof ModelFailure)) throw failure;
    logger.warn('The language model has failed:', failure.message);
    return undefined;
  }
}
