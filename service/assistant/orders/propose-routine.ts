import { withoutLead } from '../../language/clauses.ts';
import { begins } from '../../language/phrases.ts';
import { isForListening, type When } from '../../routines/plan.ts';
import { readTimes } from '../../routines/read-times.ts';
import { asksForTodos, nameOf, readWork, withoutRoutine } from '../../routines/read-work.ts';
import type { NewRoutine } from '../../routines/routines.ts';
import type { Order } from '../abilities.ts';
import { showOffer } from './offer-routine.ts';

const LONGEST_ORDER = 200;
const KEEP = begins('keep an eye, keep track, keep watch, keep me posted, keep me updated, keep me informed, keep me up to date');
const MONDAYS: When = { weekdays: [1], times: [8 * 60] };

export const IN_RECAPS = 'The recap of each meeting suggests to-dos by itself, so there is nothing to turn on for that.';
export const PROMISES = 'After each meeting, list who promised what';

/** "Whenever a meeting ends, create to-dos from it" */
export function isInRecaps(text: string): boolean {
  const { when, rest } = readTimes(text);
  return asksForTodos(rest, when);
}

/** What is asked for by the word "routine", or is to be kept an eye on, needs no word such as "every". */
function readNamed(text: string): NewRoutine | undefined {
  if (text.length > LONGEST_ORDER) return undefined;
  const { when, choices, unclear, rest } = readTimes(text);
  const order = withoutRoutine(rest);
  const isNamed = order !== withoutLead(rest);
  const isKept = KEEP.test(order) && !choices && !unclear;
  const time = isKept ? (when ?? MONDAYS) : isNamed ? when : undefined;
  const work = time && readWork(rest, time);
  if (!time || !work || work.isGuess) return undefined;
  // Reminders are to-dos that come again.
  if ((work.jobs.includes('reminder') && !isNamed) || (time === 'while-listening' && !isForListening(work.jobs))) return undefined;
  const plan = { when: time, jobs: work.jobs, ...(work.words && { words: work.words }) };
  return { ...nameOf(plan), goal: text.trim(), plan };
}

/** "Make a routine to keep an eye on Lisbon" shows the routine that would do so. */
export const proposeRoutine: Order = {
  takes: (_, text) => isInRecaps(text) || readNamed(text) !== undefined,
  carryOut: async ({ question, text }, sources, reply) => {
    const routine = isInRecaps(text) ? undefined : readNamed(text);
    if (routine) await showOffer(routine, question, sources, reply);
    else await reply.write(`${IN_RECAPS} Say “${PROMISES}” to have them told as well.`);
    return true;
  },
};
