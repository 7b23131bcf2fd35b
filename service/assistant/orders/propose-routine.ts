import { withoutLead } from '../../language/clauses.ts';
import { plain } from '../../language/write-markdown.ts';
import { describeWhen, isForListening, type When, whenInWords } from '../../routines/plan.ts';
import { readTimes } from '../../routines/read-times.ts';
import { asksForTodos, describeWork, nameOf, readWork, withoutRoutine } from '../../routines/read-work.ts';
import { routineCard } from '../../routines/routine-card.ts';
import type { NewRoutine } from '../../routines/routines.ts';
import type { Order } from '../abilities.ts';
import { withStep } from '../show-step.ts';

const LONGEST_ORDER = 200;
const KEEP = /^keep (?:an eye|track|watch|me (?:posted|updated|informed|up to date))\b/i;
/** What only tells something begins otherwise: "The team meets every Monday". */
const ORDER =
  /^(?:keep|watch|monitor|track|list|show|tell me (?!when|where|who|why|how|which)|give me|send me|sum up|summari[sz]e|collect|gather|let me know|note (?=what\b))/i;
/** "List every meeting" is done at once. */
const AGAIN =
  /\b(?:(?:every|each) (?!meetings?\b|calls?\b|sessions?\b|conversations?\b)|daily|weekly|monthly|hourly|(?:after|before) (?:each|every|all)\b|whenever\b|while i listen\b)/i;
const MONDAYS: When = { weekdays: [1], times: [8 * 60] };

export const IN_RECAPS = 'The recap of each meeting suggests to-dos by itself, so there is nothing to turn on for that.';
export const PROMISES = 'After each meeting, list who promised what';

/** "Whenever a meeting ends, create to-dos from it" */
export function isInRecaps(text: string): boolean {
  const { when, rest } = readTimes(text);
  return asksForTodos(rest, when);
}

function readRoutine(text: string): NewRoutine | undefined {
  if (text.length > LONGEST_ORDER) return undefined;
  const { when, choices, unclear, rest } = readTimes(text);
  const order = withoutRoutine(rest);
  const isNamed = order !== withoutLead(rest);
  const isKept = KEEP.test(order) && !choices && !unclear;
  const time = when && (isNamed || AGAIN.test(text)) ? when : isKept ? (when ?? MONDAYS) : undefined;
  const work = time && (isNamed || ORDER.test(order)) ? readWork(rest, time) : undefined;
  if (!time || !work || work.isGuess) return undefined;
  // Reminders are to-dos that come again.
  if ((work.jobs.includes('reminder') && !isNamed) || (time === 'while-listening' && !isForListening(work.jobs))) return undefined;
  const plan = { when: time, jobs: work.jobs, ...(work.words && { words: work.words }) };
  return { ...nameOf(plan), goal: text.trim(), plan };
}

/** "Every weekday at 9, list my to-dos" shows the routine that would do so. It begins once the user has pressed the card's button. */
export const proposeRoutine: Order = {
  takes: (_, text) => isInRecaps(text) || readRoutine(text) !== undefined,
  carryOut: async ({ question, account, text }, { routines }, reply) => {
    if (isInRecaps(text)) {
      await reply.write(`${IN_RECAPS} Say “${PROMISES}” to have them told as well.`);
      return true;
    }
    const routine = readRoutine(text);
    if (!routine) return false;
    const { message } = question;
    const { id } = await withStep(reply, { name: 'create_routine', title: 'Preparing the routine' }, () =>
      routines.create(account, routine, `message ${message.id}`, 'draft'),
    );
    await reply.add(routineCard(`routine-${message.id}`, id));
    const { when, words } = routine.plan;
    const work = describeWork({ ...routine.plan, ...(words && { words: plain(words) }) });
    await reply.write(`Press “Create”, and ${whenInWords(describeWhen(when))}, I’ll ${work}.`);
    return true;
  },
};
