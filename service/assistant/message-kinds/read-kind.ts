import type { ReadWord } from '../../language/reader.ts';
import { likelyKinds, type Weights } from '../../language/regression.ts';
import { rangeOf } from '../../language/talk/likely.ts';
import { groupOf } from '../../language/word-groups.ts';
import { bestNamed, formOf, isSign, marked, rowsOf } from '../said-of-todos/read-said.ts';
import learnt from './weights.json' with { type: 'json' };

/**
 * Reads what a message wants: "Hoof trimmer, 26 January, 7 in the morning" is a new to-do, "the hoof trimmer was here" tells that it is
 * done, or only tells. It is learned from what many people typed, each with a list of their own.
 */

/** In the order of the weights. */
export const MESSAGE_KINDS = ['new', 'finish', 'change', 'remove', 'reword', 'cannot', 'ask', 'tell'] as const;
export type MessageKind = (typeof MESSAGE_KINDS)[number];

/** What may stand before what is to be done. */
const LEADING: ReadonlySet<string> = new Set('<time> <date> <number> on at in by and so please pls dear zelu hi hey ok'.split(' '));

/** What each word does in its sentence, and the form of its verbs: "write" may order something. */
function rolesIn(read: readonly ReadWord[]): (token: string) => string {
  const words = new Map(read.map((word) => [word.text.toLowerCase(), word]));
  return (token) => {
    const word = words.get(token);
    if (token.startsWith('<') || isSign(token)) return token;
    return word?.kind === 'VERB' ? `VERB-${formOf(word)}` : (word?.kind ?? '?');
  };
}

/** How a part of a sentence begins, and whether it says when. */
function beginningOf(clause: readonly string[], at: number, isTimed: boolean, roleOf: (token: string) => string): string[] {
  const from = clause.findIndex((token) => !LEADING.has(token));
  if (from < 0) return [];
  const words = clause.slice(from, from + 3);
  const roles = words.map(roleOf);
  const place = at === 0 ? 'first' : 'later';
  const time = clause.includes('<time>') ? 'timed' : isTimed ? 'elsewhere' : 'timeless';
  return [
    ...[1, 2].map((length) => `c ${words.slice(0, length).join(' ')}`),
    ...[1, 2, 3].map((length) => `c ${place} ${roles.slice(0, length).join(' ')}`),
    ...[1, 2].map((length) => `c ${time} ${roles.slice(0, length).join(' ')}`),
    ...[1, 2].map((length) => `c ${time} ${words.slice(0, length).join(' ')}`),
    `c ${words[0]} ${roles.slice(1, 3).join(' ')}`,
  ];
}

const WORD = /[\p{L}\p{N}]+(?:['.:-][\p{L}\p{N}]+)*|[,.!?;:–-]/gu;
const groupIn = (word: string): string => String(groupOf(word) ?? (/^\d/.test(word) ? '#' : isSign(word) ? word : '?'));

/** Words by their groups, and beside each other: what holds for "order varnish" does for "buy glue" as well. */
function groupsIn(text: string): string[] {
  const words = ['^', ...(text.toLowerCase().replaceAll('’', "'").match(WORD) ?? []), '$'];
  const groups = words.map(groupIn);
  return words.flatMap((word, at) => {
    const next = groups[at + 1];
    return [`g ${groups[at]}`, ...(next ? [`g ${groups[at]} ${next}`, `wg ${word} ${next}`, `gw ${groups[at]} ${words[at + 1]}`] : [])];
  });
}

/** How well a text names a to-do that is there. */
function namingOf(text: string, todos: readonly string[]): string[] {
  const named = bestNamed(text, todos);
  const clauses = text.split(/[,.!?;:–]|\band\b/);
  const clearly = new Set(
    clauses.flatMap((clause) => bestNamed(clause, todos) ?? []).flatMap(({ content, share }) => (share < 0.5 ? [] : content)),
  );
  return [
    `named ${named ? rangeOf(named.share, [0.2, 0.4, 0.6, 0.8, 1]) : 'none'}`,
    `only ${named?.isOnly}`,
    `clearly named ${clearly.size}`,
  ];
}

/** What counts of a text, each thing once, for somebody with these to-dos. */
export function featuresOf(text: string, todos: readonly string[], words: readonly ReadWord[]): string[] {
  // The reader takes "sister’s" for two words at first, and for one once it has seen it.
  const read = words.filter((word) => !/\p{L}['’]s$/u.test(word.text));
  const { tokens, others } = marked(text, bestNamed(text, todos)?.content ?? '', read);
  const roleOf = rolesIn(read);
  const clauses: string[][] = [[]];
  for (const token of tokens) {
    if (isSign(token)) clauses.push([]);
    else clauses.at(-1)?.push(token);
  }
  const isTimed = tokens.includes('<time>');
  const time = !isTimed ? 'none' : tokens[0] === '<time>' ? 'first' : tokens.at(-1) === '<time>' ? 'last' : 'within';
  const roles = ['^', ...tokens.map(roleOf), '$'];
  return [
    ...new Set([
      ...tokens.map((token) => `1 ${token}`),
      ...rowsOf(['^', ...tokens, '$'], 2).map((row) => `2 ${row}`),
      ...[2, 3].flatMap((length) => rowsOf(roles, length).map((row) => `k${length} ${row}`)),
      ...clauses.flatMap((clause, at) => beginningOf(clause, at, isTimed, roleOf)),
      ...groupsIn(text),
      ...namingOf(text, todos),
      `time: ${time}`,
      `length${rangeOf(tokens.length, [3, 5, 8, 12, 18, 30, 50])} ${isTimed}`,
      `others${rangeOf(others, [1, 2, 3, 5, 8])}`,
      ...(text.includes('?') ? ['asks'] : []),
      ...(text.includes('\n') ? ['lines'] : []),
    ]),
  ];
}

/** What a text wants most likely, and how likely each kind is. */
export interface KindRead {
  readonly kind: MessageKind;
  readonly likely: Readonly<Record<MessageKind, number>>;
}

export function readKind(
  text: string,
  todos: readonly string[],
  read: readonly ReadWord[],
  weights: Weights = learnt as Weights,
): KindRead {
  const shares = likelyKinds(featuresOf(text, todos, read), weights, MESSAGE_KINDS.length);
  const kind = MESSAGE_KINDS[shares.indexOf(Math.max(...shares))] ?? 'tell';
  return { kind, likely: Object.fromEntries(MESSAGE_KINDS.map((each, at) => [each, shares[at] ?? 0])) as Record<MessageKind, number> };
}
