import type { MeetingPerson } from '../../common/calendar/meeting.ts';
import { fold } from '../language/stem.ts';
import { capitalized } from '../language/wording.ts';
import { isFirstName } from './first-names.ts';

const SHORTEST = 3;
/** What firms and clubs call the addresses of a job */
const JOB =
  /^(?:sales|service|support|info|office|team|admin|accounts?|billing|marketing|press|events?|studio|shop|store|school|reception|club|hello|contact|mail|bookings?|enquiries|secretary|committee)$/;
/** "Ag" in "aga" is Agnieszka's. */
const SHARED = 2;

/** Whether a text is made of how both names begin: "anwe" and "annaw" for Anna Weber. */
const isAbbreviation = (text: string, first: string, last: string): boolean =>
  [...text].some((_, at) => at > 0 && first.startsWith(text.slice(0, at)) && last.startsWith(text.slice(at)));

/** Whether an invitation comes from a desk, and names nobody who sits there. */
export const isOnlyDesk = ({ name, email }: MeetingPerson): boolean =>
  (name === '' || name === email) && JOB.test(email.toLowerCase().split('@', 1)[0] ?? '');

/** What everybody calls somebody, where their address says it: "Aga" for Agnieszka Dudek, "aga@…". */
export function nicknameOf({ name, email }: MeetingPerson): string | undefined {
  const [first = '', ...others] = fold(name).split(/\s+/);
  const text = /^\p{L}+(?=@)/u.exec(fold(email))?.[0] ?? '';
  const isShort = text.length >= SHORTEST && text.length < first.length && text.slice(0, SHARED) === first.slice(0, SHARED);
  if (!isShort || others.length === 0 || JOB.test(text)) return undefined;
  const isCode = first.startsWith(text) || others.some((other) => isAbbreviation(text, first, other));
  return isFirstName(text) || !isCode ? capitalized(text) : undefined;
}

/** "ton" for Toni, "antonia" for Antonia: what short forms have in common with the name */
const core = (first: string): string =>
  first
    .replaceAll('h', '')
    .replace(/(?:ie|y|i)$/, '')
    .replace(/(\p{L})\1$/u, '$1');

/** Whether one of two whole names is the other with a short first name: "Lisa Krug" and "Elisabeth Krug". */
export function isShortForm(one: string, other: string): boolean {
  const [[first = '', ...rest], [second = '', ...restToo]] = [fold(one).split(/\s+/), fold(other).split(/\s+/)];
  const [short, long] = [first, second].toSorted((a, b) => a.length - b.length) as [string, string];
  const isSameFamily = rest.length > 0 && rest.join(' ') === restToo.join(' ');
  return isSameFamily && short !== long && core(short).length >= SHORTEST && core(long).includes(core(short));
}
