import { withoutReason } from '../../language/clauses.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { splitTime, withClock } from '../../language/moments.ts';
import type { ReadWord } from '../../language/reader.ts';
import { likelyKinds } from '../../language/regression.ts';
import { rangeOf } from '../../language/talk/likely.ts';
import { isDateWord } from '../../language/when.ts';
import { groupOf } from '../../language/word-groups.ts';
import { LEARNT, type Learnt } from './learnt.ts';
import type { Meant } from './meant-todos.ts';

/**
 * Reads what becomes of a to-do by what somebody says of it: "Saturday at 11 I have time for the bike light". It is learned from
 * many people's words, in which the to-do and the time are only marked, so that it holds for any other, too.
 */

/** In the order of the weights. */
export const SAID_KINDS = ['nothing', 'change', 'finish', 'remove', 'reword'] as const;
export type SaidKind = (typeof SAID_KINDS)[number];

/** A to-do that a text names. */
export interface Named {
  readonly content: string;
  /** How much of it is named. */
  readonly share: number;
  /** No other one is named as well. */
  readonly isOnly: boolean;
}

/** Another word for it says less than the word itself. */
const OWN_WORD = 0.25;

/** "Call", of "Call Maria" */
const verbOf = (content: string) => content.split(' ', 1);

/** "Maria", of "Call Maria" */
export const thingsOf = (content: string): string[] => wordsOf(content.slice(content.indexOf(' ') + 1));

/** The one that a text names best, by more than what is to be done: "Pay the fine" is no "Pay the rent". */
export function bestNamed(text: string, contents: readonly string[]): Named | undefined {
  // "Can the slides wait until Monday, I'm busy with the invoice": why it is said names others.
  const order = withoutReason(text);
  return (order === text ? undefined : bestIn(order, contents)) ?? bestIn(text, contents);
}

function bestIn(text: string, contents: readonly string[]): Named | undefined {
  const judged = contents
    .filter((content) => wordsIn(text, thingsOf(content)).length > 0)
    .map((content) => {
      const own = wordsOf(content);
      const held = wordsIn(text, own).length * (1 - OWN_WORD) + wordsIn(text, own, false).length * OWN_WORD;
      return { content, held, share: held / Math.max(1, own.length) };
    })
    .toSorted((one, other) => other.held - one.held || other.share - one.share);
  const [best, next] = judged;
  if (!best?.held) return undefined;
  return { content: best.content, share: best.share, isOnly: next?.held !== best.held || next.share !== best.share };
}

const TOKEN = /[\p{L}\p{N}]+(?:['’.:-][\p{L}\p{N}]+)*|[,.!?;:–-]/gu;
const tokensOf = (text: string): string[] => text.toLowerCase().replaceAll('’', "'").match(TOKEN) ?? [];

export const isSign = (token: string): boolean => /\p{P}/u.test(token.charAt(0));

/** "wrote" tells, and "write" orders. */
export function formOf({ text, base }: ReadWord): string {
  if (text.toLowerCase() === base.toLowerCase()) return 'base';
  return /(?:ing|s)$/.exec(text)?.[0] ?? 'past';
}

/** The text with marks for what changes from one to-do to the next, and how many words name anything else. */
export function marked(
  text: string,
  content: string,
  read: readonly ReadWord[],
): { readonly tokens: readonly string[]; readonly others: number } {
  const kinds = new Map(read.map((word) => [word.text.toLowerCase(), word.kind]));
  const times = tokensOf((splitTime(withClock(text)) ?? splitTime(text))?.time ?? '');
  const tokens: string[] = [];
  let others = 0;
  for (const token of tokensOf(text)) {
    const names = wordsOf(token).length > 0;
    const place = isSign(token) ? -1 : times.indexOf(token);
    let mark = token;
    if (names && /\p{L}{2}/u.test(token) && wordsIn(content, [token]).length > 0) mark = '<it>';
    else if (place >= 0) [mark] = ['<time>', times.splice(place, 1)];
    else if (/^\d/.test(token)) mark = '<number>';
    else if (isDateWord(token)) mark = '<date>';
    else if (names) {
      others++;
      if (kinds.get(token) === 'PROPN') mark = '<name>';
    }
    if (!mark.startsWith('<') || tokens.at(-1) !== mark) tokens.push(mark);
  }
  return { tokens, others };
}

/** All that stand side by side, so many at a time. */
export const rowsOf = (all: readonly string[], length: number): string[] =>
  all.slice(length - 1).map((_, at) => all.slice(at, at + length).join(' '));

/** Words that are used alike count alike. */
const likeOf = (token: string) => (groupOf(token) === undefined ? token : `<${groupOf(token)}>`);

/** What counts of a text that may be about these to-dos, each thing once. */
export function featuresOf(text: string, meant: readonly Meant[], read: readonly ReadWord[]): string[] {
  const content = meant[0]?.content ?? '';
  const { tokens, others } = marked(text, content, read);
  const placed = ['^', ...tokens, '$'];
  const kinds = new Map(read.map((word) => [word.text.toLowerCase(), word.kind]));
  const forms = read.filter(({ kind }) => kind === 'VERB' || kind === 'AUX').map(formOf);
  const [it, time] = [tokens.indexOf('<it>'), tokens.indexOf('<time>')];
  const own = wordsOf(content);
  const share = `share${rangeOf(wordsIn(text, own, false).length / Math.max(1, own.length), [0.01, 0.3, 0.45, 0.6, 0.8, 1])}`;
  const beside = `others${rangeOf(others, [1, 2, 3, 5, 8])}`;
  const likely = `likely${rangeOf(meant[0]?.likely ?? 0, [0.3, 0.6, 0.8, 0.9, 0.97, 0.99])}`;
  return [
    ...new Set([
      ...tokens,
      ...rowsOf(placed, 2),
      ...rowsOf(placed, 3),
      ...placed.map(likeOf),
      ...rowsOf(placed.map(likeOf), 2),
      ...rowsOf(
        placed.map((token) => kinds.get(token) ?? token),
        3,
      ),
      ...forms.map((form) => `verb: ${form}`),
      `first verb: ${forms[0]}`,
      `begins: ${tokens[0]} ${forms[0]}`,
      `time: ${time < 0 ? 'none' : time < it ? 'first' : 'later'}`,
      `when: ${(splitTime(text)?.time ?? '').toLowerCase()}`,
      share,
      beside,
      `${share} ${beside}`,
      likely,
      `${likely} ${share}`,
      `${likely} ${beside}`,
      `length${rangeOf(tokens.length, [4, 7, 11, 16])}`,
      `is: ${Math.min(meant.length, 3)}`,
      ...(wordsIn(text, verbOf(content)).length > 0 ? ['is: with its verb'] : []),
    ]),
  ];
}

/** How likely each of these becomes of the to-dos that a text may be about. */
export function readSaid(
  text: string,
  meant: readonly Meant[],
  read: readonly ReadWord[],
  { deed }: Pick<Learnt, 'deed'> = LEARNT,
): Record<SaidKind, number> {
  const likely = likelyKinds(featuresOf(text, meant, read), deed, SAID_KINDS.length);
  return Object.fromEntries(SAID_KINDS.map((kind, at) => [kind, likely[at] ?? 0])) as Record<SaidKind, number>;
}
