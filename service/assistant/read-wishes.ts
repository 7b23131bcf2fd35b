import { clausesOf, withoutLead, withoutReason } from '../language/clauses.ts';
import { sentencesOf } from '../language/language.ts';

/** Finds what is to be put on the list in what the user writes. */

const LIST =
  '(?:(?:my|the|our|meine[rn]?|die) )?(?:to-?dos?(?: list)?|to do list|tasks?(?: list)?|reminders?|(?:shopping |grocery |einkaufs)?liste?|aufgaben(?:liste)?)';
const REMINDER = `(?:${[
  'remind me',
  'remember to',
  "don['’]t (?:let me )?forget(?= to\\b)",
  "don['’]t let me forget",
  '(?:set|create|add|make|give)(?: me)? a (?:reminder|nudge)',
  '(?:ping|nudge|tell) me(?= (?:to|in|at|on|tomorrow|today|tonight|next) )',
  "(?:i (?:need|want|would like)|i['’]d like) (?:a reminder|to be reminded)|be reminded",
  '(?:make|take) a note(?= to )',
  'let me know(?= (?:tomorrow|today|tonight|at|on|in) )',
  'erinnere? mich',
  'mich (?:bitte )?(?=.*\\berinnern\\b)',
].join('|')})`;
const REMIND = [
  // "Remind me what Anna said" is a question.
  new RegExp(
    `^${REMINDER}(?!,?\\s+(?:of |again |once more )?,? ?(?:(?:at|on|in|for|until|since) )?(?:wh(?:at|en|ere|o|y|ich)|how)\\b)(?<task>.*)$`,
    'isu',
  ),
];
const ADD = [
  new RegExp(
    `^(?:add|put|write|note|stick|pop|setze?|schreibe?|pack)\\s+(?:down |also )?(?<task>.+?)\\s+(?:to|on|onto|in|auf|zu) ${LIST}(?![\\p{L}\\p{N}])(?<more>.*)$`,
    'isu',
  ),
  /^(?:(?:i need|i want|add|create|make|new|neue|set up)\s+)(?:an? )?(?:new )?(?:to-?do|task|aufgabe)(?![\p{L}\p{N}])(?: for me)?(?<task>.*)$/isu,
  new RegExp(`^add(?: to ${LIST})?:? (?!.* (?:to|in|into|on) (?:the|my|our) )(?<task>.+)$`, 'isu'),
  /^(?:to-?do|task):(?<task>.+)$/isu,
  /^(?:put|jot) (?:down (?<task>.+)|(?<task2>.+?) down(?: for|:)(?<more>.+))$/isu,
];

/** "I have to call the bank tomorrow, put it on my list" */
const TOLD_FIRST = new RegExp(
  `^(?:(?:i|we) (?:still |also |really )?(?:need|have|want|ought|still have)(?: got)? to |i(?:['’]ve| have) got to |(?:i|we) (?:must|should) (?:really )?)?(?<task>[^,;.]+?(?:, (?!so |and |please |can |could )[^,;.]+?)?)[,;.]? (?:so |and |then |please |can you |could you )*(?:(?:put|add|write|note|stick) (?:it|that|this) (?:(?:down )?(?:to|on|onto) ${LIST}|down)|remind me(?: (?:of|about) (?:it|that|this))?|don['’]t let me forget(?: it| that)?)(?<more> (?:on|for|at|in|by|tomorrow|today|tonight)(?!\\p{L}).*)?[\\s.!]*$`,
  'isu',
);

/** One order, with the sentences that follow it: they belong to what is to be done. */
export interface Wish {
  /** With what says when. */
  readonly task: string;
  readonly more: string;
  /** Whether the user counts on being told in time. */
  readonly isReminder: boolean;
}

/** Nobody gives a longer one. With a pasted text, the patterns would take minutes, in which the service answers nobody. */
export const LONGEST_ORDER = 2000;

/** "…, and also bread": what follows the list's name and is another thing. All else there only says when. */
const ANOTHER =
  /^[\s,.]*(?:and|und|plus|as well as)\s+(?:also |auch |then )?(?:(?:add|put)\s+)?(?<task>.+?)(?:,? (?:too|as well|auch))?$/iu;
const THANKS = /[\s,]*(?:please|bitte|thanks|thank you|thx|danke|zelu|(?:will|would|can|could|won['’]t) you|ok(?:ay)?)(?=[\s,.!?]*$)/iu;

function withoutThanks(text: string): string {
  const rest = text.replace(THANKS, '');
  return rest === text ? text : withoutThanks(rest);
}

/** "Put it down for Friday" says when. */
const withOn = (text: string) =>
  text.replace(/ for (?=(?:today|tomorrow|tonight|next|this|the \w+(?:st|nd|rd|th)\b|\w+day\b)(?!.* for ))/i, ' on ');

/** "this", of "put this on my list: …" */
const ANNOUNCED = /^(?:this|that|these|the following)$/i;

function readClause(clause: string): Wish[] {
  const line = withoutThanks(withoutReason(withoutLead(clause)));
  const read = (patterns: readonly RegExp[]) => patterns.map((pattern) => pattern.exec(line)?.groups).find(Boolean);
  const told = TOLD_FIRST.exec(line)?.groups;
  if (told)
    return [
      {
        task: withOn(`${told.task}${told.more ?? ''}`).replace(/\b(?:i|we) (?:have|need) to /i, ''),
        more: '',
        isReminder: /remind/i.test(line),
      },
    ];
  const reminder = read(REMIND);
  const groups = reminder ?? read(ADD);
  if (!groups) return [];
  const { task = groups.task2 ?? '', more = '' } = groups;
  const isReminder = reminder !== undefined;
  const other = ANOTHER.exec(more)?.groups?.task;
  if (ANNOUNCED.test(task) && /^\s*[:,]/.test(more)) return [{ task: more.replace(/^[\s:,]+/, ''), more: '', isReminder }];
  const wish = { task: other ? task.trim() : `${more} ${task}`.trim(), more: '', isReminder };
  return other ? [wish, { ...wish, task: other }] : [{ ...wish, task: /^(?:put|jot) /i.test(line) ? withOn(wish.task) : wish.task }];
}

function readWish(sentence: string): Wish[] {
  if (sentence.length > LONGEST_ORDER) return [];
  // The patterns don't bear a long row of blanks.
  const line = sentence.replace(/\s+/g, ' ').replace(/\s*[?!]+\s*$/, '');
  for (const clause of clausesOf(line)) {
    const wishes = readClause(clause);
    if (wishes.length > 0) return wishes;
  }
  return [];
}

/** "I need new glasses. Put that on my list." */
const POINTING = /^\W*(?:this|that|it)\W*$/i;
const NEED = /^(?:i|we) (?:still |also |really )?(?:(?:need|have|want) to|must|should) /i;

/** "She has the contract", after "Remind me to call Anna" */
const BELONGS = /^(?:s?he|it|they|his|her|its|their|there)(?!\p{L})/iu;

/** The orders in a text, and the sentences before them. */
export function readWishes(text: string): { wishes: readonly Wish[]; before: readonly string[] } {
  const wishes: Wish[] = [];
  const before: string[] = [];
  for (const sentence of sentencesOf(text)) {
    const found = readWish(sentence).map((wish) =>
      POINTING.test(wish.task) && before.length > 0 ? { ...wish, task: before.pop()?.replace(NEED, '') ?? '' } : wish,
    );
    const last = wishes.at(-1);
    if (found.length > 0) wishes.push(...found);
    else if (!last) before.push(sentence);
    else if (BELONGS.test(sentence)) wishes[wishes.length - 1] = { ...last, more: `${last.more} ${sentence}`.trim() };
  }
  return { wishes, before };
}
