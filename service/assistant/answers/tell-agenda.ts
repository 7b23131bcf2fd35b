/*
 * Answers from the calendar what comes next, what a period holds, and whether a moment is taken.
 * carryOut tries tellNext or tellMoment, and falls back to tellDays where tellMoment gives
 * undefined. All answers share titleOf and peopleOf, so a meeting reads the same everywhere.
 * listMeetings and tellDays are exported for use beyond this order.
 */
import type { KnownMeeting } from '../../calendar/calendars.ts';
import { othersOf } from '../../calendar/people.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { readMoment } from '../../language/moments.ts';
import { mentions } from '../../language/phrases.ts';
import { DAY_SECONDS, dayOf, describeClock, describeMoment, fromWall, toWall } from '../../language/wall-clock.ts';
import { type Period, readPeriod } from '../../language/when.ts';
import { capitalized, listed } from '../../language/wording.ts';
import { inQuotes, plain } from '../../language/write-markdown.ts';
import type { Order } from '../abilities.ts';
import type { Request, Sources } from '../searches/searches.ts';

/** Tells what is in the calendar. Questions about what was go to the sessions. */

const MEETING = '(?:meeting|call|appointment|interview|event|termin|besprechung)(?:s|e|en)?\\b';

/**
 * Either "next" or "coming" stands right before a word for a meeting, or the sentence asks whom or
 * when the user meets and closes with "next".
 */
const NEXT = new RegExp(
  `^(?:at )?(?:wh(?:at|en|ich|o)|tell me|show me|do i have)\\b.*(?:\\b(?:next|(?:up)?coming)(?: up)? ${MEETING}|\\bdo i (?:meet|see)\\b.* next$)`,
  'i',
);

const AGENDA = new RegExp(
  [
    `^(?:what|which|how many|any)\\b.*${MEETING} (?:do i have|have i got|are (?:there|coming))`,
    `^(?:do i have|have i got|are there|welche|was für|habe ich|gibt es)\\b.*${MEETING}`,
    "^(?:what(?:['’]s| is| do i have)|show|tell|list)\\b.*\\b(?:my|the) (?:calendar|agenda|schedule)\\b",
  ].join('|'),
  'i',
);

/** "Am I free on Thursday?" Only the calendar can tell. */
const FREE = /^(?:am i (?:\w+ )?(?:free|busy|available|booked)|do i have (?:any |free )*(?:time|plans)(?! to| for))\b/i;

/** Nobody has asked for what lies further ahead. */
const DAYS_AHEAD = 60;

const titleOf = ({ title }: KnownMeeting): string => (title ? inQuotes(title) : 'a meeting without a title');

/** With whom the user meets, as a sentence goes on with it. */
export function peopleOf(account: number, meeting: KnownMeeting, sources: Sources): string {
  // The address stands in for a person without a name. The result brings its own comma, and is
  // empty where there is nobody else, so callers can append it as it is.
  const names = othersOf(account, meeting, sources).map(({ name, email }) => plain(name || email));
  return names.length > 0 ? `, with ${listed(names)}` : '';
}

/** "When is my next call with Marek?", "When do I see Marek next?" */
const WHOM = /\b(?:with|do i (?:meet|see)) (?<whom>.+?)(?: next)?[\s?.!]*$/i;

export function tellNext({ account, wanted, now, timeZone }: Request, sources: Sources): string {
  const named = WHOM.exec(wanted.sentence)?.groups?.whom ?? '';
  // Only the rest of the period is used here, so that words of time aren't looked for in titles
  // and names.
  const whom = wordsOf(readPeriod(named, now, timeZone)?.rest ?? named).filter((word) => word !== 'next');
  const isMeant = (meeting: KnownMeeting) => {
    const names = othersOf(account, meeting, sources).map(({ name, email }) => `${name} ${email}`);
    // A meeting that has already begun isn't the next one. All words have to be found in the title
    // or the people. Without any words, 0 equals 0 and every later meeting fits.
    return meeting.startsAt > now && wordsIn([meeting.title, ...names].join(' '), whom, false).length === whom.length;
  };
  // The first match is taken for the next meeting, so this relies on the calendar giving them in
  // the order in which they start.
  const next = sources.calendar.between(account, now, now + DAYS_AHEAD * DAY_SECONDS).find(isMeant);
  if (!next) return `You have no ${whom.length > 0 ? 'such ' : ''}meeting in your calendar in the next weeks.`;
  return `Your next meeting is ${titleOf(next)}, ${describeMoment(next.startsAt, now, timeZone)}${peopleOf(account, next, sources)}.`;
}

/** With their times, and their days where there are several. */
export function listMeetings(
  meetings: readonly KnownMeeting[],
  isOneDay: boolean,
  { account, now, timeZone }: Request,
  sources: Sources,
): string {
  const timeOf = ({ isAllDay, startsAt }: KnownMeeting) => {
    if (isAllDay) return 'All day';
    return isOneDay ? describeClock(startsAt, timeZone) : capitalized(describeMoment(startsAt, now, timeZone));
  };
  return meetings.map((meeting) => `- ${timeOf(meeting)}: ${titleOf(meeting)}${peopleOf(account, meeting, sources)}`).join('\n');
}

/** What is in the calendar in a period, or else today. */
export function tellDays(request: Request, sources: Sources, period: Omit<Period, 'rest'> | undefined): string {
  const { account, now, timeZone } = request;
  const today = dayOf(toWall(now, timeZone));
  const { from, to } = period ?? { from: fromWall(today, timeZone), to: fromWall(dayOf(today, 1), timeZone) };
  // A day on which the clocks change can last 25 hours and still counts as one. Two days are well
  // above the 36 hours.
  const isOneDay = to - from <= 1.5 * DAY_SECONDS;
  // For today, the end is the start of tomorrow, so the second value is the day after the last one
  // that is meant.
  const [first, end] = [from, to].map((moment) => dayOf(toWall(moment, timeZone)));
  const meetings = first && end ? sources.calendar.ofDays(account, first, end, timeZone) : [];
  if (meetings.length === 0) return 'There is nothing in your calendar then.';
  return `This is in your calendar:\n\n${listMeetings(meetings, isOneDay, request, sources)}`;
}

const SPAN = mentions('between, from, until, till, before, after, since');

/** "Am I free at 2?" asks for that moment, and not for the whole day. */
function tellMoment({ account, wanted, now, timeZone }: Request, sources: Sources): string | undefined {
  // The empty object stands in where the sentence doesn't fit or names no moment, so that both
  // values are undefined.
  const { at, hasClock } = (FREE.test(wanted.sentence) && !SPAN.test(wanted.sentence) && readMoment(wanted.sentence, now, timeZone)) || {};
  if (!at || !hasClock) return undefined;
  const moment = describeMoment(at, now, timeZone);
  // Looks a day back for meetings that began earlier and still go on, and one second ahead for one
  // that starts at this very moment.
  const meetings = sources.calendar
    .between(account, at - DAY_SECONDS, at + 1)
    .filter(({ startsAt, endsAt }) => startsAt <= at && at < endsAt);
  // The end doesn't belong to a meeting: at 14:00, one from 13:00 to 14:00 is over, and one from
  // 14:00 to 15:00 counts.
  if (meetings.length === 0) return `There is nothing in your calendar ${moment}.`;
  const taken = meetings.map((meeting) => {
    const [from, to] = [meeting.startsAt, meeting.endsAt].map((time) => describeClock(time, timeZone));
    return `- ${from} to ${to}: ${titleOf(meeting)}${peopleOf(account, meeting, sources)}`;
  });
  return `This is in your calendar ${moment}:\n\n${taken.join('\n')}`;
}

/** "When is my next meeting?", "What meetings do I have tomorrow?" */
export const tellAgenda: Order = {
  takes: ({ sentence }) => [NEXT, AGENDA, FREE].some((asked) => asked.test(sentence)),
  carryOut: async (request, sources, reply) => {
    if (!sources.calendar.isConnected(request.account)) {
      // What was listened to may still answer it.
      if (![NEXT, FREE].some((asked) => asked.test(request.wanted.sentence))) return false;
      await reply.write('I don’t know your calendar. You can connect it under [Connectors](zelu://settings/connectors).');
      return true;
    }
    const { wanted, now, timeZone } = request;
    const isNext = NEXT.test(wanted.sentence);
    const told = isNext ? tellNext(request, sources) : tellMoment(request, sources);
    // Without a period in the sentence, tellDays gets undefined and tells of today.
    await reply.write(told ?? tellDays(request, sources, readPeriod(wanted.sentence, now, timeZone)));
    return true;
  },
};
