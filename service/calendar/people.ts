import type { Meeting, MeetingPerson } from '../../common/calendar/meeting.ts';
import type { ServiceContext } from '../context.ts';
import { fold } from '../language/stem.ts';

/** Whom the user meets: all who are invited but for themselves. */
export function othersOf(
  account: number,
  { people }: Pick<Meeting, 'people'>,
  { identity }: Pick<ServiceContext, 'identity'>,
): MeetingPerson[] {
  const { email = '', nickname } = identity.accounts.profile(account);
  const own = fold(nickname ?? '');
  return people.filter((person) => person.email !== email && (person.name === '' || fold(person.name) !== own));
}
