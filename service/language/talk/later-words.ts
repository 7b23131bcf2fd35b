import { setImmediate as nextTurn } from 'node:timers/promises';
import { asCorrected } from '../corrections.ts';
import { MONTH, NUMBER, ORDINALS, WEEKDAY } from '../date-words.ts';
import { canReplace, inPlaceOf, type SaidFigure, saidFigures } from './said-figures.ts';
import { type Sentence, written } from './spoken-sentences.ts';
import { dropsLast, TAKES_BACK, type TakesBack, takenBackIn } from './taken-back.ts';

/** What people say later about something to do: "No wait, on Friday", "Scrap that". */

const ORDINAL = `(?:\\d{1,2}(?:st|nd|rd|th)|${ORDINALS.toReversed().join('|')})`;
const DAY = `(?:(?:next |this )?(?:${WEEKDAY})(?:,? the ${ORDINAL}|,? ${MONTH} \\d{1,2})?(?: (?:morning|afternoon|evening|night))?|tomorrow(?: (?:morning|afternoon|evening|night))?|today|tonight|(?:next|this) (?:week(?:end)?|month)|the weekend|the ${ORDINAL}(?: of ${MONTH})?|${MONTH} (?:the )?(?:${ORDINAL}|\\d{1,2})|\\d{1,2} ${MONTH})`;
const CLOCK = `(?<=\\b(?:at|by|before|after|till|until|around|say|it|that|mean|rather|wait|no|not),? )(?:half past |(?:a )?quarter (?:past|to) )?(?:\\d{1,2}(?:[:.]\\d\\d)?|${NUMBER})(?: (?:fifteen|thirty|forty-five))?(?: ?[ap]\\.?m\\b\\.?| o['’]clock)?(?= ?(?:[,.;!?]|$|in the|instead|then|on|for))`;
const wordOf = (pattern: string) => new RegExp(`(?<![\\p{L}\\p{N}$])${pattern}(?![\\p{L}\\p{N}])`, 'iu');
const [day, clock] = [wordOf(DAY), wordOf(CLOCK)];

/** "Tomorrow, then." */
const ONLY = new RegExp(`^(?:(?:oh|okay|all right|right|so|well|better),? )*(?:on )?(?<value>${DAY}),? (?:then|instead)[.!]?$`, 'iu');

/** All that corrects or drops something has one of these. */
const MAY_CORRECT =
  /\b(?:no|not|wait|on|mean|meant|rather|sorry|scratch|scrap|make|let['’]s|actually|then|instead|forget|skip|drop|never|can['’]t|cannot|longer)\b|n['’]t\b/iu;

/** A correction follows at once, or says what it corrects. */
const AT_ONCE = 3;

/** "On tomorrow" is no English. */
const replaced = (task: string, old: string, now: string) =>
  old.toLowerCase() === now.toLowerCase()
    ? task
    : task
        .replace(old, () => now.replace(/^(?:today|tomorrow|tonight|next|this|the)(?!\p{L})/iu, (word) => word.toLowerCase()))
        .replace(/ on (?=today|tomorrow|tonight|next|this)/iu, ' ')
        .replace(
          new RegExp(`(?<!\\b(?:on|by|until|till|before|after|for|from|to|next|this|of)) (?=(?:${WEEKDAY})(?!\\p{L}))`, 'iu'),
          ' on ',
        );

const isCount = ({ kind }: SaidFigure) => kind === 'number' || kind === 'sum';

/** "Forty chairs" is "sixty chairs" after "make that sixty", where only one figure can be meant. */
function withCount(task: string, correction: string): string {
  // "Twenty of us" are no chairs.
  const later = saidFigures(correction).find(
    (figure) => isCount(figure) && !/^ of\b/i.test(correction.slice(figure.at + figure.text.length)),
  );
  const [wrong, ...others] = later ? saidFigures(task).filter((figure) => isCount(figure) && canReplace(later, figure)) : [];
  if (!later || !wrong || others.length > 0) return task;
  return task.slice(0, wrong.at) + inPlaceOf(wrong, later) + task.slice(wrong.at + wrong.text.length);
}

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

/**
 * The task with its day, time and figures as they were corrected in the sentences after it, as people write them.
 * Nothing where it was dropped. `isLast` tells whether a sentence can still mean this one, and not a later task.
 */
export function asItStands(task: string, later: readonly string[], isLast: (place: number) => boolean = () => true): string | undefined {
  let now = task;
  for (const [place, said] of later.entries()) {
    if (!MAY_CORRECT.test(said)) continue;
    if (takenBackIn(said)?.(now, isLast(place)) || (isLast(place) && dropsLast(said))) return undefined;
    const only = isLast(place) && place <= AT_ONCE * 2 ? ONLY.exec(said)?.groups?.value : undefined;
    const own = day.exec(now)?.[0];
    const moved = only ?? movedTo(said, now, isLast(place) && place < AT_ONCE);
    if (moved && own) {
      now = replaced(now, own, moved);
      continue;
    }
    // "Not next weekend. Saturday the 26th, then."
    const isNegated =
      own !== undefined && new RegExp(`(?<!\\p{L})(?:not|can['’]t (?:do )?|cannot (?:do )?)(?: on)? ?${own}(?!\\p{L})`, 'iu').test(said);
    const after = isNegated ? said.slice(said.toLowerCase().indexOf(own.toLowerCase()) + own.length) : '';
    const instead = isNegated
      ? [after, ...later.slice(place + 1, place + 1 + AT_ONCE)].flatMap((text) => day.exec(text)?.[0] ?? [])[0]
      : undefined;
    if (own && instead) {
      now = replaced(now, own, instead);
      continue;
    }
    const back = place < AT_ONCE && isLast(place) ? TAKES_BACK.exec(said) : null;
    if (!back) continue;
    const correction = asCorrected(said.slice(back.index + back[0].length).replace(/^[\s,.]+/, ' '));
    for (const value of [day, clock]) {
      const [old, corrected] = [value.exec(now)?.[0], value.exec(correction)?.[0]];
      if (old && corrected) now = replaced(now, old, corrected);
    }
    now = withCount(now, correction.replace(clock, ''));
  }
  return now;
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
  const stand = ({ task, startMs }: (typeof tasks)[number]) => {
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
    now.push(stand(task));
  }
  return now;
}
