import { othersOf } from '../calendar/people.ts';
import type { ServiceContext } from '../context.ts';
import { withoutLead } from '../language/clauses.ts';
import { wordsIn, wordsOf } from '../language/language.ts';
import { holds, saidWords } from '../language/phrases.ts';
import { DAY_SECONDS, toWall } from '../language/wall-clock.ts';
import { COUNTS } from '../language/when.ts';
import { capitalized } from '../language/wording.ts';
import { now } from '../store.ts';
import { daysIn, noContact } from './out-of-touch.ts';
import { isSchedule, type JobName, meetingTimeOf, type RoutinePlan, type When } from './plan.ts';
import { readTimes } from './read-times.ts';
import { readWork } from './read-work.ts';
import type { Schedule } from './schedule.ts';
import { readStanding, type Standing } from './standing-orders.ts';

/** Makes a routine of what somebody wants to be told from then on, with the times at which it helps where they say none. */

type Sources = Pick<ServiceContext, 'calendar' | 'identity' | 'people' | 'routines'>;

/** Of all that people type, one message in 200 is taken for such an order by mistake. */
const LIKELY = 0.55;
/** Who says less wants an answer now: "Let me know". */
const FEWEST_WORDS = 5;
const SURE = 0.5;
/** Then it is better to say that it can’t be done than to take it for something else. */
const SURELY_ONE = 0.8;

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

/** So far ahead stands in a calendar whom somebody meets. */
const AHEAD_SECONDS = 30 * DAY_SECONDS;
const END_OF_DAY = holds(
  `end of the/each/every/my day/shift, before i go/leave/close/finish, before closing, when i close/finish, in the evening, evenings, tonight, the evening before, the night before`,
);

/** Who or what of the calendar a text names: "Mette", or "Monday planning". */
function meetingIn(text: string, account: number, sources: Sources): string | undefined {
  const coming = sources.calendar.between(account, now() - AHEAD_SECONDS, now() + AHEAD_SECONDS);
  const names = coming.flatMap((meeting) => othersOf(account, meeting, sources).flatMap(({ name }) => name.split(' ')));
  const holdsAll = (words: readonly string[]) => words.length > 0 && wordsIn(text, words, false).length === words.length;
  const named = names.find((name) => name.length > 2 && holdsAll([name]));
  return named ?? coming.map(({ title }) => title).find((title) => holdsAll(wordsOf(title)));
}

const MINUTES = /\b(?<count>\d{1,2}|\p{L}+) ?min(?:ute)?s?\b/iu;
const USUAL_MINUTES = 10;

function besideMeeting(text: string, side: 'before' | 'after', account: number, sources: Sources): When {
  const { when } = readTimes(text);
  const read = when && meetingTimeOf(when);
  const about = meetingIn(text, account, sources) ?? (read?.side === side ? read.about : undefined);
  const { count = '' } = MINUTES.exec(text)?.groups ?? {};
  const lead = side === 'before' ? { lead: Number(count) || COUNTS[count.toLowerCase()] || USUAL_MINUTES } : {};
  return { side, ...(about && { about }), ...lead };
}

/** Who is asked for it then wants to have it before. */
function beforeMeeting(schedule: Schedule, account: number, { calendar, identity, routines }: Sources): Schedule {
  const zone = routines.timeZoneOf(account);
  const isThen = (startsAt: number) => {
    const wall = toWall(startsAt, zone);
    return schedule.weekdays?.includes(wall.getUTCDay()) && schedule.times.includes(wall.getUTCHours() * 60 + wall.getUTCMinutes());
  };
  const meetings = calendar.between(account, now(), now() + AHEAD_SECONDS);
  const isMet = meetings.some((meeting) => isThen(meeting.startsAt) && othersOf(account, meeting, { identity }).length > 0);
  return isMet ? { ...schedule, times: schedule.times.map((time) => Math.max(0, time - 30)) } : schedule;
}

function scheduleIn(text: string, kind: Standing, account: number, sources: Sources): Schedule {
  const { when, choices = [], hasPart } = readTimes(text);
  const [said] = [when, ...choices].flatMap((each) => (each && isSchedule(each) ? each : []));
  const usual = USUAL[kind] ?? at(END_OF_DAY.test(text) ? EVENING : 8);
  if (said) return hasPart || choices.length > 0 ? beforeMeeting(said, account, sources) : { ...said, times: usual.times };
  // "At 5, tell me what I still owe people"
  const [hour] = text.split(/[.!?]\s/).flatMap((sentence) => {
    const daily = readTimes(`Every day, ${sentence.replace(/\b(?:today|tomorrow)\b/gi, '')}`);
    const times = [daily.when, ...(daily.choices ?? []).toReversed()].flatMap((each) => (each && isSchedule(each) ? each : []));
    return daily.hasPart || daily.choices ? times.slice(0, 1) : [];
  });
  return hour ? { ...usual, times: hour.times } : usual;
}

/** "If I haven't talked to my mentor" */
const WHOM =
  /\b(?:to|with|called|rung|rang|phoned|seen|met|contacted|visited|heard from|on) (?!(?:touch|contact|be|get|write|call|visit|them|him|her|it|me)\b)(?<whom>(?:(?:my|our|the|mr|mrs|ms|aunt|uncle)\.? )?\p{L}{3,})/iu;

function personIn(text: string, account: number, sources: Sources): string | undefined {
  const coming = sources.calendar.between(account, now() - AHEAD_SECONDS, now() + AHEAD_SECONDS);
  const invited = coming.flatMap((meeting) => othersOf(account, meeting, sources).flatMap(({ name }) => name.split(' ')));
  const isNamed = (name: string) => name.length > 2 && wordsIn(text, [name], false).length > 0;
  const known = wordsOf(text)
    .flatMap((word) => sources.people.called(account, [word]) ?? [])
    .find(({ is_self }) => !is_self);
  return invited.find(isNamed) ?? known?.name ?? WHOM.exec(text)?.groups?.whom?.replace(/^(?:my|our|the) /i, '');
}

/** When somebody wants to hear of what nobody here can find out. */
export const timeOfBeyond = (text: string, account: number, sources: Sources): When => scheduleIn(text, 'beyond', account, sources);

/** "Keep an eye on Mrs Whitworth for me. She's 78 …" */
function subjectIn(text: string): string | undefined {
  for (const clause of text.split(/[.;!?]\s|,\s/)) {
    const { jobs, words } = readWork(withoutLead(clause).replace(/ for me$/i, '')) ?? {};
    if (jobs?.includes('news') && words) return words;
  }
  return undefined;
}

/** As the calendar spells it: "mrs whitworth" is Mrs Whitworth. */
function spelled(words: string | undefined, account: number, sources: Sources): string | undefined {
  const coming = sources.calendar.between(account, now() - AHEAD_SECONDS, now() + AHEAD_SECONDS);
  const names = coming.flatMap((meeting) => othersOf(account, meeting, sources).flatMap(({ name }) => name.split(' ')));
  const known = new Map(names.map((name) => [name.toLowerCase(), name]));
  return words?.replace(/\p{L}+/gu, (word) => (/^(?:mrs?|ms|dr)$/.test(word) ? capitalized(word) : (known.get(word) ?? word)));
}

/** Nothing where a message wants nothing of that kind; “beyond” where nobody here can do what it wants. */
export function standingPlan(text: string, account: number, sources: Sources): RoutinePlan | 'beyond' | undefined {
  if (saidWords(text).length < FEWEST_WORDS) return undefined;
  const { kind: read, share, sure } = readStanding(text);
  const { when } = readTimes(text);
  const isBefore = when !== undefined && meetingTimeOf(when)?.side === 'before';
  const kind = isBefore && OWED.includes(read) ? 'open' : read;
  if (share < LIKELY) return undefined;
  if (kind === 'beyond' || sure < SURE) return share >= (kind === 'beyond' ? LIKELY : SURELY_ONE) ? 'beyond' : undefined;
  if (kind === 'watch') {
    const words = spelled(subjectIn(text), account, sources);
    return words ? { when: scheduleIn(text, kind, account, sources), jobs: ['news'], words } : undefined;
  }
  if (kind === 'touch') {
    const name = personIn(text, account, sources);
    return name ? { when: at(9), jobs: ['touch'], words: noContact(name, daysIn(text)) } : 'beyond';
  }
  const jobs = JOBS[kind];
  if (kind === 'open') return { when: besideMeeting(text, 'before', account, sources), jobs };
  const isOfMeetings = kind === 'decisions' || kind === 'questions' || kind === 'meetings';
  // "The decisions of the week, on Fridays"
  const isScheduled = isOfMeetings && isSchedule(readTimes(text).when ?? 'after-meetings');
  if (kind === 'tasks' || (isOfMeetings && !isScheduled)) return { when: besideMeeting(text, 'after', account, sources), jobs };
  if (kind === 'dates') return { when: 'after-meetings', jobs };
  return { when: scheduleIn(text, kind, account, sources), jobs };
}
