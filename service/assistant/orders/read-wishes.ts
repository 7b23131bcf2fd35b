import { clausesOf, withoutLead, withoutReason } from '../../language/clauses.ts';
import { CLOCK as CLOCK_TIME, readClock, SURE_CLOCK } from '../../language/clock-words.ts';
import { WEEKDAY } from '../../language/date-words.ts';
import { isAsking, isQuestion, sentencesOf } from '../../language/language.ts';
import { COUNT, isOnlyTime, type Repeat, readMoment, readRepeat, splitTime } from '../../language/moments.ts';
import { begins, ends, holds } from '../../language/phrases.ts';
import { withStart } from '../../language/spans.ts';
import { bare, capitalized, inOneLine, withoutQuotes } from '../../language/wording.ts';
import { isSmallTalk } from '../small-talk.ts';
import { ownSentences, withoutAsides, withoutBetween, withoutOther } from './beside-orders.ts';
import { withPartOfDay } from './part-of-day.ts';

/** Finds what is to be put on the list in what the user writes. */

const LIST =
  '(?:(?:my|the|our|die|meine) )?(?:to[- ]?dos?|tasks?|reminders?|(?:shopping |grocery |einkaufs|aufgaben)?liste?)(?: list)?(?![\\p{L}\\p{N}])';
/** What asks to be told in time. */
const REMINDER = `(?:${[
  '(?:remember to )?remind(?:ing)? me|erinnere? mich|mich (?=.*\\berinnern\\b)',
  "(?:remember|don['’]t forget)(?= to\\b)|(?:make sure|see to it) (?:that )?i(?: (?:don['’]t|do not) forget| remember)?(?= )",
  "(?:don['’]t let me|let me not) forget|i (?:must|can|should)(?:n?['’]t| not) forget(?= (?:to|about|the|my)\\b)",
  "(?:(?:set|create|add|make|give|put|schedule|i need|i want|i['’]d like)(?: me)? (?=an? ))?(?:an? )?(?:new )?(?:reminder|(?<=\\ba )(?:nudge|shout|buzz))(?! (?:is|was|of|that)\\b)(?=[ ,:]|$)(?: in)?",
  '(?:i .{2,14} to )?be (?:reminded|told(?= to\\b))|i need (?:reminding|telling|nudging)(?= to\\b)',
  '(?:ping|nudge|buzz|poke|tell|alert|notify|let) me(?: know)?(?= (?:then|to|in|at|on|tomorrow|today|tonight|next)\\b)',
  '(?:make|take) a note(?= to )',
].join('|')})`;
const REMIND = new RegExp(`^${REMINDER}(?<task>.*)$`, 'isu');
/** "Remind me what Anna said" is a question. */
const ASKED = /^,? (?:(?:of|again|once more|at|on|in|for|until|since),? )*(?:wh(?:at|en|ere|o|y|ich)|how)\b/i;
const VERB = '(?:add|put|write|note|stick|pop|setze?|schreibe?|pack)';
const ADD = [
  // "Put it on my list for Monday that I have to …", "Add milk to the list", "Write on my list: …"
  new RegExp(
    `^(?:${VERB}|make(?= (?:it|that|this) an? ))\\b(?! \\w+ back\\b)(?: also| down)?(?<task>(?:(?!, (?:\\S+ ){0,3}${VERB} (?:it|that|this) ).)*?)(?: down| in)? (?:to|on|onto|in|into|(?:as |(?<=^make \\S+ ))an?(?: re(?:peating|curring|gular))?|auf|zu) ${LIST}(?<more>.*)$`,
    'isu',
  ),
  // "Add a task for me: …", "To-do for Monday: …", "New one for the list: …"
  new RegExp(
    `^(?:(?:i need|i want|create|make|neue?|new|another|set up|${VERB}(?: down)?(?: as)?) (?:an? )?(?:new )?(?:to-?do|task|aufgabe|one for ${LIST})|(?:on )?(?:${LIST}|to be done|note(?= for (?:to\\w+|\\w+day)\\b))(?=[^:]{0,40}: ))(?: for me)?(?:(?<first>[^:]{0,40}): )?(?<task>.*)$`,
    'isu',
  ),
  // "To-do chimney brush", "note to self: look up the rates"
  /^(?:to-do|note to self):? (?!(?:lists?|items?|for|today|tomorrow|this|is|are)\b)(?<task>\p{L}.+)$/isu,
  /^add:? (?!(?:an? |this )?note\b)(?!.* (?:to|in|into|on) (?:the|my|our) )(?<task>.+)$/isu,
  /^(?:put|write|note|jot)(?: it)?(?: down)?(?<more> for [^,]+?)?,? that (?<first>(?:i|we) (?:have|need|want|must|should|would like) .+)$/isu,
  // "Put it down", "put down batteries", "jot the milk down for Friday"
  /^(?:put|jot) (?:down (?<first>.+)|(?<named>(?:it|that|this)(?= \w+$)|.+(?= down(?: for|:))) (?:down|in)(?<more>.*))$/isu,
  // "Oat milk on the list", but "The milk is on the list" tells where it is.
  // "Two bags of cement on the list, the grey kind"
  new RegExp(
    `^(?!.*\\b(?:is|are|was|wh\\p{L}+|how|\\p{L}+thing(?=.* on )|back|it|that|this|them|${VERB})\\b)(?<task>(?:[^\\s,]+ ){1,4}?(?:(?:of|for|with|and) (?:[^\\s,]+ ){1,3}?){0,2})on ${LIST}(?<more>,? for [^,]+|, \\S+ [^,]+)?$`,
    'iu',
  ),
];

/** Something to be done, read once. */
export interface Task {
  /** "Call Anna". Where the user only points at it, "it" or nothing. */
  readonly thing: string;
  /** The words that say when; where it comes again, for the first time. */
  readonly time?: string | undefined;
  readonly repeat?: Repeat | undefined;
}

/** One order. */
export interface Wish extends Task {
  /** Whether the user counts on being told in time. */
  readonly isReminder: boolean;
  /** "Call Maria at three", which may also say when something on the list is to be. */
  readonly isPlan?: boolean;
  /** What was told before: it names what the order only points at. */
  readonly told?: string | undefined;
  /** "When I'm back home": nobody knows when that is. */
  readonly event?: string | undefined;
}

/** An order whose task is still one text, with what says when. */
interface Draft extends Pick<Wish, 'isReminder' | 'told' | 'event'> {
  readonly task: string;
  /** Whether a day in it belongs to what is to be done. */
  readonly isTimeless?: boolean;
}

/** Nobody gives a longer one. With a pasted text, the patterns would take minutes, in which the service answers nobody. */
export const LONGEST_ORDER = 2000;

/** "… for Friday, and also bread": what follows the list's name and is another thing. All else there only says when. */
const ANOTHER =
  /^(?<when>.*?)(?:^|[\s,.]+)(?:and|und|plus|as well as)\s+(?:also |auch |then )?(?:(?:add|put)\s+)?(?<task>.+?)(?:,? (?:too|as well|auch))?$/iu;
/** "Put it down for Friday" says when, and so does "the tickets for Friday 9 am". */
const withOn = (text: string, isExact = false) =>
  text.replace(/(?<=^| )(?:for|due)(?: (?:on|in|by|at))? (?=(\S+(?: \S+){0,5})(.*))/gi, (lead, next: string, more: string) => {
    const { rest = next, hasClock } = readMoment(`on ${next}`, 0, 'UTC') ?? {};
    return (isExact ? hasClock && !rest && !more : !rest.startsWith(next.slice(0, 2)) && !rest.startsWith('on ')) ? 'on ' : lead;
  });

/** Nobody can know when that is. */
const LATER = /^\s*(?:later|soon|in time|some ?time|at some point|(?:after|before) (?:work|breakfast|dinner|school))(?= to |$)/i;
/** "When I get home to feed the cat", but not "when I have to feed it" */
const WHEN =
  /^(?<time>(?: (?!(?:to|of|about|that)\b)\S+){0,4}?),? (?<when>when .+?)(?<!\b(?:have|has|need|want|ought|going|supposed))(?<task>,? to \p{L}.+)$/isu;

const BESIDE = /^ (?<event>(?:before|after) (?:the|my|our) [^,]{2,40}?),? to (?<task>\p{L}.+)$/iu;

/** "Remind me when I'm home, at quarter past six" */
const isTimeOfLife = (task: string): boolean =>
  /^ when (?:i|we)(?!\p{L})/iu.test(task) && !WHEN.test(task) && readMoment(task, 0, 'UTC')?.hasClock === true;

/** "Ask Anna if she has time on Friday": that day is too late for asking. */
const ASKING_IF = /(?<=\b(?:ask|check|find out)\b.*) (?:if|whether) /i;

/** What one clause orders. Nothing stands for what was said before it. */
function readClause(clause: string): Draft[] {
  const line = withoutAsides(withoutReason(withoutLead(clause)));
  const reminder = REMIND.exec(line)?.groups;
  const groups = reminder ?? ADD.map((pattern) => pattern.exec(line)?.groups).find(Boolean);
  const isAsked = (task: string) => ASKED.test(task) && !WHEN.test(task) && !isTimeOfLife(task);
  if (!groups || (reminder && isAsked(reminder.task ?? ''))) return [];
  const { more = '', first = '', task: said = groups.named ?? '' } = groups;
  const all = reminder && isTimeOfLife(said) ? ` ${splitTime(said)?.time}` : said;
  const beside = reminder && BESIDE.exec(all)?.groups;
  // "After the lecture to charge my laptop"
  if (beside && !splitTime(beside.event ?? '')) return [{ isReminder: true, task: `${beside.task} ${beside.event}` }];
  const later = reminder && LATER.exec(all)?.[0];
  const { time: day = '', when = '', task = later ? all.replace(later, '') : all } = (reminder && WHEN.exec(all)?.groups) || {};
  // "When I get off at three" says nothing but when.
  const timed = [withOn(first), task, splitTime(when)?.time, day].filter(Boolean).join(' ').trim();
  const order = withOwnTime(timed) ? timed : withOn(timed, true);
  const event = (splitTime(order) ? '' : when) || later?.trim();
  const wish = { isReminder: reminder !== undefined, ...(event && { event }) };
  const { when: before = '', task: other } = ANOTHER.exec(more)?.groups ?? {};
  if (other && isOnlyTime(withOn(before)) && !isOnlyTime(withOn(other))) {
    return [`${withOn(before)} ${order}`.trim(), other].map((each) => ({ ...wish, task: each }));
  }
  // "Put it on my list for Monday that I have to …"
  const whole = POINTING.test(order) && !isOnlyTime(withOn(more)) ? withOn(more) : order + withOn(more);
  const isTimeless = !reminder && ASKING_IF.test(whole) && !splitTime(whole.split(ASKING_IF)[0] ?? '');
  return [{ ...wish, task: whole, ...(isTimeless && { isTimeless }) }];
}

/** "It", or nothing at all. */
export const POINTING =
  /^\W*(?:(?:of|about) )?(?:(?:all|both)(?: of)? )?(?:this|that|it|these|those|them|then|instead|again|the following|(?:\w+ )?things?|a (?:new |re(?:peating|curring|gular) )?(?:to-do|task|reminder)|all|both)?\W*$/i;
/** "At half past ten" */
export const AT_CLOCK = new RegExp(`(?:\\b(?:at|by|around) )?(?:${SURE_CLOCK}|(?<=at )${CLOCK_TIME})`, 'iu');
/** "An hour before", said of what names its time itself. */
export const AHEAD = new RegExp(
  `\\b(?:for )?(?:(?<ahead>(?:${COUNT}) (?:minutes?|mins?|hours?|days?|weeks?)|(?:on )?the ${WEEKDAY})|the (?:evening|night)) (?:before(?:hand)?|earlier|in advance|ahead of|prior to)(?![\\p{L}\\p{N}])(?: (?!to |than )(?<event>.+))?`,
  'iu',
);
/** What makes a plan of something to do. */
export const NEED =
  /(?:\b(?:i|we)(?:['’]\w+| am| are| have| would)? |(?<=^|[,.] |\b(?:to\w+|\w+day|still|also|\w+noon|\d\w*) )(?=need|have|got|must|ought|(?:still|really) ))(?:(?:still|also|really|got) )*(?:(?:need|have|want|ought|got|supposed|meant|(?<=d )like|promised(?: (?!not\b)[^\s,]+){0,3}?) to|(?:told|promised)(?: [^\s,]+){1,3}? (?:i|we)(?:['’]d| would)|must|should)(?! be \w{2,}(?:ed|en|t)\b) (?:(?:still|also|really) )*(?:do (?:it|that|this) |(?:remember|not forget) to )?/i;
/** "The rehearsal is tomorrow" is the rehearsal, but "how late it is" stays. */
const HAPPENS =
  /(?<=\S)(?<!\b(?:it|there|how.*))(?: (?:is|are|starts|begins|takes place|happens)(?: due)?| \w+ (?:been )?(?:moved|postponed|pushed)(?: to)?| (?:has|have|needs?) to be (?:in|there|done|ready|finished)|,? (?:the |its )?(?:deadline|due date)(?:['’]?s| is)?)(?=(?: till)?\W*$)/i;
/** "I am at the dentist's" is the dentist's, and "I ring the heating firm" what is to be done. */
const OWN_DEED =
  /^(?:is |(?:i|we)(?:(?:['’](?:m|re|ve)| am| are| have)(?: got| having)?(?: to be)?(?: at| in)?(?= )| (?!(?:was|were|had|did|got|went|would|will|want|need|must|should|can)\b)(?=\w+ \w)))/i;
const asThing = (told: string) => told.replace(HAPPENS, '').replace(NEED, '').replace(OWN_DEED, '');

/** "The three o'clock viewing" */
const NAMED_BY_TIME = new RegExp(`(?:\\b(?:the|my|our) |(?<=day|tomorrow|night)['’]s )(?=\\d+(?!\\d|st|nd|rd|th)|${SURE_CLOCK})`, 'iu');
/** "… to iron my dress" */
const DEED = /(?:^| )to \p{L}.*$/iu;

/** At midnight, the evening before began five hours ago. */
const HOURS_SINCE_EVENING = 5;

/** "Pack an hour before my flight tomorrow at 4", as "pack an hour before tomorrow at 4". The event may have been told before. */
function withEventTime(task: string, told = ''): string | undefined {
  const { 0: words = '', groups = {} } = AHEAD.exec(task) ?? {};
  if (!words) return undefined;
  const { event: said = '' } = groups;
  const deed = DEED.exec(said)?.[0] ?? '';
  // "The day before at eight" has a time of its own.
  const own = splitTime(said.replace(deed, ''));
  const clock = told && own && POINTING.test(own.rest) ? own.time : undefined;
  const event = told && (clock || !own) ? told : said;
  // "The 3 pm call" has its time in its name.
  const named = splitTime(event.replace(NAMED_BY_TIME, ' at ').trim());
  if (!named?.time) return undefined;
  // "Two hours before the concert on Saturday to iron my dress"; but "my flight to Rome tomorrow" is all one event
  const order = `${task.replace(words, ' ')}${splitTime(deed) ? '' : deed}`;
  const thing = POINTING.test(order) ? asThing(named.rest) : order;
  const isEvening = !groups.ahead;
  if (clock)
    return `${thing} ${groups.ahead ?? '1 day'} before ${named.time.replace(AT_CLOCK, '').trim()} ${clock}${isEvening ? ' in the evening' : ''}`;
  const hour = new Date((readMoment(named.time, 0, 'UTC')?.at ?? 0) * 1000).getUTCHours();
  return `${thing} ${groups.ahead ?? `${hour + HOURS_SINCE_EVENING} hours`} before ${named.time}`;
}

/** "Half an hour before my shift, to pack the vest", where nobody knows when the shift is. */
function withoutEvent(wish: Draft): Draft {
  const { 0: words = '', groups: { event = '' } = {} } = AHEAD.exec(wish.task) ?? {};
  if (!event || !wish.isReminder || splitTime(wish.task) || withEventTime(wish.task)) return wish;
  const own = `${wish.task.replace(words, '')}${DEED.exec(event)?.[0] ?? ''}`;
  return { ...wish, task: POINTING.test(own) ? event : own, event };
}

/** "That I need …", "there's …", "we're out of …": what leads to the thing. */
const LEADING =
  /^(?:[\s,.:;!-]|please\b|namely |(?:then|again|instead|early|late|after(?:wards| that| it))(?= to )|there(?:['’]s| is| are) |(?:(?:i|we) )?(?:still |also |really )*need (?!to\b)|(?:i|we)\S*(?: \w+){0,2} (?:out of|low on|short of) |(?:(?:i|we)(?:['’]ve| have)? )?(?:(?:have|need|want|would like|got) to|must|should)(?= )|(?<=\bthat )(?:i|we) (?!(?:have|had|am|are|was|were|will|would|can|could)\b)(?=\p{L}+ \p{L})|(?:(?:on no account|not|never) )?forget to |(?:don['’]t|not|never) miss |(?:(?:i )?(?:keep|always) )?forgetting (?:about |to )?|(?<=\bthat )says (?=\p{L})|(?:about|of|for) the\b|(?:to|that|about|of|for|daran|dass|an (?:den|die|das))(?!\p{L}))+/iu;
const TRAILING =
  /(?<!\b(?:the|a|my|our))(?:[\s,;:.!?]| (?:instead|some ?time|and|please|before|after|until|till|erinnern)|(?<=,) so| \(\s*\))+$/iu;

/** What is to be done, as a list names it. */
export function nameTask(task: string): string {
  // "Pay the window cleaner, Friday at 5, cash", without its time
  const thing = task
    .replace(LEADING, '')
    .replace(TRAILING, '')
    .replace(/,\s*(?=,)/g, '');
  return capitalized(withoutQuotes(thing).trim());
}

/** "Tomorrow after school": of a day that is named, this only says how late. */
const PART_OF_LIFE =
  /(?:^|,? )(?:before|after) (?:(?:my|the) )?(?:work|school|class|uni|shift|practice|training|breakfast|lunch|dinner|supper)(?:(?=\W*$|,? to )|(?<=^\S+ \S+),? )/i;

/** "On Sunday to print the papers for my Monday meeting", "tonight to set the alarm for 5:30": what is to be done has a time of its own. */
function withOwnTime(task: string): Task | undefined {
  for (const { index } of task.matchAll(/,? to (?=\p{L})/giu)) {
    const [time, deed] = [task.slice(0, index), task.slice(index)];
    if (!isOnlyTime(time)) continue;
    const [when, other] = [time, deed].map((text) => readMoment(text, 0, 'UTC'));
    const isForClock = FOR_CLOCK.test(deed) && !readMoment(deed.replace(FOR_CLOCK, ''), 0, 'UTC');
    const isOwn = other?.hasDay || isForClock || (other?.hasClock && AT_CLOCK.test(time));
    return when?.hasDay && isOwn && !readRepeat(task) ? { thing: nameTask(deed), time } : undefined;
  }
  return undefined;
}
const FOR_CLOCK = new RegExp(` (?:for|my|the|our)(?: ${WEEKDAY})? ${SURE_CLOCK}`, 'iu');

/** Takes apart what is to be done, when, and how often. */
export function readTask(task: string): Task {
  const own = withOwnTime(task);
  if (own) return own;
  const whole = withEventTime(task) ?? task;
  const { time, rest = whole } = splitTime(whole) ?? {};
  const repeat = time === undefined ? undefined : readRepeat(time);
  const first = repeat?.first ?? time;
  const deed = time && readMoment(time, 0, 'UTC')?.hasDay ? rest.replace(PART_OF_LIFE, '') : rest;
  const thing = nameTask(time ? deed.replace(HAPPENS, '') : deed);
  return { thing, time: first && withPartOfDay(first, thing), repeat };
}

const POINTER =
  /\b(?:(?:of|about) )?(?:this(?! (?:morning|afternoon|evening|week|month|\w+day)\b)|that|it|these|them|then|instead|again)\b/i;

/** "Put my shoes on" goes on with no "Monday". */
const PARTICLE = ends('on, by, for, until');
const withTime = (order: string, time: string) => `${order}${PARTICLE.test(order) ? ',' : ''} ${withOn(time, true)}`;

/** "The printer ink is nearly empty, put it on the list" */
const RUN_OUT = / (?:(?:is|are)(?: \w+)? (?:gone|empty|out|low|finished)|left)\W*$/i;

/** "Before my shift starts" */
const EVENT = /^(?:before|after|when|once|as soon as) (?:i|we|my|our|the)\b/i;

/** "The fence wants painting and Saturday looks dry": the weather only tells when. */
const DAY_SUITS = new RegExp(
  `,? (?:and|but) (?<day>${WEEKDAY}|today|tomorrow) (?:looks|seems|stays|is|will be) (?:\\p{L}+ ){0,2}\\p{L}+$`,
  'iu',
);

/** "I promised Hannes two bales of hay", "I still owe Mrs Brandl a jar of honey" */
const PROMISED =
  /^(?:(?:i|we)(?:['’]ve| have)? )?(?:still )?(?:promised|owe) (?<who>(?:(?:the|my|our|old|mrs?|ms|frau|herr|dr\.?) )*\p{L}+) (?:(?:his|her|their) )?(?<what>\S+ ?.*)$/iu;

/** "Every Sunday I telephone my sister" */
function withoutOwner(told: string): string {
  const { time = '', rest = told } = splitTime(bare(told)) ?? {};
  const { who, what } = PROMISED.exec(rest)?.groups ?? {};
  if (who && what) return `${time} ${what} for ${who}`.trim();
  const thing = rest.replace(OWN_DEED, '');
  return thing === rest ? told : `${time} ${thing}`.trim();
}

/** What was told, as something to be done: "On Friday, as they close early, I must bake". Of two clocks, the reminder's own holds. */
function thingTold(told: string, hasClock: boolean): string {
  const parts = withoutAsides(told).split(/(?<=,) /);
  const first = parts.findIndex((_, at) => !isOnlyTime(parts.slice(0, at + 1).join(' ')));
  const time = parts.slice(0, Math.max(0, first)).join(' ');
  const said = parts.slice(Math.max(0, first));
  // "My daughter comes on Saturday, so on Friday I must bake"
  const needed = clausesOf(said.join(' ')).findLast((clause) => NEED.test(clause));
  const [before = '', deed = ''] =
    needed && !isOnlyTime(needed.split(NEED)[1] ?? '') ? needed.split(NEED) : ['', needed?.replace(NEED, '')];
  // "The plumber, Thursday, half past one, I need to let him in"
  const beside = said.filter((part) => isOnlyTime(part) && !needed?.includes(part)).join(' ');
  const when = `${time} ${splitTime(before)?.time ?? (needed && !hasClock ? beside : '')}`.replaceAll(',', '');
  const thing = withoutReason(withoutLead((needed ? deed : said.join(' ')).trim()));
  return `${hasClock ? when.replace(AT_CLOCK, '') : when} ${needed ? withoutOther(thing) : withoutOwner(thing)}`.trim();
}

/** "His birthday is on 9 March, remind me on that day to ring him" */
const THAT_DAY = /\b(?:on )?(?:that|the same) (?:day|(?<part>morning|afternoon|evening|night))\b/i;
/** "Remind me then to ring him", "… then at ten" */
const THEN_TO = /^\s*then(?= .*\bto \p{L})/iu;

function withThatDay(text: string, told: string): string {
  if (!(THAT_DAY.test(text) || THEN_TO.test(text)) || !readMoment(told, 0, 'UTC')?.hasDay) return text;
  const time = splitTime(readRepeat(told)?.first ?? told)?.time ?? '';
  const day = time.replace(AT_CLOCK, '').trim();
  return text
    .replace(THEN_TO, ` ${readMoment(text, 0, 'UTC')?.hasClock ? day : time}`)
    .replace(THAT_DAY, (_, part?: string) => (part ? `${day} in the ${part}` : day));
}

/** "I have to write the abstract. The deadline is on the 12th, remind me on the 10th": what is to be done was said before. */
function withDuty(told: string, before: readonly string[], hasDay: boolean): string {
  const isBeside = !NEED.test(told) && (/^it\b/i.test(told) || (hasDay && splitTime(told) !== undefined));
  return (isBeside && before.findLast((sentence) => sentence !== told && NEED.test(sentence) && !isQuestion(sentence))) || told;
}

/** What tells of something with a time of its own, and isn't to be done then. */
const HAPPENING =
  /^(?:i|we)(?:['’]ve| have) (?:got )?(?!to\b)|^(?!(?:i|we)(?!\p{L}))(?:[\p{L}'’]+ ){1,5}(?:has to|have to|wants|is|are) /iu;

/** "We sing on 6 March, and a week before that I have to ring them" */
const BEFORE_THAT = new RegExp(
  `^(?<event>.+?),? (?:and |so |but )?(?<ahead>(?:${COUNT}) (?:hours?|days?|weeks?) before)(?:hand| that| it)?,? (?=(?:i|we)\\b)(?<deed>.+)$`,
  'iu',
);

/** What has to be ready by a day, or was on one, isn't when to be reminded. */
const NOT_THEN =
  /\b(?:due|deadline|by|until|till|needs?|must|ha[sd] to|was|were|had|did|went|got|came|said|last|since)\b|^\S+ \w+(?<!e)ed\b/i;
/** Who tells what they want to do on a day speaks of that day. */
const WISHED = holds('i/we … want to, i/we … like/love to');
/** Nobody buys the present when the party has begun, or asks guests for the day that has come. */
const AHEAD_OF_DAY = /\bto (?:(?<atOnce>buy|get|prepare|write|wrap)|order|book|ask|invite|learn|study|practise|register|renew)\b/i;
/** "Our regatta is this Sunday", before "remind me at 6 am to pump up the dinghy" */
function isThen(told: string, task: string): boolean {
  if (/^(?:if|when|in case|should)\b/i.test(told)) return true;
  if (NOT_THEN.test(told)) return false;
  const ahead = AHEAD_OF_DAY.exec(task);
  if (WISHED.test(told)) return !ahead || ahead.groups?.atOnce !== undefined;
  const { minutes = 0, isVague = false } = readClock(AT_CLOCK.exec(task)?.[0].replace('at ', '') ?? '') ?? {};
  const isMorning = IN_THE_MORNING.test(task) || (!isVague && minutes < NOON);
  // "On Monday I have to give a talk": a day before, it may be the evening that is meant.
  if (NEED.test(told)) return isMorning && !ahead;
  // "At six" may be in the evening, when all is over.
  const isEvening = isVague && minutes < EARLIEST_MORNING && !isMorning;
  return readRepeat(told) !== undefined || (!ahead && !isEvening);
}
const EARLIEST_MORNING = 7 * 60;
const NOON = 12 * 60;
const IN_THE_MORNING = holds('morning');

/** "I have to call the bank, remind me tomorrow": what is to be done was told before, or what it is to be done ahead of. */
function withTold(draft: Draft, last: string | undefined, before: readonly string[]): Draft {
  // "Tonight", with "remind me at four", would be in the night.
  const told = last?.replace(DAY_SUITS, ' on $<day>').replace(/\btonight\b/i, AT_CLOCK.test(draft.task) ? 'today' : '$&');
  if (!told) return draft;
  // "Every year on 3 May, the memorial. Remind me, my brother forgets it"
  const isWhy = draft.isReminder && draft.task.startsWith(', ') && !draft.task.startsWith(', to ') && !splitTime(draft.task);
  const wish = { ...draft, task: isWhy && splitTime(told) && !isOnlyTime(withoutLead(told)) ? '' : withThatDay(draft.task, told) };
  const { task } = wish;
  // "At five, remind me that the guests arrive at six"
  const time = withoutLead(told);
  if (isOnlyTime(time)) return { ...wish, task: withTime(wish.isReminder ? task : withOn(task), time) };
  const isEvent = EVENT.test(time) && !splitTime(time) && !splitTime(task);
  if (isEvent) return { ...wish, event: time };
  if ((isQuestion(told) && (isAsking(told) || !SEEKING.test(told))) || isSmallTalk(told)) return wish;
  const [event, own] = [told, task].map((text) => readMoment(text, 0, 'UTC'));
  // "I must not eat for two hours before the test. Remind me on Sunday at seven to eat"
  if (own?.hasDay && own.hasClock && !POINTING.test(own.rest)) return wish;
  const { event: dated = '', ahead: distance, deed = '' } = BEFORE_THAT.exec(told)?.groups ?? {};
  const date = splitTime(dated)?.time;
  if (date && POINTING.test(task)) return { ...wish, task: `${deed.replace(NEED, '')} ${distance} ${date}` };
  if (AHEAD.test(told)) return { ...wish, task: `${task} ${told}` };
  // "There's a webinar at two. I want to be in it, remind me an hour before"
  const ahead = withEventTime(task, splitTime(told) ? told : (before.findLast((sentence) => splitTime(sentence)) ?? told));
  if (ahead) return { ...wish, task: ahead };
  // "The guests come at four tomorrow, so remind me at three to cook"
  // "If it rains on Saturday, remind me at nine to …"
  if (event?.hasDay && own && !own.hasDay && (event.hasClock || AT_CLOCK.test(told) || isThen(told, task))) {
    const day = splitTime(told)?.time.replace(AT_CLOCK, '') ?? '';
    if (!POINTING.test(own.rest)) return { ...wish, task: withTime(task, day) };
  }
  if (!POINTING.test(splitTime(task)?.rest ?? task)) return wish;
  // "Find a vet who comes on the 25th"
  if (SEEKING.test(told) && / who /i.test(told) && !own) return { ...wish, task: told, isTimeless: true };
  // "By Friday the form has to be in, remind me on Tuesday"
  const duty = withDuty(told, before, own?.hasDay === true);
  const { time: deadline = '' } = (own?.hasDay && splitTime(duty)) || {};
  const said = deadline && duty.startsWith(deadline) ? duty.slice(deadline.length) : duty;
  const whole = thingTold(said.trim(), own?.hasClock === true).replace(wish.isReminder ? '' : RUN_OUT, '');
  // "I have a slot on Tuesday, remind me on Monday"
  const thing = own?.hasDay && HAPPENING.test(duty) && !readRepeat(whole) ? (splitTime(whole)?.rest ?? whole) : whole;
  const when = task.replace(POINTER, '').trim();
  // "On Sundays look for holes", and "remind me of that every week"
  return { ...wish, task: (readRepeat(thing) && readRepeat(when) ? `${thing}, ${when}` : `${when} ${thing}`).trim() };
}

/** "Look for a cello teacher, put that on my list": alone, it would be asked of whoever searches here. */
const SEEKING = begins('find, search, look for/up');

function readClauses(line: string, before: readonly string[]): Draft[] {
  for (const clause of clausesOf(line)) {
    const told = line.slice(0, line.length - clause.length).replace(/(?:[\s,;:–-]+(?:so|and|then|therefore)?)+$/i, '');
    const wishes = readClause(clause);
    const last = told || before.at(-1);
    if (wishes.length > 0) return wishes.map((wish) => ({ ...withTold(wish, last, before), told: last }));
  }
  return [];
}

/** "Tonight remind me to set the alarm for 5:30": of two times, the first is the reminder's. */
function withTimeInside(line: string): string {
  const { time = '', deed = '' } = /^(?<time>.+?),? remind me(?<deed> to \p{L}.+)$/iu.exec(withoutLead(line))?.groups ?? {};
  return time && isOnlyTime(time) && withOwnTime(time + deed) ? `remind me ${time}${deed}` : line;
}

function readWish(sentence: string, before: readonly string[]): Draft[] {
  if (sentence.length > LONGEST_ORDER) return [];
  // The patterns don't bear a long row of blanks.
  const line = withTimeInside(withStart(withoutBetween(withoutAsides(inOneLine(sentence).replace(/[ .?!]+$/, '')))));
  const wishes = readClauses(line, before);
  const when = splitTime(line);
  if (!when || wishes.some(({ task }) => splitTime(task))) return wishes;
  // "Tomorrow at 10 remind me to …", "Could you on Friday remind me …?": the patterns know times behind what is to be done.
  const inOrder = readClauses(withTime(withoutReason(when.rest), when.time), before);
  return inOrder.length > 0 ? inOrder : wishes;
}

/** "I mustn't forget the cake in the oven. Remind me in forty minutes" */
const isTimeOfLast = ([wish, ...others]: readonly Draft[]) =>
  wish !== undefined && others.length === 0 && POINTING.test(splitTime(wish.task)?.rest ?? wish.task) && splitTime(wish.task) !== undefined;

const LONGEST_BEGINNING = 100;

/** An order that is too long to be read: "Remind me to …", with a whole report behind it. */
export function isEndlessOrder(text: string): boolean {
  const [sentence = ''] = text.length > LONGEST_ORDER ? sentencesOf(text) : [];
  return sentence.length > LONGEST_ORDER && readClause(sentence.slice(0, LONGEST_BEGINNING)).length > 0;
}

/** "Ring the marina before they close", "… before his flight": it has to be in time, and nobody has said when that is. */
const THEN =
  /^(?<deed>\S+ .+?) (?<then>in good time|(?:before|when|once|as soon as) (?:i|we|he|she|it|they|the|my|our|his|her|their)(?!\p{L}).+)$/iu;

const toldIn = (sentences: readonly (string | undefined)[]): string => [...new Set(sentences)].filter(Boolean).join(' ');

/** The orders in a text, and the sentences before them. */
export function readWishes(text: string): { wishes: readonly Wish[]; before: readonly string[] } {
  const wishes: Draft[] = [];
  const before: string[] = [];
  for (const said of ownSentences(text)) {
    // "She comes home on Friday. I want to bring her soup that day. Remind me at noon"
    const sentence = withThatDay(said, before.at(-1) ?? '');
    const found = readWish(sentence, before);
    const last = wishes.at(-1);
    const time = last && isTimeOfLast(found) ? found[0]?.task : undefined;
    if (last && time) wishes[wishes.length - 1] = { ...last, isReminder: true, task: withTime(last.task, time) };
    // Who "he" is may have been said long before.
    else if (found.length > 0) wishes.push(...found.map((wish) => ({ ...wish, told: toldIn([...before, wish.told]) })));
    else if (!last) before.push(sentence);
    // "Could you note that I must buy stamps? On Saturday, please."
    else if (!splitTime(last.task) && isOnlyTime(withoutAsides(sentence)))
      wishes[wishes.length - 1] = { ...last, task: withTime(last.task, withoutAsides(sentence)) };
  }
  const read = ({ task, event, isTimeless, ...wish }: Draft): Wish => {
    const named: Task = isTimeless ? { thing: nameTask(task) } : readTask(task);
    const { deed = '', then = event } = (wish.isReminder && THEN.exec(named.thing)?.groups) || {};
    // "At nine, before we open"
    const thing = named.time && !/^\S+ (?:i|we)(?!\p{L})/iu.test(then ?? '') ? '' : deed;
    return { ...wish, ...named, ...(thing && { thing: bare(thing) }), ...(then && !named.time && { event: then }) };
  };
  return { wishes: wishes.map(withoutEvent).map(read), before };
}
