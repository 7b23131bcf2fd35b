import { wordsIn, wordsOf } from '../../language/language.ts';
import type { ReadWord } from '../../language/reader.ts';
import { readSequences, type Steps } from '../../language/sequences.ts';
import { groupOf } from '../../language/word-groups.ts';
import { LEARNT, type Learnt } from './learnt.ts';
import { isSign } from './read-said.ts';

/** Reads what a to-do is to be called from now on: "not cat food, cat litter", "can you make that say book token for Ben". */

const TOKEN = /[\p{L}\p{N}€$£]+(?:['’.:/&-][\p{L}\p{N}]+)*|[^\s\p{L}\p{N}]/gu;

/** Where each word and sign of a text stands. */
export const placesIn = (text: string): { readonly start: number; readonly end: number }[] =>
  [...text.matchAll(TOKEN)].map(({ 0: { length }, index }) => ({ start: index, end: index + length }));

/** What comes before the new words, stands among them, or comes behind. */
type Known = 'before' | 'in' | 'after';
const BESIDE = 0;
export const NEW = 1;

export function stepsOf(text: string, content: string, read: readonly ReadWord[]): Steps {
  const plain = placesIn(text).map(({ start, end }) => text.slice(start, end).toLowerCase().replaceAll('’', "'"));
  const kinds = new Map(read.map((word) => [word.text.toLowerCase(), word.kind]));
  const isIt = plain.map((word) => wordsOf(word).length > 0 && wordsIn(content, [word], false).length > 0);
  const words = plain.map((word, at) => (isIt[at] ? '<it>' : /^\d/.test(word) ? '<number>' : word));
  const word = (...places: number[]) => places.map((at) => words[at] ?? (at < 0 ? '^' : '$')).join(' ');
  const kind = (...places: number[]) => places.map((at) => (isIt[at] ? '<it>' : (kinds.get(plain[at] ?? '') ?? '.'))).join(' ');
  return {
    length: plain.length,
    start: 'before' satisfies Known,
    next: (_, known, part): Known | undefined => {
      if (part === BESIDE) return known === 'before' ? 'before' : 'after';
      return known === 'after' ? undefined : 'in';
    },
    isWhole: (known) => known !== 'before',
    featuresAt: (at, known) => {
      const border = words.findLastIndex((each, before) => before < at && isSign(each));
      return [
        '',
        ...[[0], [-1], [1], [-2, -1], [-1, 0], [0, 1], [-3, -2, -1]].map((by) => `${by}: ${word(...by.map((each) => at + each))}`),
        ...[[0], [-1, 0], [0, 1], [-1, 0, 1]].map((by) => `${by}: ${kind(...by.map((each) => at + each))}`),
        `${word(at - 1)} ${kind(at)}`,
        `${word(at - 2, at - 1)} ${kind(at)}`,
        `${kind(at)}, ${word(at + 1)}`,
        `place ${Math.min(4, at)}`,
        `left ${Math.min(4, words.length - at)}`,
        `like ${groupOf(plain[at] ?? '')}`,
        `behind the sign: ${at === border + 1} ${word(border)}`,
        `named: ${words.slice(0, at).includes('<it>')} ${words.slice(at + 1).includes('<it>')}`,
        ...new Set(words.slice(border + 1, at).map((each) => `said: ${each}`)),
      ].map((each) => `${known} | ${each}`);
    },
  };
}

/** "It's not the rollers", "instead of the rollers": what follows no longer holds. */
const NO_LONGER = /(?:\bnot|n['’]t|\binstead of|\brather than) (?:the |an? |my |just )?/iu;

const isVerb = (word: string | undefined, read: readonly ReadWord[]) =>
  read.some(({ text, kind }) => kind === 'VERB' && text.toLowerCase() === word?.toLowerCase());
const isName = (word: string, read: readonly ReadWord[]) =>
  /^\p{Lu}/u.test(word) && read.some(({ text, kind }) => kind === 'PROPN' && word.startsWith(text));

const isIn = (words: string) => (word: string) => wordsOf(word).length > 0 && wordsIn(words, wordsOf(word), false).length > 0;

/** The words of a name that no longer hold: "not the back gate" */
function ruledOut(own: readonly string[], text: string): string {
  const isOwn = isIn(own.join(' '));
  return text
    .split(NO_LONGER)
    .slice(1)
    .map((told) => {
      const words = told.split(' ');
      const end = words.findIndex((word, at) => !isOwn(word) || (at > 0 && /[^\p{L}\p{N}]$/u.test(words[at - 1] ?? '')));
      return words.slice(0, end < 0 ? undefined : end).join(' ');
    })
    .join(' ');
}

/** From which word of a name to which one new words take the place of old ones. Nothing where they add to it. */
function replaced(own: readonly string[], said: readonly string[], text: string, read: readonly ReadWord[]): readonly number[] | undefined {
  const placesOf = (test: (word: string) => boolean) => own.flatMap((word, at) => (test(word) ? at : []));
  const [first = '', ...more] = said;
  if (isVerb(first, read) && more.length === 0) return [0];
  const old = placesOf(isIn(ruledOut(own, text.replace(said.join(' '), '.'))));
  const shared = placesOf(isIn(said.join(' ')));
  if (old.length > 0) return [...old, ...shared.filter((at) => at > Math.min(...old))];
  const [start = 0] = shared;
  if (shared.length > 0) {
    // "Final report" takes the place of "draft report", but "two letters" only that of "Anjali's letter".
    const fresh = said.findIndex(isIn(own.join(' ')));
    const name = own.findLastIndex((word, at) => at < start && /['’]s?$/.test(word));
    return [Math.min(start, Math.max(own.length > 1 ? 1 : 0, start - fresh, name + 1)), ...shared];
  }
  const lead = own.findIndex((word, at) => at > 0 && word.toLowerCase() === first.toLowerCase());
  // "It's a book about the sea" takes the place of "a present" alone, and the to-do stays "for Ben".
  const next = own.findIndex((word, at) => at > lead && read.some((each) => each.kind === 'ADP' && each.text.toLowerCase() === word));
  if (lead > 0 && more.length > 0) return [lead, (next < 0 ? own.length : next) - 1];
  if (isName(first, read)) return placesOf((word) => /^\p{Lu}/u.test(word) && own.indexOf(word) > 0);
  const group = more.length === 0 ? groupOf(first.toLowerCase()) : undefined;
  return placesOf((word) => group !== undefined && wordsOf(word).length > 0 && groupOf(word.toLowerCase()) === group);
}

/** What a to-do is called with new words: these alone, in the place of some of its own, or added to them. */
export function renamed(content: string, words: string, text: string, read: readonly ReadWord[]): string {
  const own = content.split(' ');
  const said = words.split(' ');
  const [first = '', second] = said;
  const isWhole = said.length > 1 && (isVerb(first, read) || first.toLowerCase() === own[0]?.toLowerCase());
  const isCapital = /^\p{Lu}/u.test(content);
  const begun = (name: string) => (isCapital ? name.charAt(0).toUpperCase() + name.slice(1) : name);
  // "Read it and send her my comments": it is what was to be read before.
  if (isWhole && second === 'it' && own.length > 1) return begun([first, ...own.slice(1), ...said.slice(2)].join(' '));
  if (isWhole) return begun(words);
  const lead = read.find(({ text: word }) => word === first)?.kind;
  const places = lead === 'CCONJ' ? [] : (replaced(own, said, text, read) ?? []);
  if (places.length > 0) {
    const before = own.slice(0, Math.min(...places));
    const isTwice = before.at(-1)?.toLowerCase() === first.toLowerCase();
    return begun([...before.slice(0, isTwice ? -1 : undefined), ...said, ...own.slice(Math.max(...places) + 1)].join(' '));
  }
  return `${content}${lead === 'CCONJ' || lead === 'ADP' ? '' : ','} ${words}`;
}

const QUOTED = /["“„](?<double>[^"“”„]+)["“”]|(?<![\p{L}\p{N}])['‘](?<single>.+?)['’](?![\p{L}\p{N}])/gu;

/** All that stands between quotation marks. */
export const quotedNames = (text: string): string[] =>
  [...text.matchAll(QUOTED)].map(({ groups }) => (groups?.double ?? groups?.single ?? '').replace(/[\s.,]+$/, ''));

/** Between quotation marks, a new name stands as it is to be: 'Change the light to "buy a new lamp", the old one broke'. */
export function quotedName(text: string, content: string): string | undefined {
  const name = quotedNames(text).findLast((each) => each.includes(' ') && each.toLowerCase() !== content.toLowerCase());
  return name && (/^\p{Lu}/u.test(content) ? name.charAt(0).toUpperCase() + name.slice(1) : name);
}

const SURE = 0.8;

/** The new name of a to-do, and whether there is little doubt. Nothing where a message holds no new words for it. */
export function newName(
  text: string,
  content: string,
  read: readonly ReadWord[],
  { wording }: Pick<Learnt, 'wording'> = LEARNT,
): { readonly name: string; readonly isSure: boolean } | undefined {
  const [best] = readSequences(stepsOf(text, content, read), wording, 2, 10);
  const places = placesIn(text).filter((_, at) => best?.parts[at] === NEW);
  const words = text.slice(places[0]?.start ?? 0, places.at(-1)?.end ?? 0).replace(/^[\s"“”'‘’]+|[\s"“”‘’]+$/g, '');
  const name = words && renamed(content, words, text, read);
  return name && name !== content ? { name, isSure: (best?.likely ?? 0) > SURE } : undefined;
}
