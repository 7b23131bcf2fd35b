import { isDeepStrictEqual } from 'node:util';
import type { Question, Reply } from '../../chat/reply.ts';
import { capitalized } from '../../language/wording.ts';
import { plain } from '../../language/write-markdown.ts';
import { otherTimes } from '../../routines/other-times.ts';
import { describeWhen, isForListening, type RoutinePlan, type When, whenInWords } from '../../routines/plan.ts';
import { writeInstructions } from '../../routines/read-instructions.ts';
import { readTimes } from '../../routines/read-times.ts';
import { describeWork, nameOf, readWork } from '../../routines/read-work.ts';
import { routineLink } from '../links.ts';
import type { Sources } from '../searches/searches.ts';
import { listSuggestions } from '../suggestions.ts';

/** Gives a routine that was just made another time: "make it every evening". */

export const WHICH_TIME = 'When exactly shall it run?';

/** What is still to be said of a routine that isn't on. */
const REST: Readonly<Record<string, string>> = { paused: ' For now, it’s paused.', draft: ' Press “Create” on its card to turn it on.' };

interface Instructions {
  readonly goal: string;
  readonly plan: RoutinePlan;
}

/** What the user has written stays, and may ask for something else then: "today's meetings" are over in the evening. */
function atOtherTime({ goal, plan }: Instructions, when: When): Instructions {
  const { rest } = readTimes(goal);
  const [before, after] = [plan.when, when].map((each) => readWork(rest, each)) as [
    ReturnType<typeof readWork>,
    ReturnType<typeof readWork>,
  ];
  const isOwn = before && after && !after.isGuess && isDeepStrictEqual(before.jobs, plan.jobs) && before.words === plan.words;
  if (!isOwn) return { goal: writeInstructions({ ...plan, when }), plan: { ...plan, when } };
  const time = capitalized(whenInWords(describeWhen(when))).replace('you listen', 'I listen');
  return { goal: `${time}, ${rest.charAt(0).toLowerCase()}${rest.slice(1)}`, plan: { ...plan, when, jobs: after.jobs } };
}

/** Answers whether the text says nothing but another time. */
export async function changeTimes(
  id: string,
  text: string,
  { question: { chat, timezone }, sources: { routines }, reply }: { question: Question; sources: Sources; reply: Reply },
): Promise<boolean> {
  const { account } = chat;
  const [routine, old] = [routines.find(account, id), routines.instructionsOf(account, id)];
  const other = old && otherTimes(text, old.plan.when);
  if (!routine || !old || !other || routine.status === 'closed') return false;
  const now = `It still runs ${plain(whenInWords(routine.triggerText))}.`;
  const { choices, unclear } = other;
  const [when] = choices;
  if (!when) {
    await reply.write(`I can’t keep to “${plain(unclear ?? text)}”. ${now}`);
    return true;
  }
  if (choices.length > 1) {
    await reply.write([WHICH_TIME, listSuggestions(choices.map(describeWhen))].join('\n\n'));
    return true;
  }
  const { goal, plan } = atOtherTime(old, when);
  if (when === 'while-listening' && !isForListening(plan.jobs)) {
    await reply.write(`I can’t do that while you listen. ${now}`);
    return true;
  }
  routines.setTimeZone(account, timezone);
  const { name, tagline, icon } = routine.name === nameOf(old.plan).name ? nameOf(plan) : routine;
  const changed = routines.instruct(account, id, { name, tagline, icon, goal, plan });
  const work = describeWork({ ...plan, ...(plan.words && { words: plain(plan.words) }) });
  await reply.write(
    `${routineLink(changed ?? routine)} has its new time: ${whenInWords(describeWhen(when))}, I’ll ${work}.${REST[routine.status] ?? ''}`,
  );
  return true;
}
