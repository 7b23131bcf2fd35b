import { isDeepStrictEqual } from 'node:util';
import { asksForText } from '../assistant/asks-for-text.ts';
import { withoutLead } from '../language/clauses.ts';
import { wordsOf } from '../language/language.ts';
import { sentencesOfFile } from '../language/passage.ts';
import { capitalized } from '../language/wording.ts';
import { describeWhen, isForListening, type RoutinePlan, type When, whenInWords } from './plan.ts';
import { readTimes } from './read-times.ts';
import { instruct, isOfWorld, readWork, type Work } from './read-work.ts';

/** Reads what a routine's instructions say: several sentences, of which each can name a time, something to do, or neither. */

interface Read {
  readonly when?: When | undefined;
  readonly work?: Work | undefined;
  /** Nothing but the words themselves says that they are what to look for. */
  readonly isGuess: boolean;
  /** The words that seem to say when, but name no time to which a routine can keep. */
  readonly unclear?: string | undefined;
  /** All that the words for a time can mean: "at 6". */
  readonly choices?: readonly When[] | undefined;
}

/** "Run after each meeting" says only when. In a conversation, it reminds somebody of running. */
const ONLY_WHEN = /^(?:please )?(?:run|work|start|begin|report|do (?:it|this|that|all of this))[.!\s]*$/i;

/** There are words for one thing only: the first one that is named. */
const join = (one: Work, { jobs, words }: Work): Work =>
  one.words && words ? one : { jobs: [...new Set([...one.jobs, ...jobs])], ...((one.words ?? words) && { words: one.words ?? words }) };

/** The user's words as Zelu writes them: “Call the bank at 9 am” says neither when to run nor where a sentence ends. */
const QUOTED = /(?<=(?:look for what is new about|for the day ahead, about|tell me when there was|remind me:|write as told:) “)[^“”]+/gi;
const FIRST_SIGN = 0xe000;

/** Puts a sign in place of each quotation, and answers what puts the words back. */
export function hideQuoted(text: string): { readonly text: string; readonly restore: (words: string) => string } {
  const hidden: string[] = [];
  return {
    text: text.replace(QUOTED, (words) => String.fromCharCode(FIRST_SIGN + hidden.push(words) - 1)),
    restore: (words) => words.replace(/\p{Co}/gu, (sign) => hidden[sign.charCodeAt(0) - FIRST_SIGN] ?? sign),
  };
}

/** What says less is no work for a language model. */
const FEWEST_WORDS = 3;

/** Where the text says no time, the routine keeps the one that is `known`. Who `canWrite` takes on what nothing else could do. */
function readInstructions(instructions: string, known: When, canWrite: boolean): Read {
  const { text, restore } = hideQuoted(instructions);
  const sentences = sentencesOfFile(text).map((sentence) => readTimes(sentence));
  const when = sentences.map((times) => times.when).find(Boolean);
  const works = sentences
    .flatMap(({ rest }) => (ONLY_WHEN.test(rest) ? [] : (readWork(rest, when ?? known) ?? [])))
    .filter(({ isBeyond }) => !isBeyond);
  const sure = works.filter(({ isGuess }) => !isGuess);
  // "Lisbon" alone is what to look for. "Keep it short" among other sentences isn't.
  const isGuess = sure.length === 0 && works.length === 1;
  const [first, ...others] = (isGuess ? works : sure).map(({ jobs, words }): Work => ({ jobs, ...(words && { words: restore(words) }) }));
  const asked = sentences
    .map(({ rest }) => withoutLead(rest))
    .filter((rest) => !ONLY_WHEN.test(rest) && wordsOf(rest).length >= FEWEST_WORDS);
  const isForModel = asked.some((rest) => asksForText(rest) !== undefined || (sure.length === 0 && !isOfWorld(rest)));
  const odd = when ? undefined : sentences.find(({ unclear, choices }) => unclear ?? choices);
  if (canWrite && isForModel) {
    const work: Work = { jobs: ['text'], words: instructions.replace(/[“”]/g, '"') };
    return { when, work, isGuess: false, unclear: odd?.unclear, choices: odd?.choices };
  }
  return { when, work: first && others.reduce(join, first), isGuess, unclear: odd?.unclear, choices: odd?.choices };
}

/** What becomes of a routine that gets other instructions. */
export interface ChangedPlan {
  readonly plan: RoutinePlan;
  /** The words for a time to which it can't keep, so that it keeps to the one that it has. */
  readonly unclear?: string | undefined;
  /** Or the times of which it can't tell which one is meant. */
  readonly choices?: readonly When[] | undefined;
  /** While somebody talks, it can't do what it is told. So it goes on as before. */
  readonly isTooEarly: boolean;
}

/** What the new text says otherwise than the old one changes, and all else stays: also what the old one never said. */
export function changePlan(plan: RoutinePlan, oldText: string, text: string, canWrite = false): ChangedPlan {
  const [before, after] = [readInstructions(oldText, plan.when, canWrite), readInstructions(text, plan.when, canWrite)];
  const isNew = (part: 'when' | 'work' | 'unclear' | 'choices') =>
    after[part] !== undefined && !isDeepStrictEqual(after[part], before[part]);
  const isOtherWork = isNew('work') && (!after.isGuess || before.isGuess);
  const when = isNew('when') && after.when ? after.when : plan.when;
  const { jobs, words } = isOtherWork && after.work ? after.work : plan;
  const isTooEarly = when === 'while-listening' && !isForListening(jobs);
  return {
    plan: isTooEarly ? plan : { when, jobs, ...(words && { words }) },
    unclear: isNew('unclear') ? after.unclear : undefined,
    choices: isNew('choices') ? after.choices : undefined,
    isTooEarly,
  };
}

/** Instructions that say just this. */
export const writeInstructions = ({ when, ...work }: RoutinePlan): string =>
  `${capitalized(whenInWords(describeWhen(when))).replace('you listen', 'I listen')}, ${instruct(work)}.`;
