import { isAsking, sentencesOf } from '../language/language.ts';
import { isDateWord } from '../language/when.ts';
import { capitalized } from '../language/wording.ts';
import { isMostSpoken } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { RELATIVE, readFact, type SectionKey, UNREAL } from './fact-forms.ts';
import { isInOwnWords } from './own-words.ts';
import { isOrderBehind, maybeToRemember, standingWish, toRemember } from './remembered.ts';
import { takesBack, withoutMarks } from './taken-back.ts';

/** Finds what users tell of themselves in a message, outright or in passing, and what they want remembered. */

const OF_ONESELF = /^(?:i|i['’](?:m|ve)|my|our|we|we['’]ve)\s/i;
const GREETING = /^(?:(?:hi|hey|hello|good (?:morning|afternoon|evening))(?:,? zelu)?|zelu)[,!]? (?=\S)/i;

export interface ToldFact {
  readonly text: string;
  readonly section: SectionKey;
}

const clausesIn = (sentence: string): string[] => sentence.split(/,? and (?=(?:my|our|i|we) )/i).map(capitalized);

/** "My wife is called Eva and my son is called Leo" is two facts, if each part is one. */
function partsOf(sentence: string): readonly string[] {
  const parts = clausesIn(sentence);
  return parts.every((part) => readFact(part)) ? parts : [sentence];
}

/** "My sister Non", "Delyth, my receptionist" */
const NAMED_BESIDE = [
  new RegExp(`(?<!\\p{L})(?:[Mm]y|[Oo]ur) (?<who>${RELATIVE}),? (?<name>\\p{L}+)(?![\\p{L}'’-]| \\p{Lu})`, 'gu'),
  new RegExp(`(?<!\\p{L})(?:(?<before>\\p{Lu}\\p{L}+) )?(?<name>\\p{Lu}\\p{L}+)(?:, | \\()my (?<who>${RELATIVE})(?=[,.)!?]|$)`, 'gu'),
];
/** Nobody likes to be told what those are called who are no more. */
const IS_PAST = /\b(?:die[ds]?|dead|late|lost|passed|ex|former|old|used to|was|were|funeral|grave)\b/i;

/** Whom a sentence names in passing, each as a sentence of their own. */
function relativesIn(sentence: string): string[] {
  if (IS_PAST.test(sentence)) return [];
  return NAMED_BESIDE.flatMap((pattern) => [...sentence.matchAll(pattern)]).flatMap(
    ({ groups: { who = '', before = '', name = '' } = {} }) => {
      // "Ask Delyth, my accountant", but not "Tom Reed, my brother"
      if (before && !isMostSpoken(before)) return [];
      const isName = isFirstName(name) || (/^\p{Lu}\p{Ll}/u.test(name) && !isMostSpoken(name) && !isDateWord(name));
      return isName ? `My ${who} is called ${capitalized(name)}.` : [];
    },
  );
}

const relativesToldIn = (sentence: string): ToldFact[] => relativesIn(sentence).map((text) => ({ text, section: 'people' }));

function toldOutright(sentences: readonly string[]): ToldFact[] {
  return sentences.flatMap((text) => {
    const section = OF_ONESELF.test(text) && !isAsking(text) ? readFact(text)?.section : undefined;
    return section ? [{ text, section }] : [];
  });
}

/** What somebody says of themselves in a sentence, by the way or outright. */
export function toldBy(sentence: string): ToldFact[] {
  const whole = toldOutright(partsOf(capitalized(sentence)));
  if (whole.length > 0) return whole;
  // "I sing in a choir every Tuesday and my husband cooks"
  const clauses = OF_ONESELF.test(sentence) && !isAsking(sentence) && !UNREAL.test(sentence) ? clausesIn(sentence) : [];
  return [...toldOutright(clauses), ...relativesToldIn(sentence)];
}

/** "i live in Porto. my son is called Leo": who writes without capitals ends sentences all the same. */
export const inSmallLetters = (sentence: string): string[] => sentence.split(/(?<=\p{L}{3}[.!?]+) (?=\p{Ll})/u);

/** "The museum is shut on the 3rd. Keep that in mind." */
const withOrdersBehind = (sentences: readonly string[]): string[] =>
  sentences.map((sentence, at) => {
    const before = sentences[at - 1];
    return before && !isAsking(before) && isOrderBehind(sentence) ? `${before} ${sentence}` : sentence;
  });

/** "Only walnuts, almonds are fine" says more of what was to be remembered right before. */
const MORE_OF_IT =
  /^(?:but )?(?:only|not|except|nothing|no(?! (?:idea|problem|worries|rush|hurry)\b))(?!\p{L})(?!.*(?:\?|\b(?:today|tonight|tomorrow|now|sure)\b))/iu;

/** What was to be remembered, with the sentences behind it that belong to it. */
function withMore(told: string, after: readonly string[]): string {
  const end = after.findIndex((sentence) => !MORE_OF_IT.test(sentence) && !takesBack(sentence, told));
  const more = readFact(told) ? [] : after.slice(0, end < 0 ? after.length : end);
  return more.length > 0 ? [told.replace(/(?<![.!])$/, '.'), ...more].join(' ') : told;
}

/** Without those that the next one takes back: "I live in Porto. No, sorry, in Braga." */
export const standingIn = (sentences: readonly string[]): string[] =>
  sentences.flatMap((sentence, at) => (takesBack(sentences[at + 1] ?? '', sentence) ? [] : withoutMarks(sentence)));

const sentencesIn = (message: string): string[] => withOrdersBehind(sentencesOf(message).flatMap(inSmallLetters));

/** What the user may want remembered besides: a reader of English has to say whether it is a statement. */
export const maybeFactsIn = (message: string, names?: readonly string[]): string[] =>
  isInOwnWords(message, names) ? sentencesIn(message).flatMap((sentence) => maybeToRemember(sentence) ?? []) : [];

/** Whether a message does nothing but have something kept. */
export function isOnlyToKeep(message: string): boolean {
  const [first = '', ...others] = sentencesIn(message);
  return others.length === 0 && (toRemember(first) ?? maybeToRemember(first)) !== undefined;
}

/** What the user tells of themselves in a message, or wants remembered. Who goes by none of `names` is somebody else. */
export function factsIn(message: string, names?: readonly string[]): ToldFact[] {
  const isOwn = isInOwnWords(message, names);
  if (!isOwn && !isInOwnWords(message, names, { toZelu: true })) return [];
  const sentences = sentencesIn(message);
  return sentences.flatMap((each, at): ToldFact[] => {
    const sentence = each.replace(GREETING, '');
    const wish = standingWish(sentence);
    if (wish) return [{ text: wish, section: 'preferences' }];
    if (!isOwn) return [];
    const told = toRemember(sentence);
    return told
      ? [
          ...partsOf(withMore(told, sentences.slice(at + 1))).map((text) => ({
            text,
            section: (OF_ONESELF.test(text) && readFact(text)?.section) || ('notes' as const),
          })),
          ...relativesToldIn(told),
        ]
      : standingIn([sentence, sentences[at + 1] ?? ''])
          .slice(0, -1)
          .flatMap(toldBy);
  });
}
