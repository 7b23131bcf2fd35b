import { setImmediate as nextTurn } from 'node:timers/promises';
import { withLaterFigures } from './later-figures.ts';
import { DAY, saidFigures } from './said-figures.ts';
import { type Sentence, written } from './spoken-sentences.ts';
import { dropsLast, type TakesBack, takenBackIn } from './taken-back.ts';

/** What people say later about something to do: "No wait, on Friday", "Scrap that". */

/** "I will call them on Thursday instead", but neither "Can we do Thursday instead?" nor "They offer us Thursday instead." */
const MOVES = new RegExp(
  `^(?:(?:okay|no|so|oh|then|well|actually),? )*(?:i|we|let['’]s|let us)(?:['’]ll| will|['’]m going to)? (?!can|could|offer)(?<deed>\\p{L}+) (?<whom>[^,.?]*?) ?(?:on |at )?(?<day>${DAY}),? instead[.!]?$`,
  'iu',
);

/** The day to which somebody moves the task, by its name or, right after it, as "do it" or "call them". */
function movedTo(said: string, task: string, isNext: boolean): string | undefined {
  const { deed = '', whom = '', day } = MOVES.exec(said)?.groups ?? {};
  const isNamed = task.toLowerCase().startsWith(`${deed} ${whom}`.toLowerCase());
  const isDeed = /^(?:do|make|move)$/i.test(deed) || task.toLowerCase().startsWith(`${deed.toLowerCase()} `);
  return isNamed || (isNext && isDeed && /^(?:it|that|this|him|her|them)$/i.test(whom)) ? day : undefined;
}

/** Whoever moves a task does it so soon, unless they name it. */
const AT_ONCE = 3;
/** What is still to come can be corrected. */
const TO_COME = 'I’ll ';

/**
 * The task with its day, time and figures as they were corrected in the sentences after it, as people write them.
 * Nothing where it was dropped. `isLast` tells whether a sentence can still mean this one, and not a later task.
 */
export async function asItStands(
  task: string,
  later: readonly string[],
  isLast: (place: number) => boolean = () => true,
): Promise<string | undefined> {
  if (later.some((said, place) => takenBackIn(said)?.(task, isLast(place)) || (isLast(place) && dropsLast(said)))) return undefined;
  if (saidFigures(task).length === 0) return task;
  const corrections = later.flatMap((said, place) => {
    const day = movedTo(said, task, isLast(place) && place < AT_ONCE);
    return day ? `No wait, ${day}.` : isLast(place) ? said : [];
  });
  const [now = ''] = await withLaterFigures([TO_COME + task, ...corrections]);
  return now.slice(TO_COME.length);
}

/** So many sentences, or tasks, are read before somebody else gets a turn. */
const [SENTENCES_AT_ONCE, TASKS_AT_ONCE] = [500, 20];

/** So many sentences can correct what was said before them. */
const REACH = 25;

/**
 * Tasks as they stand after all that was said, in the order in which they were spoken of. What nothing was said of
 * from that moment on stays as it is.
 */
export async function standing(
  tasks: readonly { readonly task: string; readonly startMs: number }[],
  sentences: readonly Sentence[],
  fromMs = 0,
): Promise<(string | undefined)[]> {
  const first = sentences.findIndex(({ startMs }) => startMs >= fromMs);
  if (first < 0) return tasks.map(({ task }) => task);
  const takenBack: { readonly place: number; readonly takesBack: TakesBack }[] = [];
  for (const [place, said] of sentences.entries()) {
    if (place % SENTENCES_AT_ONCE === SENTENCES_AT_ONCE - 1) await nextTurn();
    const takesBack = place < first ? undefined : takenBackIn(written(said));
    if (takesBack) takenBack.push({ place, takesBack });
  }
  const times = [...new Set(tasks.map(({ startMs }) => startMs))].sort((a, b) => a - b);
  const stand = async ({ task, startMs }: (typeof tasks)[number]) => {
    const place = sentences.findIndex((said) => said.startMs > startMs);
    if (place < 0) return task;
    // What was said right after older ones isn't among the sentences any more.
    const end = startMs < (sentences[0]?.startMs ?? 0) ? 0 : place + REACH;
    if (takenBack.some((later) => later.place >= end && later.takesBack(task, false))) return undefined;
    if (end <= first) return task;
    const near = sentences.slice(place, end);
    const next = times.find((time) => time > startMs) ?? Infinity;
    return asItStands(task, near.map(written), (index) => (near[index]?.startMs ?? Infinity) <= next);
  };
  const now: (string | undefined)[] = [];
  for (const task of tasks) {
    if (now.length % TASKS_AT_ONCE === TASKS_AT_ONCE - 1) await nextTurn();
    now.push(await stand(task));
  }
  return now;
}
