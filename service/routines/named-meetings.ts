import type { KnownMeeting } from '../calendar/calendars.ts';
import { othersOf } from '../calendar/people.ts';
import type { ServiceContext } from '../context.ts';
import { isAbout } from './subjects.ts';

/** Tells whether a meeting is one of those beside which a routine is to work: "before each meeting with Anna". */
export function isMeetingAbout(account: number, meeting: KnownMeeting, about: string, sources: Pick<ServiceContext, 'identity'>): boolean {
  const names = othersOf(account, meeting, sources).map(({ name, email }) => name || email);
  return isAbout([meeting.title, ...names].join(' '), about);
}
