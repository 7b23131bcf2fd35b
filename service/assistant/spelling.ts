import { LONGEST_SENTENCE } from '../language/clauses.ts';
import { wordsOf } from '../language/language.ts';
import { stemOf } from '../language/stem.ts';
import { isSlip, knownIn } from '../language/typing.ts';
import { isFirstName } from '../people/first-names.ts';
import type { Sources } from './searches/searches.ts';

/** Mends mistyped words by what the user's own data says: "dentits", where a note names the dentist. */

const LETTERS = 'abcdefghijklmnopqrstuvwxyz';
const SHORTEST = 4;
const FOUND = 30;
/** Without parts of compounds, addresses and short forms. */
const WORD = /(?<![\p{L}\p{N}'’@./_-])\p{L}+(?![\p{L}\p{N}'’@/_-]|\.\p{L})/gu;

/** All words that are one slip away. */
function slipsOf(word: string): string[] {
  const places = [...word, ''].map((_, at) => [word.slice(0, at), word.slice(at)] as const);
  return places.flatMap(([before, after]) => [
    before + after.slice(1),
    before + after.slice(1, 2) + after.slice(0, 1) + after.slice(2),
    ...[...LETTERS].flatMap((letter) => [before + letter + after, before + letter + after.slice(1)]),
  ]);
}

/** What the user has that holds any of the words. */
function textsWith(words: readonly string[], account: number, { chats, todos, files, transcripts, recaps }: Sources): string[] {
  return [
    ...chats.messages.search(account, words, FOUND).map(({ text }) => text),
    ...todos.search(account, words, FOUND).map(({ content }) => content),
    ...files.texts.search(account, words, FOUND).map(({ fileName, text }) => `${fileName} ${text}`),
    ...recaps.search(account, words, FOUND).map(({ title, summary }) => `${title} ${summary}`),
    ...transcripts.search(account, words, FOUND).map((said) => said.words),
  ];
}

function sharedStart(word: string, found: string): number {
  const at = [...word].findIndex((letter, index) => letter !== found[index]?.toLowerCase());
  return at < 0 ? word.length : at;
}

/** Of a text that was pasted, its beginning has to do. */
const MOST_READ = 10_000;

function spell(word: string, account: number, sources: Sources): string {
  const small = word.toLowerCase();
  const slips = slipsOf(small);
  const byStem = new Map(slips.map((slip) => [stemOf(slip), slip]));
  const counts = new Map<string, number>();
  for (const [found] of textsWith([small, ...slips], account, sources).flatMap((text) => [
    ...text.slice(0, MOST_READ).matchAll(/\p{L}+/gu),
  ])) {
    // "Mums" is found as "Mum's".
    if (stemOf(found) === stemOf(small)) return word;
    // "prak", where a note says "parked"
    const near = isSlip(small, found.toLowerCase()) ? found : byStem.get(stemOf(found));
    if (near) counts.set(near, (counts.get(near) ?? 0) + 1);
  }
  // People seldom mistype how a word begins.
  const [[nearest] = [word]] = [...counts].toSorted(
    ([one, often], [other, oftener]) => sharedStart(small, other) - sharedStart(small, one) || oftener - often,
  );
  return nearest;
}

/** Each letter can be a slip, and all of them are looked for. A row without blanks, as Chinese has them, is no word. */
const LONGEST = 30;

export async function withSpelling(text: string, account: number, sources: Sources): Promise<string> {
  // A longer text was pasted, and says what it says.
  if (text.length > LONGEST_SENTENCE) return text;
  const known = await knownIn(text, sources.reader);
  // "Heute" is no English word, but a known one.
  const isRight = (word: string) =>
    word.length < SHORTEST ||
    word.length > LONGEST ||
    known.has(word.toLowerCase()) ||
    // “Mila” is no milk.
    isFirstName(word) ||
    wordsOf(word).length === 0;
  return text.replace(WORD, (word) => (isRight(word) ? word : spell(word, account, sources)));
}
