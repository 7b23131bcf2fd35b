import { clausesOf, withoutLead, withoutReason } from '../../language/clauses.ts';
import { anyOf, MONTHS } from '../../language/date-words.ts';
import { isQuestion, sentencesOf } from '../../language/language.ts';
import { type Repeat, readMoment, readRepeat, splitTime } from '../../language/moments.ts';
import { capitalized, withoutQuotes } from '../../language/wording.ts';
import { isSmallTalk } from '../small-talk.ts';

/** Finds what is to be put on the list in what the user writes. */

const LIST =
  '(?:(?:my|the|our|meine[rn]?|die) )?(?:to-?dos?(?: list)?|to do list|tasks?(?: list)?|reminders?|(?:shopping |grocery |einkaufs)?liste?|aufgaben(?:liste)?)';
const REMINDER = `(?:${[
  'remind me',
  'remember to',
  "don['’]t (?:let me )?forget(?= to\\b)",
  "don['’]t let me forget",
  "i (?:must not|mustn['’]t|can['’]t|should not|shouldn['’]t) forget(?= (?:to|about|the|my)\\b)",
  '(?:new )?reminder(?! (?:is|was|of|that)\\b)(?= )',
  '(?:set|create|add|make|give|stick|put)(?: me)? a (?:reminder|nudge)(?: in)?',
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
  // "Remind me when I get home to feed the cat", but not "when I have to feed it"
  new RegExp(`^${REMINDER}(?<when> when \\p{L}+ (?!(?:have|has|need|want|ought|going|supposed) to).+?)(?<task> to \\p{L}.+)$`, 'isu'),
];
const ADD = [
  new RegExp(
    `^(?:add|put|write|note|stick|pop|setze?|schreibe?|pack)\\s+(?!\\w+ back\\b)(?:down |also )?(?<task>.+?)\\s+(?:to|on|onto|in|auf|zu) ${LIST}(?![\\p{L}\\p{N}])(?<more>.*)$`,
    'isu',
  ),
  /^(?:(?:i need|i want|add|create|make|new|neue|set up)\s+)(?:an? )?(?:new )?(?:to-?do|task|aufgabe)(?![\p{L}\p{N}])(?: for me)?(?<task>.*)$/isu,
  new RegExp(`^add(?: to ${LIST})?:? (?!(?:an? |this )?note\\b)(?!.* (?:to|in|into|on) (?:the|my|our) )(?<task>.+)$`, 'isu'),
  // "To-do for Monday: …", "Note as a task for Monday: …"
  /^(?:(?:note|write|put|take|add)(?: down)? (?:as )?(?:an? )?)?(?:my |the )?(?:new )?(?:to-?do|task|reminder|(?:shopping |grocery )list)(?<more>[^:]{0,40}):(?<task>.+)$/isu,
  new RegExp(`^(?:put|write|note|stick)(?: down)? (?:to|on|onto) ${LIST}:?(?<task> .+)$`, 'isu'),
  /^(?:put|jot) (?:down (?<task>.+)|(?<named>.+?) down(?<more>(?: for|:) .+))$/isu,
];

/** Something to be done, read once. */
export interface Task {
  /** "Call Anna". Where the user only points at it, "it" or nothing. */
  readonly thing: string;
  /** The words that say when; where it comes again, for the first time. */
  readonly time?: string | undefined;
  readonly repeat?: Repeat | undefined;
}

/** One order, with the sentences that follow it: they belong to what is to be done. */
export interface Wish extends Task {
  readonly more: string;
  /** Whether the user counts on being told in time. */
  readonly isReminder: boolean;
  /** "Call Maria at three", which may also say when something on the list is to be. */
  readonly isPlan?: boolean;
}

/** An order whose task is still one text, with what says when. */
interface Draft extends Pick<Wish, 'more' | 'isReminder'> {
  readonly task: string;
}

/** Nobody gives a longer one. With a pasted text, the patterns would take minutes, in which the service answers nobody. */
export const LONGEST_ORDER = 2000;

/** "… for Friday, and also bread": what follows the list's name and is another thing. All else there only says when. */
const ANOTHER =
  /^(?<when>.*?)(?:^|[\s,.]+)(?:and|und|plus|as well as)\s+(?:also |auch |then )?(?:(?:add|put)\s+)?(?<task>.+?)(?:,? (?:too|as well|auch))?$/iu;
const THANKS = /[\s,]*(?:please|bitte|thanks|thank you|thx|danke|zelu|(?:will|would|can|could|won['’]t) you|ok(?:ay)?)(?=[\s,.!?]*$)/iu;

function withoutThanks(text: string): string {
  const rest = text.replace(THANKS, '');
  return rest === text ? text : withoutThanks(rest);
}

const MONTH_BEGINNING = anyOf(MONTHS.map((month) => month.slice(0, 3)));
const FOR_DAY = new RegExp(
  `(?:^| )(?:for|due) (?=(?:today|tomorrow|tonight|next|this|the \\w+(?:st|nd|rd|th)\\b|\\w+day\\b|${MONTH_BEGINNING}\\w* \\d)(?!.* for ))`,
  'i',
);
/** "Put it down for Friday" says when. */
const withOn = (text: string) => text.replace(/\bdue (?=(?:on|in|by|at) )/i, '').replace(FOR_DAY, ' on ');

/** Whether it says nothing else. */
const saysWhen = (text: string) => /^\W*$/.test(readMoment(withOn(text), 0, 'UTC')?.rest ?? text);

const CLOCK = "(?:at )?(?:\\d{1,2}(?:[:.]\\d\\d)?(?: ?[ap]\\.?m\\.?| o['’]clock)?|noon|midnight)";
/** "For Friday 9 am" says when, though "the tickets for Friday" are a thing. */
const FOR_MOMENT = new RegExp(`\\bfor (?=(?:today|tomorrow|(?:next |this )?\\w+day),? ${CLOCK}$)`, 'i');

/** What one clause orders. Nothing stands for what was said before it. */
function readClause(clause: string): Draft[] {
  const line = withoutThanks(withoutReason(withoutLead(clause)));
  const read = (patterns: readonly RegExp[]) => patterns.map((pattern) => pattern.exec(line)?.groups).find(Boolean);
  const reminder = read(REMIND);
  const groups = reminder ?? read(ADD);
  if (!groups) return [];
  const { more = '' } = groups;
  const task = `${groups.task ?? groups.named ?? ''}${groups.when ?? ''}`.replace(FOR_MOMENT, 'on ');
  const wish = { more: '', isReminder: reminder !== undefined };
  const { when = '', task: other } = ANOTHER.exec(more)?.groups ?? {};
  if (other && saysWhen(when) && !saysWhen(other))
    return [`${withOn(when)} ${task}`.trim(), other].map((each) => ({ ...wish, task: each }));
  // "Put this on my list: …"
  if (POINTING.test(task) && /^\s*[:,]/.test(more)) return [{ ...wish, task: more.replace(/^[\s:,]+/, '') }];
  if (POINTING.test(task)) return [{ ...wish, task: task + withOn(more) }];
  return [{ ...wish, task: `${withOn(more)} ${/^(?:put|jot) /i.test(line) ? withOn(task) : task}`.trim() }];
}

/** "It", or nothing at all. */
export const POINTING = /^\W*(?:(?:of|about) )?(?:this|that|it|these|those|them|das|dies|the following|(?:\w+ )?things?)?\W*$/i;
/** "An hour before", said of what names its time itself. */
const AHEAD =
  /\b(?:(?<ahead>(?:an?|one|two|three|half an|\d+) (?:minutes?|mins?|hours?|days?|weeks?))|the (?:(?<evening>evening|night)|day)) (?:before(?:hand)?|earlier|in advance|ahead of|prior to)(?![\p{L}\p{N}])(?: (?!to )(?<event>.+))?/iu;
/** What makes a plan of something to do. */
const NEED =
  /\b(?:(?:i|we) (?:still |also |really )*(?:(?:need|have|want|ought)(?: got)? to|must|should)|i(?:['’]ve| have) got to|(?<!\b(?:you|they|not|to|n['’]t) )(?:need|have|got) to) (?:still |also |really )*/i;
/** "The rehearsal is tomorrow" is the rehearsal. */
const HAPPENS = /(?<=\S)(?: (?:which|that))? (?:is|are|starts?|begins?|takes place|happens)(?=\W*$)/i;

/** At midnight, the evening before began five hours ago. */
const HOURS_SINCE_EVENING = 5;

/** "Pack an hour before my flight tomorrow at 4", as "pack an hour before tomorrow at 4". The event may have been told before. */
function withEventTime(task: string, told = ''): string | undefined {
  const { 0: words = '', groups = {} } = AHEAD.exec(task) ?? {};
  if (!words) return undefined;
  const { evening, event = told } = groups;
  // "The 3 pm call" has its time in its name.
  const named = splitTime(event.replace(/\bthe (?=\d)/i, 'at '));
  if (!named?.time) return undefined;
  // "Two hours before the concert on Saturday to iron my dress"; but "my flight to Rome tomorrow" is all one event
  const deed = / to \p{L}.*$/iu.exec(groups.event ?? '')?.[0] ?? '';
  const own = `${task.replace(words, ' ')}${splitTime(deed) ? '' : deed}`;
  const thing = POINTING.test(own) ? named.rest.replace(HAPPENS, '') : own;
  const hour = new Date((readMoment(named.time, 0, 'UTC')?.at ?? 0) * 1000).getUTCHours();
  const { ahead = evening ? `${hour + HOURS_SINCE_EVENING} hours` : 'a day' } = groups;
  return `${thing} ${ahead.replace(/half an hour/i, '30 minutes').replace(/mins?$/i, 'minutes')} before ${named.time}`;
}

const LEADING =
  /^(?:[\s,.:;!-]|(?:that )?i (?:have to|need to|must|should)(?!\p{L})|(?:(?:about|of|for) the|to|that|about|of|for|daran|dass|an (?:den|die|das|dem)|zu)(?![\p{L}\p{N}]))+/iu;
const TRAILING = /(?:[\s,;]|, due$|(?<!\p{L})(?:please|bitte|daran|erinnern)(?=[\s,.!?]*$)|[.!?]+$)+$/iu;

/** What is to be done, as a list names it. */
export function nameTask(task: string): string {
  return capitalized(withoutQuotes(task.replace(LEADING, '').replace(TRAILING, '')).trim());
}

/** Takes apart what is to be done, when, and how often. */
export function readTask(task: string): Task {
  const whole = withEventTime(task) ?? task;
  const { time, rest = whole } = splitTime(whole) ?? {};
  const repeat = time === undefined ? undefined : readRepeat(time);
  return { thing: nameTask(rest), time: repeat?.first ?? time, repeat };
}

/** "I have to call the bank, remind me tomorrow": what is to be done was told before, or what it is to be done ahead of. */
function withTold(wish: Draft, told: string | undefined): Draft {
  const { task } = wish;
  if (!told || isQuestion(told) || isSmallTalk(told)) return wish;
  if (AHEAD.test(told)) return { ...wish, task: `${task} ${told}` };
  const ahead = withEventTime(task, told);
  if (ahead) return { ...wish, task: ahead };
  if (!POINTING.test(splitTime(task)?.rest ?? task)) return wish;
  return {
    ...wish,
    task: `${task.replace(/\b(?:(?:of|about) )?(?:this|that|it|these|them)\b/i, '')} ${withoutLead(told).replace(NEED, '')}`.trim(),
  };
}

function readClauses(line: string, before: string | undefined): Draft[] {
  for (const clause of clausesOf(line)) {
    const told = line.slice(0, line.length - clause.length).replace(/(?:[\s,;:–-]+(?:so|and|then|therefore)?)+$/i, '');
    const wishes = readClause(clause);
    if (wishes.length > 0) return wishes.map((wish) => withTold(wish, told || before));
  }
  return [];
}

/** "Remind me on Friday to buy wine, the guests come at seven": of two times, the latter is theirs. */
const BESIDE = /, (?:the|my|our) [^,]+$/i;

function readWish(sentence: string, before: string | undefined): Draft[] {
  if (sentence.length > LONGEST_ORDER) return [];
  // The patterns don't bear a long row of blanks.
  const whole = sentence.replace(/\s+/g, ' ').replace(/\s*[?!]+\s*$/, '');
  const short = whole.replace(BESIDE, '');
  const line = splitTime(whole.slice(short.length)) && splitTime(short) ? short : whole;
  const wishes = readClauses(line, before);
  const own = splitTime(line);
  if (!own || wishes.some(({ task }) => (splitTime(task)?.time.length ?? 0) >= own.time.length)) return wishes;
  // "Tomorrow at 10 remind me to …", "Could you on Friday remind me …?": the patterns know times behind what is to be done.
  const order = withoutReason(own.rest).replace(/[\s,.]+$/, '');
  // "Put the washing on" doesn't say on which day.
  const inOrder = readClauses(`${order}${/ (?:on|by|in)$/i.test(order) ? ',' : ''} ${own.time}`, before);
  return inOrder.length > 0 ? inOrder : wishes;
}

/** "She has the contract", after "Remind me to call Anna" */
const BELONGS = /^(?:s?he|it|they|his|her|its|their|there)(?!\p{L})/iu;

/** The orders in a text, and the sentences before them. */
export function readWishes(text: string): { wishes: readonly Wish[]; before: readonly string[] } {
  const wishes: Draft[] = [];
  const before: string[] = [];
  for (const sentence of sentencesOf(text)) {
    const found = readWish(sentence, before.at(-1));
    const last = wishes.at(-1);
    if (found.length > 0) wishes.push(...found);
    else if (!last) before.push(sentence);
    else if (BELONGS.test(sentence)) wishes[wishes.length - 1] = { ...last, more: `${last.more} ${sentence}`.trim() };
  }
  return { wishes: wishes.map(({ task, ...wish }) => ({ ...wish, ...readTask(task) })), before };
}
