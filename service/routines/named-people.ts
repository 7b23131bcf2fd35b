import type { KnownMeeting } from '../calendar/calendars.ts';
import { othersOf } from '../calendar/people.ts';
import type { ServiceContext } from '../context.ts';
import { wordsIn, wordsOf } from '../language/language.ts';
import { anyPhrase } from '../language/phrases.ts';
import { DAY_SECONDS } from '../language/wall-clock.ts';
import { capitalized } from '../language/wording.ts';
import { now } from '../store.ts';

/** Finds whom or which meeting somebody names, in small letters as people type: in the calendar first, then among the people they know. */

type Sources = Pick<ServiceContext, 'calendar' | 'identity' | 'people'>;

/** Whom somebody meets regularly stands in the calendar within so long. */
const REGULAR_SECONDS = 30 * DAY_SECONDS;
const SHORTEST_NAME = 3;

export const meetingsAround = (account: number, { calendar }: Pick<Sources, 'calendar'>): KnownMeeting[] =>
  calendar.between(account, now() - REGULAR_SECONDS, now() + REGULAR_SECONDS);

/** The first and last names of all whom the user meets about now. */
const invitedNames = (account: number, sources: Sources): string[] =>
  meetingsAround(account, sources)
    .flatMap((meeting) => othersOf(account, meeting, sources).flatMap(({ name }) => name.split(' ')))
    .filter(({ length }) => length >= SHORTEST_NAME);

const MEETS =
  anyPhrase(`with, to, see, seeing, seen, meet, meeting, met, ring, ringing, rung, rang, call, called, calling, phone, phoned, visit, visited,
  contacted, heard from, from, on, neglect, me and`);
/** Behind such words, these name nobody. */
const NOBODY =
  anyPhrase(`touch, contact, be, get, go, write, call, visit, talk, speak, see, meet, ring, bring, do, hear, them, him, her, it, me, us, you, people,
  somebody, someone, anyone, anybody, each, every, any, what, who, with, in, both, last, the last, new, the new, one, all, tell, remind, my own, external, a call`);
/** "If I haven't talked to my mentor", "before I ring Pavel" */
const WHOM = new RegExp(
  `\\b${MEETS} (?!${NOBODY}\\b)(?:(?:my|our|the|an?) )?(?<whom>(?:(?:mrs?|ms|dr|aunt|uncle|frau|herr)\\.? )?\\p{L}{2,})`,
  'iu',
);

/** Whom somebody names whom nothing else knows. */
export const whomIn = (text: string): string | undefined => WHOM.exec(text)?.groups?.whom;

const isNamedIn = (text: string, words: readonly string[]): boolean =>
  words.length > 0 && wordsIn(text, words, false).length === words.length;

export function personIn(text: string, account: number, sources: Sources): string | undefined {
  const called = wordsOf(text).flatMap((word) => sources.people.called(account, [word]) ?? []);
  const known = invitedNames(account, sources).find((name) => isNamedIn(text, [name])) ?? called.find(({ is_self }) => !is_self)?.name;
  // "The sponsor gets sour. If I haven't talked to Henrik …"
  return known ?? whomIn(text.replace(/^.*?\b(?=if|when|whenever)\b/i, '')) ?? whomIn(text);
}

/** Who or what of the calendar a text names: "Mette", or "Monday planning". */
export function meetingIn(text: string, account: number, sources: Sources): string | undefined {
  const titles = meetingsAround(account, sources).map(({ title }) => title);
  return invitedNames(account, sources).find((name) => isNamedIn(text, [name])) ?? titles.find((title) => isNamedIn(text, wordsOf(title)));
}

/** As the calendar spells it: "mrs whitworth" is Mrs Whitworth. */
export function spelled(words: string, account: number, sources: Sources): string {
  const known = new Map(invitedNames(account, sources).map((name) => [name.toLowerCase(), name]));
  return words.replace(/\p{L}+/gu, (word) => (/^(?:mrs?|ms|dr)$/.test(word) ? capitalized(word) : (known.get(word) ?? word)));
}
