import { othersOf } from '../calendar/people.ts';
import type { ServiceContext } from '../context.ts';
import { withoutLead } from '../language/clauses.ts';
import { ANY_WEEKDAY } from '../language/date-words.ts';
import { holds, saidWords } from '../language/phrases.ts';
import { toWall } from '../language/wall-clock.ts';
import { COUNTS } from '../language/when.ts';
import { meetingIn, meetingsAround, personIn, spelled, whomIn } from './named-people.ts';
import { daysIn, noContact } from './out-of-touch.ts';
import { isSchedule, type JobName, meetingTimeOf, type RoutinePlan, type When } from './plan.ts';
import { readTimes } from './read-times.ts';
import { readWork } from './read-work.ts';
import type { Schedule } from './schedule.ts';
import { CONDITION, readStanding, type Standing } from './standing-orders.ts';

/** Makes a routine of what somebody wants to be told from then on, with the times at which it helps where they say none. */

type Sources = Pick<ServiceContext, 'calendar' | 'identity' | 'people' | 'routines'>;

/** Of all that people type, one message in 200 is taken for such an order by mistake. */
const LIKELY = 0.55;
/** Who says less wants an answer now: "Let me know". */
const FEWEST_WORDS = 5;
const SURE = 0.5;
/** Then it is better to say that it can’t be done than to take it for something else. */
const SURELY_ONE = 0.8;
const SURELY_BEYOND = 0.65;

const WORKDAYS = [1, 2, 3, 4, 5];
const at = (hour: number, weekdays: readonly number[] = WORKDAYS): Schedule => ({ weekdays: [...weekdays], times: [hour * 60] });
const EVENING = 17;

const JOBS: Readonly<Record<Exclude<Standing, 'watch' | 'touch' | 'beyond'>, readonly JobName[]>> = {
  'own-promises': ['own-promises'],
  'promises-of-others': ['promises-of-others'],
  open: ['open'],
  dates: ['dates'],
  status: ['status'],
  tasks: ['promises'],
  agenda: ['agenda'],
  'agenda todos': ['agenda', 'todos'],
  todos: ['todos'],
  decisions: ['decisions'],
  questions: ['questions'],
  meetings: ['meetings'],
};
const USUAL: Readonly<Partial<Record<Standing, Schedule>>> = { status: at(15, [5]), watch: at(EVENING) };

/** Before somebody is met, all of that is what is open with them. */
const OWED: readonly Standing[] = ['own-promises', 'promises-of-others', 'questions', 'tasks'];

const END_OF_DAY = holds(
  `end of the/each/every/my day/shift, before i go/leave/close/finish, before closing, when i close/finish, in the evening, evenings, tonight, the evening before, the night before`,
);

const PRONOUN = /^(?:him|her|them|it|one)$/i;
/** "Before I see my sister about the house" */
const BEFORE =
  /\b(?:before|ahead of|prior to|about to)\b[^,:.?!]*?(?=[,:.?!]|$| (?:remind|tell|give|show|what|which|the (?:points|list)) )/i;
/** "When I go to see Ruth, …" */
const FIRST_PART = /^[^,:.?!]*/;

const DAY_NAME = new RegExp(`\\b${ANY_WEEKDAY}s?\\b`, 'i');
const TOMORROW = holds('tomorrow');
const MINUTES = /\b(?<count>\d{1,2}|\p{L}+) ?min(?:ute)?s?\b/iu;
const USUAL_MINUTES = 10;

/** "After the meetings with Torbud" */
const WITH =
  /\b(?:meetings?|calls?|talks?|sessions?|appointments?|conversations?) with (?:(?:the|our|my) )?(?!(?:me|us|them|him|her|anyone|anybody|people|others|somebody|someone)\b)(?<whom>\p{L}{2,})/iu;
/** Nobody here knows when a meeting is about to end. */
const BEFORE_END =
  /\bbefore (?:we|i|they|it|the \p{L}+) (?:finish|end|close|stop|leave|wrap|hang|is over)|\bbefore the end of (?:the|each|every|a) (?:meeting|call|talk)/iu;
/** "Collect the questions for the board and give me the list on Wednesday" */
const COLLECTS =
  /\b(?:collect|gather|compile|put together|make a list of)\b.*\b(?:give|show|send|tell|read|hand) (?:it to |them to )?me\b/isu;

function besideMeeting(text: string, side: 'before' | 'after', account: number, sources: Sources): When {
  const { when } = readTimes(text);
  const read = when && meetingTimeOf(when);
  const said = read?.side === side && !PRONOUN.test(read.about ?? '') ? read.about : undefined;
  const about =
    meetingIn(text, account, sources) ??
    said ??
    WITH.exec(text)?.groups?.whom ??
    (side === 'before' ? (whomIn(BEFORE.exec(text)?.[0] ?? '') ?? whomIn(FIRST_PART.exec(text)?.[0] ?? '')) : undefined);
  const { count = '' } = MINUTES.exec(text)?.groups ?? {};
  const lead = side === 'before' ? { lead: Number(count) || COUNTS[count.toLowerCase()] || USUAL_MINUTES } : {};
  return { side, ...(about && { about }), ...lead };
}

/** So long before, there is time to read it. */
const READING_MINUTES = 30;

/** Who is asked for it then wants to have it before. */
function beforeMeeting(schedule: Schedule, account: number, { calendar, identity, routines }: Sources): Schedule {
  const zone = routines.timeZoneOf(account);
  const isThen = (startsAt: number) => {
    const wall = toWall(startsAt, zone);
    return schedule.weekdays?.includes(wall.getUTCDay()) && schedule.times.includes(wall.getUTCHours() * 60 + wall.getUTCMinutes());
  };
  const isMet = meetingsAround(account, { calendar }).some(
    (meeting) => isThen(meeting.startsAt) && othersOf(account, meeting, { identity }).length > 0,
  );
  return isMet ? { ...schedule, times: schedule.times.map((time) => Math.max(0, time - READING_MINUTES)) } : schedule;
}

function scheduleIn(text: string, kind: Standing, account: number, sources: Sources): Schedule {
  const { when, choices = [], hasPart } = readTimes(text);
  const [said] = [when, ...choices].flatMap((each) => (each && isSchedule(each) ? each : []));
  const usual = USUAL[kind] ?? at(END_OF_DAY.test(text) ? EVENING : 8);
  // "Once a week" leaves the day open.
  if (said && kind === 'status' && !DAY_NAME.test(text) && said.weekdays?.length === 1) return usual;
  if (said) return hasPart || choices.length > 0 ? beforeMeeting(said, account, sources) : { ...said, times: usual.times };
  // "At 5, tell me what I still owe people"
  const [hour] = text.split(/[.!?]\s/).flatMap((sentence) => {
    const daily = readTimes(`Every day, ${sentence.replace(/\b(?:today|tomorrow)\b/gi, '')}`);
    const times = [daily.when, ...(daily.choices ?? []).toReversed()].flatMap((each) => (each && isSchedule(each) ? each : []));
    return daily.hasPart || daily.choices ? times.slice(0, 1) : [];
  });
  return hour ? { ...usual, times: hour.times } : usual;
}

/** When somebody wants to hear of what nobody here can find out. */
export const timeOfBeyond = (text: string, account: number, sources: Sources): When => scheduleIn(text, 'beyond', account, sources);

/** "What happens with Ella's school place", "whenever the name Northgate comes up" */
const BEFORE_SUBJECT = /^.*\b(?:about|with|on|concerns|mentions|name) (?:(?:the|my|our) )?/i;
const AFTER_SUBJECT = / (?:develops?|goes|comes? up|changes|for (?:me|\d+ \p{L}+))$/iu;

/** "Keep an eye on Mrs Whitworth for me. She's 78 …" */
function subjectIn(text: string): string | undefined {
  for (const clause of text.split(/[.;!?]\s|,\s/)) {
    const { jobs, words } = readWork(withoutLead(clause).replace(/ for me$/i, '')) ?? {};
    if (jobs?.includes('news') && words)
      return /^(?:the|my|our)? ?\S+(?: \S+)?$/i.test(words) ? words : words.replace(BEFORE_SUBJECT, '').replace(AFTER_SUBJECT, '');
  }
  return undefined;
}

const IN_MEETINGS: readonly Standing[] = ['questions', 'open', 'decisions', 'tasks', 'own-promises', 'promises-of-others'];
/** Kinds that name by themselves what they wait for. */
const WAITING: readonly Standing[] = ['promises-of-others', 'dates', 'watch', 'touch', 'beyond'];
const BESIDE = holds('before, after, following, ahead of, prior to, at the end of, weekly, daily, monthly');

/** "Give me a summary of the day" is wanted now. */
function saysWhen(text: string, kind: Standing): boolean {
  if (WAITING.includes(kind) || CONDITION.test(text) || BESIDE.test(text) || END_OF_DAY.test(text)) return true;
  const { when, choices, unclear } = readTimes(text);
  return (when ?? choices ?? unclear) !== undefined || readTimes(`Every day, ${text}`).hasPart === true || DAY_NAME.test(text);
}

/** "Put together what Anna said on Monday and tell me" is wanted now, but "… and tell me on Friday" isn't. */
function isCollectedForDay(text: string): boolean {
  const { 0: order = '', index = 0 } = COLLECTS.exec(text) ?? {};
  const after = text.slice(index + order.length);
  return order !== '' && (DAY_NAME.test(after) || END_OF_DAY.test(after) || TOMORROW.test(after));
}

/** Nothing where a message wants nothing of that kind; “beyond” where nobody here can do what it wants. */
export function standingPlan(text: string, account: number, sources: Sources): RoutinePlan | 'beyond' | undefined {
  if (saidWords(text).length < FEWEST_WORDS) return undefined;
  const { kind: read, share, sure } = readStanding(text);
  const isOfMeetings = IN_MEETINGS.includes(read);
  if (isCollectedForDay(text)) return 'beyond';
  if (share < LIKELY) return undefined;
  if (isOfMeetings && BEFORE_END.test(text) && !END_OF_DAY.test(text)) return 'beyond';
  const { when } = readTimes(text);
  if (COLLECTS.test(text)) return when || CONDITION.test(text) ? 'beyond' : undefined;
  const isBefore = when !== undefined && meetingTimeOf(when)?.side === 'before';
  const kind = isBefore && OWED.includes(read) ? 'open' : read;
  if (!saysWhen(text, kind)) return undefined;
  if (kind === 'beyond' || sure < SURE) return share >= (kind === 'beyond' ? SURELY_BEYOND : SURELY_ONE) ? 'beyond' : undefined;
  if (kind === 'watch') {
    const subject = subjectIn(text);
    if (!subject) return undefined;
    return { when: scheduleIn(text, kind, account, sources), jobs: ['news'], words: spelled(subject, account, sources) };
  }
  if (kind === 'touch') {
    const name = personIn(text, account, sources);
    return name ? { when: at(9), jobs: ['touch'], words: noContact(name, daysIn(text)) } : 'beyond';
  }
  const jobs = JOBS[kind];
  if (kind === 'open') return { when: besideMeeting(text, 'before', account, sources), jobs };
  const isSummed = kind === 'decisions' || kind === 'questions' || kind === 'meetings';
  // "The decisions of the week, on Fridays"
  const isScheduled = isSummed && isSchedule(when ?? 'after-meetings');
  if (kind === 'tasks' || (isSummed && !isScheduled)) return { when: besideMeeting(text, 'after', account, sources), jobs };
  if (kind === 'dates') return { when: 'after-meetings', jobs };
  return { when: scheduleIn(text, kind, account, sources), jobs };
}
