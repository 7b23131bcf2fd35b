import type { Meeting, MeetingPerson } from '../../common/calendar/meeting.ts';
import type { ServiceContext } from '../context.ts';
import { fold } from '../language/stem.ts';

type Sources = Pick<ServiceContext, 'identity'>;

/** Shared calendars invite under addresses of their own, and booking systems under one that nobody reads. */
const NOBODY = /@(?:[^@]+\.)?calendar\.|^(?:no|do-?not)[-_.]?reply\b/;

/** Tells the user of an account from others. Many are invited at another address than the one they sign in with. */
export function isUserOf(account: number, { identity }: Sources): (person: MeetingPerson) => boolean {
  const { email = '', nickname } = identity.accounts.profile(account);
  const own = fold(nickname ?? '');
  return (person) => person.email === email.toLowerCase() || (person.name !== '' && fold(person.name) === own);
}

const isSame = (one: MeetingPerson, other: MeetingPerson) =>
  one.email && other.email ? one.email === other.email : fold(one.name) === fold(other.name);

/** Whom the user meets: all who are invited, and who has invited them, but for themselves. */
export function othersOf(
  account: number,
  { people, organiser, declined = [] }: Pick<Meeting, 'people' | 'organiser' | 'declined'>,
  sources: Sources,
): MeetingPerson[] {
  const isUser = isUserOf(account, sources);
  const isThere = organiser && (organiser.name || organiser.email) && !NOBODY.test(organiser.email);
  const inviting = isThere && ![...people, ...declined].some((person) => isSame(person, organiser)) ? [organiser] : [];
  return [...people, ...inviting].filter((person) => !isUser(person));
}

/** Whom the user would have met, had they not declined. */
export function absentOf(account: number, { declined = [] }: Pick<Meeting, 'declined'>, sources: Sources): MeetingPerson[] {
  const isUser = isUserOf(account, sources);
  return declined.filter((person) => !isUser(person));
}
