import { othersOf } from '../calendar/people.ts';
import { sentencesOf } from '../language/language.ts';
import { DAY_SECONDS, dayOf, fromWall, toWall } from '../language/wall-clock.ts';
import { COUNTS } from '../language/when.ts';
import { plain } from '../language/write-markdown.ts';
import { othersIn } from '../people/speakers.ts';
import type { Assignment, JobSources, Section } from './jobs.ts';
import { isTellingOfContact, typedSince } from './kept-since.ts';
import { isAbout } from './subjects.ts';

/** Notices when the user hasn't met, called or written to somebody for so many days. */

const UNITS: Readonly<Record<string, number>> = { day: 1, week: 7, fortnight: 14, month: 30 };
const SPAN = /\b(?<count>\d{1,3}|\p{L}+) (?:whole |full )?(?<unit>day|week|fortnight|month)s?\b/giu;
const USUAL_DAYS = 7;
const MOST_DAYS = 366;

/** "For ten days", "a fortnight" */
export function daysIn(text: string): number {
  for (const { groups: { count = '', unit = '' } = {} } of text.matchAll(SPAN)) {
    const many = Number(count) || COUNTS[count.toLowerCase()] || (/^an?$/i.test(count) ? 1 : 0);
    if (many > 0) return Math.min(many * (UNITS[unit.toLowerCase()] ?? 1), MOST_DAYS);
  }
  return USUAL_DAYS;
}

export const noContact = (name: string, days: number): string => `no contact with ${name} for ${days} ${days === 1 ? 'day' : 'days'}`;

const NO_CONTACT = /^no contact with (?<name>.+?)(?: for \d+ days?)?$/i;

function lastContact(name: string, since: number, { account, now }: Assignment, sources: JobSources): number {
  const { calendar, listenings, recaps, speakers } = sources;
  const met = calendar
    .between(account, since, now)
    .filter(
      (meeting) =>
        meeting.startsAt <= now &&
        isAbout([meeting.title, ...othersOf(account, meeting, sources).map((each) => each.name)].join(' '), name),
    )
    .map(({ startsAt }) => startsAt);
  const heard = recaps.endedSince(account, since).flatMap(({ listening, end_at }) => {
    const session = listenings.find(account, { listeningId: listening });
    return session && othersIn(speakers.names(session)).some((each) => isAbout(each, name) || isAbout(name, each)) ? end_at : [];
  });
  const told = typedSince(account, since, sources)
    .filter(({ text }) => sentencesOf(text).some((sentence) => isTellingOfContact(sentence, name)))
    .map(({ at }) => at);
  return Math.max(since, ...met, ...heard, ...told);
}

/** Told once so many days have passed, and again after as many more, even if that was on a day without a run. Who meets them that day needn't be told. */
export function outOfTouch(assignment: Assignment, sources: JobSources): Section[] {
  const { account, chat, now, since, timeZone, words } = assignment;
  const name = NO_CONTACT.exec(words)?.groups?.name ?? words;
  const days = daysIn(words);
  const midnight = (moment: number, later = 0) => fromWall(dayOf(toWall(moment, timeZone), later), timeZone);
  const last = lastContact(name, Math.max(chat.start_at, now - MOST_DAYS * DAY_SECONDS), assignment, sources);
  const daysUntil = (moment: number) => Math.round((midnight(moment) - midnight(last)) / DAY_SECONDS);
  const passed = daysUntil(now);
  const isTold = Math.floor(passed / days) <= Math.floor(daysUntil(since) / days);
  const isMet = sources.calendar
    .between(account, now, midnight(now, 1))
    .some((meeting) => isAbout([meeting.title, ...othersOf(account, meeting, sources).map((each) => each.name)].join(' '), name));
  if (passed < days || isTold || isMet) return [];
  return [{ lead: `You haven’t been in touch with ${plain(name)} for ${passed} ${passed === 1 ? 'day' : 'days'}.`, lines: [] }];
}
