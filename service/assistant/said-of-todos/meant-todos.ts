import { wordsIn, wordsOf } from '../../language/language.ts';
import { splitTime } from '../../language/moments.ts';
import { likely, rangeOf } from '../../language/talk/likely.ts';
import { isDateWord } from '../../language/when.ts';
import { groupOf } from '../../language/word-groups.ts';
import { isFirstName } from '../../people/first-names.ts';
import { LEARNT, type Learnt } from './learnt.ts';

/** Finds which to-dos a message is about, as people name theirs: "the bins" for "Take out the rubbish". */

export interface Meant {
  readonly content: string;
  /** How likely it is meant, given that one is. */
  readonly likely: number;
  /** Others that may be meant as well as the likeliest one, as the message says nothing that tells them apart. */
  readonly rivals?: readonly string[];
}

/** How a message can hold a word of a to-do, and how much that says: the word itself, another one for it, or one of its group. */
const WORTH = { own: 1, other: 0.6, alike: 0.25, none: 0 };
type Level = keyof typeof WORTH;
const LEVELS = Object.keys(WORTH) as Level[];

interface Word {
  readonly word: string;
  readonly level: Level;
  /** Others on the list have it, too. */
  readonly isShared: boolean;
}

interface Held {
  readonly content: string;
  /** "Call", of "Call Maria" */
  readonly verb: Word | undefined;
  readonly things: readonly Word[];
  readonly worth: number;
}

const SHARED = 0.4;
const worthOf = ({ level, isShared }: Word, isVerb = false) => WORTH[level] * (isShared || isVerb ? SHARED : 1);

/** What a message holds of each to-do on a list. */
function heldOf(text: string, contents: readonly string[]): Held[] {
  const said = new Set(wordsOf(text).map((word) => groupOf(word.toLowerCase())));
  const untimed = new Set(wordsOf(splitTime(text)?.rest ?? text));
  const levelOf = (word: string): Level => {
    // "Move the filter to 5 pm" isn't about "Errand 5".
    if (/^\d+$/.test(word) && !untimed.has(word)) return 'none';
    if (wordsIn(text, [word], false).length > 0) return 'own';
    if (wordsIn(text, [word]).length > 0) return 'other';
    const group = groupOf(word.toLowerCase());
    return group !== undefined && said.has(group) ? 'alike' : 'none';
  };
  const own = contents.map((content) => wordsOf(content));
  const times = new Map<string, number>();
  for (const word of own.flat()) times.set(word.toLowerCase(), (times.get(word.toLowerCase()) ?? 0) + 1);
  return contents.map((content, at) => {
    const words = (own[at] ?? []).map((word) => {
      const isShared = isDateWord(word) || (times.get(word.toLowerCase()) ?? 0) > 1;
      return { word, level: levelOf(word), isShared };
    });
    const hasVerb = words.length > 1 && content.startsWith(words[0]?.word ?? '');
    const [verb, things] = hasVerb ? [words[0], words.slice(1)] : [undefined, words];
    return { content, verb, things, worth: things.reduce((sum, word) => sum + worthOf(word), verb ? worthOf(verb, true) : 0) };
  });
}

function featuresOf({ verb, things, worth }: Held, next: number, length: number): string[] {
  const count = (level: Level) => things.filter((each) => each.level === level).length;
  const best = LEVELS.find((level) => count(level) > 0);
  const lead = `lead${rangeOf(worth - next, [-0.99, -0.49, -0.01, 0.01, 0.3, 0.7, 1.2])}`;
  const share = `share${rangeOf(worth / (things.length + (verb ? 1 : 0)), [0.1, 0.25, 0.4, 0.6, 0.8])}`;
  const held = `${count('own')} own ${count('other')} other`;
  const size = `of ${Math.min(things.length, 5)}`;
  const [first, last] = [things[0]?.level, things.at(-1)?.level];
  return [
    `verb: ${verb?.level}`,
    `things: ${held}`,
    `things: ${held} ${size}`,
    `best: ${best}`,
    `best: ${best}, verb: ${verb?.level}`,
    `best: ${best}, ${lead}`,
    `first: ${first}`,
    `last: ${last}`,
    `first: ${first}, last: ${last} ${size}`,
    `alike: ${Math.min(count('alike'), 2)}, best: ${best}`,
    `one of its own: ${things.some(({ level, isShared }) => level === 'own' && !isShared)}`,
    lead,
    share,
    `${lead} ${share}`,
    `${lead} length${rangeOf(length, [3, 6, 10, 16])}`,
    ...things.filter(({ word }) => isFirstName(word)).map(({ level }) => `name: ${level}`),
  ];
}

/** What speaks for each to-do of which a message holds anything. */
export function featuresOfEach(text: string, contents: readonly string[]): { readonly content: string; readonly features: string[] }[] {
  const held = heldOf(text, contents).filter(({ worth }) => worth > 0);
  const { length } = wordsOf(text);
  return held.map((each) => {
    const next = Math.max(0, ...held.flatMap((other) => (other === each ? [] : other.worth)));
    return { content: each.content, features: featuresOf(each, next, length) };
  });
}

/** Below, a message rather speaks of something else. */
const LEAST_LIKELY = 0.1;
/** Above, another one is meant as well: "The photos are sent and the cat food is bought". */
const ALSO_MEANT = 0.3;

/** As far apart, one of two is meant rather than the other. */
const NEAR = 0.1;

/** Whether a message holds anything of a to-do that another one lacks: "the call" may be that with Maria or that with Tom. */
const isApart = (text: string, content: string, other: string) =>
  wordsIn(text, wordsOf(content)).some((word) => wordsIn(other, [word]).length === 0);

/** The to-dos that a message is about, if it is about any, the likeliest first. */
export function meantIn(text: string, contents: readonly string[], { meant }: Pick<Learnt, 'meant'> = LEARNT): Meant[] {
  const [first, ...others] = featuresOfEach(text, contents)
    .map(({ content, features }) => ({ content, likely: likely(features, meant) }))
    .toSorted((one, other) => other.likely - one.likely);
  if (!first || first.likely < LEAST_LIKELY) return [];
  const apart = others.filter(({ content }) => isApart(text, content, first.content));
  const isRival = (each: Meant) =>
    !apart.includes(each) && !isApart(text, first.content, each.content) && first.likely - each.likely < NEAR;
  return [{ ...first, rivals: others.filter(isRival).map(({ content }) => content) }, ...apart.filter((each) => each.likely > ALSO_MEANT)];
}
