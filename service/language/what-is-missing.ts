import { setOf } from './phrases.ts';
import type { ReadWord } from './reader.ts';
import { isTelling } from './what-is-meant.ts';

/** What somebody is without: "The henhouse has no lock" says what "one" is in "buy one", and "We're out of milk" what "some" is. */

const WITHOUT = setOf('no any need needs want wants without lack lacks missing');
const HAVING = setOf('have has had got own find');
/** "Out of", "low on" */
const SHORT = setOf('out low short');
const GONE = setOf('gone empty finished out low');
const ARTICLES = setOf('a an any some more the');

const has = (words: ReadonlySet<string>, word: ReadWord | undefined) => word !== undefined && words.has(word.text.toLowerCase());

const isWithout = (word: ReadWord, before: ReadWord | undefined): boolean =>
  has(WITHOUT, word) || (has(HAVING, word) && /^n['’]t$|^not$/i.test(before?.text ?? '')) || (word.kind === 'ADP' && has(SHORT, before));

const isPart = ({ kind, text }: ReadWord) => kind === 'ADJ' || kind === 'NOUN' || text.endsWith('ing');

/** What is named last, as "a lock" or, where several or some of it are meant, "some milk". */
export function missingIn(read: readonly ReadWord[], isSome: boolean): string | undefined {
  const phrases = read.flatMap((word, at) => {
    if (isWithout(word, read[at - 1])) {
      // "I need a haircut": nobody gets some of it.
      if (isSome && /^an?$/i.test(read[at + 1]?.text ?? '')) return [];
      const words = read.slice(at + 1).filter((next, place) => place > 1 || !has(ARTICLES, next));
      const length = words.findIndex((next) => !isPart(next));
      return [words.slice(0, length < 0 ? undefined : length)];
    }
    // "The printer paper is nearly gone"
    const verb = has(GONE, word) ? read.slice(0, at).findLastIndex(({ kind }) => kind === 'AUX') : 0;
    return verb > 0 ? [read.slice(read.slice(0, verb).findLastIndex((before) => !isPart(before)) + 1, verb)] : [];
  });
  const things = phrases.filter((phrase) => {
    const noun = phrase.at(-1);
    // "A present" is read as what is there.
    return noun && (isTelling(noun) || noun.kind === 'ADJ') && (isSome || noun.base === noun.text.toLowerCase());
  });
  const thing = things
    .at(-1)
    ?.map(({ text }) => text)
    .join(' ');
  return thing && `${isSome ? 'some' : /^[aeiou]/i.test(thing) ? 'an' : 'a'} ${thing}`;
}
