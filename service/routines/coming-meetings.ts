/*
 * Turns the calendar's meetings between now and a later moment into sections of text for a
 * routine. The agenda and the absences both take one sorted list from comingIn and let toLine word
 * each meeting against that whole list, so that overlaps are seen. Preparations go their own way:
 * they ask prepareMeeting about one meeting after the other and cite the file it returns. Days are
 * told apart in the assignment's time zone.
 */
import { fileLink } from '../assistant/links.ts';
import type { KnownMeeting } from '../calendar/calendars.ts';
import { absentOf, othersOf } from '../calendar/people.ts';
import { prepareMeeting } from '../calendar/prepare-meeting.ts';
import { DAY_SECONDS, dayOf, describeClock, describeDay, describeMoment, fromWall, toWall } from '../language/wall-clock.ts';
import { capitalized, listed } from '../language/wording.ts';
import { inQuotes, plain } from '../language/write-markdown.ts';
import type { Assignment, JobSources, Line, Section } from './jobs.ts';

/** What routines tell of the meetings that come until they work again. What isn't today's names its day. */

const dayNumber = (moment: number, timeZone: string) => dayOf(toWall(moment, timeZone)).getTime() / 1000 / DAY_SECONDS;

/**
 * Earlier days count as today too, so a meeting that began yesterday evening is told by its hour
 * alone.
 */
const isToday = (moment: number, { now, timeZone }: Assignment) => dayNumber(moment, timeZone) <= dayNumber(now, timeZone);

const describeStart = (moment: number, assignment: Assignment): string => {
  const { now, timeZone } = assignment;
  return isToday(moment, assignment) ? `at ${describeClock(moment, timeZone)}` : describeMoment(moment, now, timeZone);
};

/** All-day meetings belong to their dates, whatever the zone. */
const startOf = ({ isAllDay, startsAt }: KnownMeeting, { timeZone }: Assignment): number =>
  isAllDay ? fromWall(new Date(startsAt * 1000), timeZone) : startsAt;

/** Who is invited, who of them won't come, and which meeting isn't over by then. */
function toLine(meeting: KnownMeeting, all: readonly KnownMeeting[], assignment: Assignment, sources: JobSources): Line {
  const { account, now, timeZone } = assignment;
  const start = startOf(meeting, assignment);
  const day = isToday(start, assignment) ? '' : `${describeDay(start, now, timeZone)}, `;
  const time = meeting.isAllDay ? `${day}all day` : describeStart(start, assignment);
  // Whoever has no name is told by email. Where nobody is found the text is empty, which drops the
  // “with” or “Without” part below.
  const [names, absent] = [othersOf, absentOf].map((find) =>
    listed(find(account, meeting, sources).map((each) => plain(each.name || each.email))),
  );
  // The first in the list that began strictly earlier and ends strictly later: after one from 9 to
  // 11, a meeting at 10 gets the note and one at 11 doesn't. All-day meetings neither get it nor
  // cause it.
  const running = all.find(
    (other) => !meeting.isAllDay && !other.isAllDay && other.startsAt < meeting.startsAt && other.endsAt > meeting.startsAt,
  );
  const more = [absent && `Without ${absent}`, running && `${inQuotes(running.title || 'Untitled')} isn’t over by then`];
  return {
    text: meeting.title || 'Untitled',
    when: time,
    source: [`${capitalized(time)}${names && `, with ${names}`}`, ...more]
      .filter(Boolean)
      .map((each) => `${each}.`)
      .join(' '),
  };
}

function comingIn(assignment: Assignment, { calendar }: JobSources): KnownMeeting[] {
  const { account, now, meetingsUntil, timeZone } = assignment;
  const [today, end] = [now, meetingsUntil].map((moment) => dayOf(toWall(moment, timeZone))) as [Date, Date];
  // All-day meetings are looked up by date, timed ones by moment. For the order, startOf puts an
  // all-day meeting at its local midnight, ahead of that day's timed ones.
  return [...calendar.allDay(account, today, end), ...calendar.between(account, now, meetingsUntil)].toSorted(
    (one, other) => startOf(one, assignment) - startOf(other, assignment),
  );
}

/** Only the meetings to which somebody won't come. */
export function absencesOf(assignment: Assignment, sources: JobSources): Section[] {
  const coming = comingIn(assignment, sources);
  // toLine gets the whole list, not the filtered one: the meeting that isn't over may be one that
  // nobody has declined.
  const lines = coming
    .filter((meeting) => absentOf(assignment.account, meeting, sources).length > 0)
    .map((each) => toLine(each, coming, assignment, sources));
  return lines.length > 0 ? [{ lead: 'Somebody isn’t coming:', lines, isInMessage: true }] : [];
}

export function agendaOf(assignment: Assignment, sources: JobSources): Section[] {
  const coming = comingIn(assignment, sources);
  const todays = coming.filter((meeting) => isToday(startOf(meeting, assignment), assignment));
  // This holds only because the list is sorted by the same start that isToday judges: today's
  // meetings are its first entries, and the rest is later.
  const later = coming.slice(todays.length);
  const parts = [
    { lead: 'This is in your calendar today:', meetings: todays },
    { lead: todays.length > 0 ? 'This comes later:' : 'This is in your calendar:', meetings: later },
  ];
  return parts
    .filter(({ meetings }) => meetings.length > 0)
    .map(({ lead, meetings }) => ({ lead, lines: meetings.map((each) => toLine(each, coming, assignment, sources)), isInMessage: true }));
}

/** Says nothing of a meeting that neither an earlier session nor a to-do concerns. */
export async function preparationsOf(assignment: Assignment, sources: JobSources): Promise<Section[]> {
  const { account, meeting, isPrepared, now, meetingsUntil, timeZone } = assignment;
  if (isPrepared) return [];
  const sections: Section[] = [];
  // A meeting given with the assignment is the only one looked at. Otherwise it is those up to
  // meetingsUntil, without the all-day ones that comingIn adds.
  for (const each of meeting ? [meeting] : sources.calendar.between(account, now, meetingsUntil)) {
    const { file, gist } = await prepareMeeting(account, each, { now, timeZone }, sources);
    if (!file || gist.length === 0) continue;
    const lead = `${each.title ? inQuotes(each.title) : 'Your meeting'} begins ${describeStart(each.startsAt, assignment)}:`;
    const source = `This and more stands in ${fileLink(file)}.`;
    sections.push({ lead, lines: gist.map((text) => ({ text, source })) });
  }
  return sections;
}
