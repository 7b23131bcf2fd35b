import { saidFigures } from './said-figures.ts';

/** How people take back what was said before: to say something else instead, or to drop it. */

/** So people take back what was said last, with what holds instead right behind it. */
export const TAKES_BACK =
  /(?:^|(?<=[,.–—-] ?))(?:(?:no|oh|yeah|ah),? )*(?:no,? (?:wait|sorry|hang on|hold on)|wait(?=[,.]| no)|sorry(?=[,.])|i meant?(?=,| )|or rather|rather(?=,)|you['’]re right(?=,)|hang on|hold on|scratch that|actually(?=,))(?:,? (?:no|wait|sorry))*\b|\bmake (?:it|that)\b|\b(?:is|was)n['’]t it(?= \d)|\b(?:had|got) (?:it|that) (?:wrong|backwards)\b/iu;

const BEGINS = "(?:^|[,;] |\\b(?:okay|well|so|oh|no|then|let['’]s|just|can|please) )";
const FORGETS = 'forget(?: about)?|scrap|skip|drop|cancel';
const DROPS = new RegExp(
  `${BEGINS}(?:(?:${FORGETS}|scratch) (?:that|it|this)(?=[,.!]|$)|(?:i|we)(?:['’]ve)? changed (?:my|our) minds?(?=[,.!]|$))`,
  'iu',
);

/** "Scrap that": what was settled last isn't to be any more. "Scratch that, on Friday" only changes it. */
export const dropsLast = (said: string): boolean => DROPS.test(said) && saidFigures(said).length === 0;

/** "No marquee, then", "I won't ring the agency", "forget the chips": what is named behind it isn't to be any more. */
const NOT_ANY_MORE = new RegExp(
  `(?:(?:['’]m|['’]re|\\bam|\\bare) not(?= \\p{L}+ing\\b)|n['’]t need|(?<!(?:n['’]t|not|never) )\\b(?:won['’]t(?! forget)|no need (?:to|for)|${FORGETS}|leave out|do without|(?<!(?:got|have|has|had|['’]s|is|are|was|were) )no(?! (?:longer|idea|problem|wait)\\b)))(?<rest>(?: [\\p{L}'’]+){1,5})`,
  'iu',
);

/** The words that name what isn't to be any more, each between spaces. */
export function unwantedIn(said: string): string | undefined {
  const rest = NOT_ANY_MORE.exec(said)?.groups?.rest;
  return rest && `${rest} `.toLowerCase();
}

const NOT_NEEDED = /(?:n['’]t|not|no longer|never) (?:need|want) (?:that|the|those|these|any) (?<thing>\p{L}+)/iu;
/** "Forget the call, Tom rings them": only what is said of a plan, as "skip" and "drop" may be things to do. */
const FORGOTTEN = new RegExp(
  `${BEGINS}(?:forget(?: about)?|scrap|never mind(?: about)?) (?:the|that|those|these|my|your|our) (?<thing>\\p{L}+)`,
  'iu',
);
/** "I don’t need to ask Steve", "so I’m not ringing the chip shop" */
const NOT_DONE =
  /(?<!\p{L})(?:i|we|you)(?: (?:don['’]t|do not|won['’]t|will not|no longer) (?:need|have) to | (?:won['’]t|will not) (?!forget)|(?:['’]m|['’]re| am| are) not (?=\p{L}+ing)| can['’]t (?=\p{L}+ (?:the|your|our) \p{L}))(?<verb>\p{L}+)(?: (?:(?:the|an?|my|your|our|that|those) )?(?<whom>\p{L}+))?/iu;

const wordOf = (word: string) => new RegExp(`(?<!\\p{L})${word}(?!\\p{L})`, 'iu');
/** "Call" in "call the vet", "cake" in "order a big cake", but not in "order the plates for the cake". */
const objectOf = (word: string) => new RegExp(`^(?:[\\p{L}\\p{N}'’]+ ){0,3}${word}(?!\\p{L})`, 'iu');

/** Whether a task is one that somebody takes back by this; without a thing, it is the last one of which it can be said. */
export type TakesBack = (task: string, isLast: boolean) => boolean;

export function takenBackIn(said: string): TakesBack | undefined {
  // Most sentences take nothing back, and all of a long meeting are asked.
  if (!/n['’]t|not|longer|never|forget|scrap/iu.test(said)) return undefined;
  const thing = NOT_NEEDED.exec(said)?.groups?.thing;
  const forgotten = FORGOTTEN.exec(said)?.groups?.thing;
  const { verb = '', whom = '' } = NOT_DONE.exec(said)?.groups ?? {};
  if (!thing && !forgotten && !verb) return undefined;
  const [unneeded, named] = [thing, whom].map((word) =>
    word && !/^(?:him|her|them|it|any|now|then)$/i.test(word) ? wordOf(word) : undefined,
  );
  const object = forgotten && objectOf(forgotten);
  const undone = verb.toLowerCase().replace(/(?<=\p{L}{3})ing$/u, '');
  return (task, isLast) =>
    unneeded?.test(task) ||
    (object ? object.test(task) : false) ||
    (undone !== '' && task.toLowerCase().startsWith(undone) && (named ? named.test(task) : isLast));
}
