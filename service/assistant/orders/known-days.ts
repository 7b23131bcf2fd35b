import { MONTHS } from '../../language/date-words.ts';
import { namesIn, sentencesOf, wordsIn, wordsOf } from '../../language/language.ts';
import { readMoment } from '../../language/moments.ts';
import { setOf } from '../../language/phrases.ts';
import { DAY_SECONDS, toWall } from '../../language/wall-clock.ts';
import { capitalized } from '../../language/wording.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { AHEAD } from './read-wishes.ts';

/** Knows when something is that an order only names: "the day before Anna's birthday", "an hour before Mum's plane lands". */

const ON_DAY = /\bon (?<event>(?:[\p{L}'’]+s|his|her) (?:birthday|anniversary)(?!\p{L}).*)$/iu;
const YEARLY = /\b(?:birthday|anniversary)\b/i;
const THEIR = /^(?:his|her) /i;

const MOST_NOTES = 30;
const DAYS_AHEAD = 90;

const holdsAll = (text: string, words: readonly string[]) => wordsIn(text, words, false).length === words.length;

/** "Anna's birthday is on 3 March" tells when it is, but "I need a card for Anna's birthday by Friday" doesn't. */
const isAbout = (told: string, words: readonly string[]): boolean =>
  holdsAll(told, words) && holdsAll(wordsOf(told)[0] ?? '', words.slice(0, 1));

/** Who asks, and when. */
export type Asked = Pick<Request, 'account' | 'now' | 'timeZone'>;

/** What the user told last holds. */
function toldTime(words: readonly string[], { account, now, timeZone }: Asked, { chats }: Sources): string | undefined {
  const notes = chats.messages.search(account, words, MOST_NOTES).toSorted((a, b) => b.createdAt - a.createdAt);
  for (const { text, createdAt } of notes) {
    const told = sentencesOf(text).find((sentence) => isAbout(sentence, words));
    const when = told === undefined ? undefined : readMoment(told, YEARLY.test(told) ? now : createdAt, timeZone);
    if (when?.hasDay && when.at > now) return inFull(when.at, when.hasClock, timeZone);
  }
  return undefined;
}

function meetingTime(words: readonly string[], { account, now, timeZone }: Asked, { calendar }: Sources): string | undefined {
  const meeting = calendar
    .between(account, now, now + DAYS_AHEAD * DAY_SECONDS)
    // "The standup" is called just that, but "the meeting" may be any.
    .find(({ title, startsAt }) => startsAt > now && holdsAll(title, words) && (words.length > 1 || wordsOf(title).length === 1));
  return meeting && inFull(meeting.startsAt, true, timeZone);
}

/** As orders name a time: "22 january 2027 at 16:20". */
function inFull(at: number, hasClock: boolean, timeZone: string): string {
  const wall = toWall(at, timeZone);
  const day = `${wall.getUTCDate()} ${MONTHS[wall.getUTCMonth()]} ${wall.getUTCFullYear()}`;
  return hasClock ? `${day} at ${wall.toISOString().slice('yyyy-mm-ddT'.length, 'yyyy-mm-ddThh:mm'.length)}` : day;
}

/** Whose it is: "Anna", for "Anna's birthday". "Annas" may be typed without its mark. */
const OWNER = /^\p{L}+?(?=['’]?s )/iu;
const PRONOUN = /(?<!\p{L})(?:him|his|her)(?!\p{L})(?: (?<next>\p{L}+))?/giu;
const BEHIND_PERSON = setOf('a an some something the that if for about on to up back');

/** "Order flowers for her", said of Anna's birthday, is for Anna. */
function withOwner(text: string, event: string): string {
  const owner = capitalized(OWNER.exec(event)?.[0] ?? '');
  if (!owner) return text;
  return text.replace(PRONOUN, (said: string, next?: string) => {
    const isPerson = /^him/i.test(said) || (/^her/i.test(said) && (!next || BEHIND_PERSON.has(next.toLowerCase())));
    return `${owner}${isPerson ? '' : "'s"}${next ? ` ${next}` : ''}`;
  });
}

/** The text with the day in place of what names it. Nothing where nobody has told when that is. */
export function withKnownDay(text: string, request: Asked, sources: Sources): string | undefined {
  const said = (AHEAD.exec(text) ?? ON_DAY.exec(text))?.groups?.event ?? '';
  const start = text.length - said.length;
  if (!said || readMoment(said, request.now, request.timeZone)?.hasDay) return undefined;
  // "Order flowers for Anna, remind me three days before her birthday"
  const owner = THEIR.test(said) ? namesIn(wordsOf(text.slice(0, start)), text).at(-1) : undefined;
  if (THEIR.test(said) && !owner) return undefined;
  const full = owner ? said.replace(THEIR, `${owner}'s `) : said;
  // How far its name goes isn't said: "before Mum's plane lands remind me to …"
  const parts = full.split(' ');
  for (let length = Math.min(parts.length, LONGEST_EVENT); length > 0; length--) {
    const event = parts.slice(0, length).join(' ');
    const words = wordsOf(event);
    // All words behind the last one that counts belong to the order.
    if (words.length === 0 || wordsOf(parts[length - 1] ?? '').length === 0) continue;
    const time = (words.length > 1 && toldTime(words, request, sources)) || meetingTime(words, request, sources);
    if (time) return `${withOwner(text.slice(0, start), event)}${time} ${withOwner(parts.slice(length).join(' '), event)}`.trim();
  }
  return undefined;
}
const LONGEST_EVENT = 6;
