import type { KnownMeeting } from '../../calendar/calendars.ts';
import { othersOf } from '../../calendar/people.ts';
import { wordsIn } from '../../language/language.ts';
import { DAY_SECONDS, describeMoment } from '../../language/wall-clock.ts';
import { peopleOf } from '../answers/tell-agenda.ts';
import type { Finding, Search } from './searches.ts';

const LIMIT = 30;
/** What lies further back is found in the recaps, and nobody asks for what lies further ahead. */
const DAYS_BACK = 7;
const DAYS_AHEAD = 90;
/** What questions call it, whatever its title is. */
const MEETING = 'meeting appointment';

/** Finds meetings by their titles, and by who is invited. Of one that repeats, the next date counts. */
export const searchCalendar: Search = {
  name: 'search_calendar',
  place: 'your calendar',
  find({ account, words, now, timeZone, limit = LIMIT, since = 0 }, sources) {
    const from = Math.max(since, now - DAYS_BACK * DAY_SECONDS);
    const textOf = (meeting: KnownMeeting) => [meeting.title, ...othersOf(account, meeting, sources).map(({ name }) => name)].join(' ');
    const found = sources.calendar
      .between(account, from, now + DAYS_AHEAD * DAY_SECONDS)
      .filter((meeting) => wordsIn(textOf(meeting), words).length > 0);
    const series = new Map<string, KnownMeeting>();
    for (const meeting of found) {
      const known = series.get(meeting.seriesId);
      if (!known || known.endsAt <= now) series.set(meeting.seriesId, meeting);
    }
    return [...series.values()].slice(0, limit).map((meeting): Finding => {
      const when = describeMoment(meeting.startsAt, now, timeZone);
      return {
        text: meeting.title,
        // "When is the dentist?" is answered by the time.
        subject: `${MEETING} ${textOf(meeting)} ${when}`,
        source: `This is in your calendar for ${when}${peopleOf(account, meeting, sources)}.`,
        createdAt: meeting.startsAt,
        record: `meeting/${meeting.occurrenceId}`,
      };
    });
  },
};
