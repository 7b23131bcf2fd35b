import { withExplanation } from '../language/talk/explained-by.ts';
import type { SpokenTask } from '../language/talk/spoken-requests.ts';
import { type Sentence, written } from '../language/talk/spoken-sentences.ts';
import { isDateWord, readWhen } from '../language/when.ts';
import type { SpokenSentence } from '../recaps/statements.ts';

/** Finds what somebody promises for a day, though it names nothing to do: "You get the quote Friday". */

/** An answer follows its question at once, and is short. */
const [RIGHT_BEFORE, MOST_ANSWER_WORDS] = [2, 6];

/** "You get the quote Friday" */
const GETS = /^(?:(?:and|so|then|okay|yes|yeah)[, ]+)*you(?:['’]ll| will)? (?:get|have) (?!to\b|a point\b|no\b)(?<thing>.+)$/iu;

/** "The twelfth, you'll have it" */
export const IS_GIVEN = /(?<!\p{L})you(?:['’]ll| will) (?:get|have) (?:it|them)(?!\p{L})/iu;
/** "When do I get the paper?" "Friday." */
const WHEN_GIVEN = /^(?:(?:and|so|but),? )?when (?:do|will|can) (?:i|we) (?:get|have|see) /iu;

/** "I'll tell you on Friday": what, was said before. */
export const TELLS = /(?<!\p{L})i(?:['’]ll| will) (?:tell you|let you know|(?:come|get) back to you|have an answer)(?!\p{L})/iu;
const JUST_BEFORE = 6;

export interface Taken extends SpokenTask {
  readonly said: SpokenSentence;
  /** The question that a mere day answers. */
  readonly asked?: string;
}

export function toBeGiven(sentences: readonly SpokenSentence[], heard: ReadonlySet<Sentence>): Taken[] {
  const speakers = sentences.map(({ speaker }) => speaker.toLowerCase()).join(' ');
  const names = ({ things }: Sentence) => things.some((thing) => !isDateWord(thing) && !speakers.includes(thing));
  return sentences.flatMap((said, place) => {
    const text = written(said);
    if (heard.has(said) || said.end !== '.' || readWhen(text, 0, 'UTC') === undefined) return [];
    const promise = { said, kind: 'promise' } as const;
    const isAsked = ({ speaker, end }: SpokenSentence) => speaker !== said.speaker && end === '?';
    const asked = sentences.slice(Math.max(0, place - RIGHT_BEFORE), place).findLast(isAsked);
    if (asked && WHEN_GIVEN.test(asked.words) && said.words.split(' ').length <= MOST_ANSWER_WORDS)
      return { ...promise, task: `send ${asked.words.replace(WHEN_GIVEN, '')}`, asked: written(asked) };
    if (IS_GIVEN.test(text)) return { ...promise, task: 'send it' };
    const { thing } = GETS.exec(text)?.groups ?? {};
    if (thing) return { ...promise, task: `send ${thing.replace(/[.!]+$/, '')}` };
    const subject = sentences.slice(Math.max(0, place - JUST_BEFORE), place).findLast(names);
    return TELLS.test(text) && subject ? { ...promise, task: withExplanation('tell you', written(subject)) } : [];
  });
}
