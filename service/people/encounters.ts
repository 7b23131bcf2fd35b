import type { ServiceContext } from '../context.ts';
import type { GuestMeeting } from './guests.ts';
import type { KnownPerson } from './people.ts';

/** A time at which the user and somebody were together, or were to be. */
export interface Encounter {
  readonly ref: string;
  readonly title: string;
  readonly starts_at: number;
  readonly ends_at: number;
  /** The chat of the session; nothing where a calendar alone tells of it. */
  readonly chat?: number;
}

/** Those that Zelu has listened to and those of calendars, the latest last. */
export function encountersOf(person: KnownPerson, { store, guests }: Pick<ServiceContext, 'store' | 'guests'>): Encounter[] {
  const find = store.prepare<[number], Encounter & { readonly occurrence: string }>(
    `SELECT 'session/' || listening.id AS ref, coalesce(nullif(recap.title, ''), chat.title) AS title, listening.started_at AS starts_at,
       listening.end_at AS ends_at, listening.chat, meeting_occurrence_id AS occurrence
     FROM listening JOIN chat ON chat.id = listening.chat LEFT JOIN recap ON recap.listening = listening.id AND recap.id = ''
     WHERE listening.end_at > 0 AND listening.id IN (SELECT listening FROM speaker_name WHERE person = ?)`,
  );
  const heard = find.all(person.id);
  const isKnown = ({ occurrence, starts_at, ends_at }: GuestMeeting) =>
    heard.some((session) => {
      const shared = Math.min(session.ends_at, ends_at) - Math.max(session.starts_at, starts_at);
      return session.occurrence === occurrence || shared * 2 > Math.min(session.ends_at - session.starts_at, ends_at - starts_at);
    });
  const invited = guests
    .meetingsOf(person)
    .filter((meeting) => !isKnown(meeting))
    .map(({ occurrence, ...meeting }) => ({ ...meeting, ref: `meeting/${occurrence}` }));
  return [...heard.map(({ occurrence, ...session }) => session), ...invited].toSorted((one, other) => one.starts_at - other.starts_at);
}
