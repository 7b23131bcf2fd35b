import { sentencesOf } from '../language/language.ts';
import { sourceLine } from '../language/source-line.ts';
import { DAY_SECONDS, dayOf, describeDay, fromWall, toWall } from '../language/wall-clock.ts';
import { readWhen } from '../language/when.ts';
import { plain } from '../language/write-markdown.ts';
import type { Assignment, JobSources, Line, Section } from './jobs.ts';
import { isSchedule } from './plan.ts';
import { readTimes } from './read-times.ts';
import { nextTime } from './schedule.ts';
import { isAbout } from './subjects.ts';

/** Finds what holds on the day ahead among all that the user has noted: "Noor has swimming every Wednesday, she needs her bag". */

/** Nobody writes so much in two months. */
const MOST_NOTES = 500;
const REMEMBERED_SECONDS = 60 * DAY_SECONDS;
const NOON = 12;

/** "On Monday and Tuesday" is over after that, and "every Monday" isn't. */
const AGAIN = /\b(?:every|each|always|\p{L}+days)\b/iu;

/** When the day is of which a sentence tells. */
function dayIn(sentence: string, writtenAt: number, from: number, timeZone: string): number | undefined {
  const { when } = AGAIN.test(sentence) ? readTimes(sentence) : {};
  // What holds on all days is known.
  if (when && isSchedule(when)) return when.weekdays?.length === 7 ? undefined : nextTime({ ...when, times: [NOON * 60] }, from, timeZone);
  const read = readWhen(sentence, writtenAt, timeZone);
  return read?.hasDay ? read.at : undefined;
}

function nameOf(day: number, now: number, timeZone: string): string {
  const [tomorrow = 0, later = 0] = [1, 2].map((days) => fromWall(dayOf(toWall(now, timeZone), days), timeZone));
  return day < tomorrow ? 'today' : day < later ? 'tomorrow' : describeDay(day, now, timeZone);
}

/** In the evening, that of today is over. Before a meeting, all counts up to its day. */
export function notesAhead(
  { account, words, meeting, now, meetingsUntil, timeZone }: Assignment,
  { chats }: Pick<JobSources, 'chats'>,
): Section[] {
  const today = toWall(now, timeZone);
  const from = fromWall(dayOf(today, meeting || today.getUTCHours() < NOON ? 0 : 1), timeZone);
  const until = meeting ? fromWall(dayOf(toWall(meeting.startsAt, timeZone), 1), timeZone) : meetingsUntil;
  const found = new Map<string, Line[]>();
  const notes = chats.messages.notes(account, MOST_NOTES, now - REMEMBERED_SECONDS);
  for (const { text, chatTitle, createdAt } of notes.toReversed()) {
    if (words && !isAbout(text, words)) continue;
    let day: number | undefined;
    for (const sentence of sentencesOf(text)) {
      // "The trip is on Thursday. Boots and a packed lunch."
      day = dayIn(sentence, createdAt, from, timeZone) ?? day;
      if (day === undefined || day < from || day >= until) continue;
      const name = nameOf(day, now, timeZone);
      const source = sourceLine({ by: 'You', place: `in “${plain(chatTitle)}”`, at: createdAt }, now, timeZone);
      found.set(name, [...(found.get(name) ?? []), { text: sentence, source }]);
    }
  }
  return [...found].map(([name, lines]) => ({ lead: `You noted this for ${name}:`, lines }));
}
