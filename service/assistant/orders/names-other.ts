import type { PartOfSpeech } from 'wink-nlp';
import type { Todo } from '../../../common/server/api/tasks.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { splitTime } from '../../language/moments.ts';
import type { Request, Sources } from '../searches/searches.ts';

/** Finds out whether what a message says of a to-do is about that one at all. */

/** "The invoice, Friday instead" and "Maria moved to Friday" say more than a name. */
const IN_NAMES: ReadonlySet<PartOfSpeech> = new Set<PartOfSpeech>(['NOUN', 'PROPN', 'ADJ', 'DET', 'ADP', 'NUM', 'PUNCT']);

/** "Egg hunt 13 February" is a thing of its own, and doesn't say when the eggs are to be bought. */
export async function namesOther({ content }: Todo, { text, wanted }: Request, { reader }: Sources): Promise<boolean> {
  const name = splitTime(text)?.rest ?? text;
  const words = wordsOf(name);
  if (!wanted.isTold || wordsIn(content, words, false).length === words.length) return false;
  const [read = []] = await reader.read([name]);
  return read.every(({ kind }) => IN_NAMES.has(kind));
}

/** "The car has new tyres" may be about other wheels: only words of like meaning tell which to-do it is about. */
export const isHardlyNamed = ({ content }: Todo, { text, wanted: { isTold, aim } }: Request): boolean =>
  isTold === true && aim?.chosen !== undefined && wordsIn(content, wordsOf(text), false).length === 0;
