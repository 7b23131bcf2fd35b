import { meetingOf } from '../calendar/held-meetings.ts';
import { othersOf } from '../calendar/people.ts';
import type { ServiceContext } from '../context.ts';
import { isQuestion, sentencesOf, wordsIn, wordsOf } from '../language/language.ts';
import { holds } from '../language/phrases.ts';
import { fold } from '../language/stem.ts';
import { isDateWord } from '../language/when.ts';
import type { Session } from '../listening/sessions.ts';
import { ownPartOf } from '../memory/own-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { othersIn } from '../people/speakers.ts';

/**
 * Knows which promises of a meeting were kept by what the user has typed since, in passing and in few words: "samis list came", "report to
 * henrik sent". Who it was from or for tells most.
 */

type Sources = Pick<ServiceContext, 'calendar' | 'identity' | 'speakers' | 'store'>;

const MOST_TOLD = 200;
const LONGEST = 500;

/** What the user gives, and what they get. */
const GIVEN = holds(
  `sent, send over, has it, has them, gone to, went to, went in, gone in, is in, gave, handed, delivered, done, finished, signed, paid, too, as well`,
);
const GOT = holds(
  `sent, came, come, is here, are here, here now, arrived, got, received, have it, brought, landed, delivered, picked up, done, finished`,
);
const SPOKEN = holds(
  'rang, told, asked, spoke, spoken, talked, texted, called, phoned, knows, know, said yes, said no, answered, replied, emailed, wrote',
);
/** "Emailed Henrik the report", but not "emailed Henrik about the report" */
const MAILED = holds('emailed, texted, wrote');
const ABOUT = holds('about');
const NOT_YET = holds(
  'not, no, never, nobody, still, will, shall, should, must, need, needs, todo, to-do, if, when, until, tomorrow, remind, ask, tell, ring',
);
/** What is promised with words alone. */
const TO_SPEAK = holds(
  'tell, ask, ring, call, phone, speak, talk, let you know, come back to you, get back to you, ring you back, mention',
);
/** "I’ll send it": only the talk knows what. */
const POINTS = holds('it, that, this, them, some, one, those, these, me');

interface Told {
  readonly text: string;
  readonly at: number;
}

/** All that the user has typed since then in their own words, whatever Zelu made of it, but for what they have had forgotten. */
export function typedSince(account: number, since: number, { store }: Pick<Sources, 'store'>): Told[] {
  const find = store.prepare<[number, number, number], Told>(
    `SELECT text, created_at AS at FROM chat_message WHERE account = ? AND role = 'user' AND created_at >= ?
       AND (is_note = 1 OR id IN (SELECT message FROM memory_asked)) ORDER BY id DESC LIMIT ?`,
  );
  return find
    .all(account, since, MOST_TOLD)
    .filter(({ text }) => text.length <= LONGEST)
    .map(({ text, at }) => ({ text: ownPartOf(text), at }));
}

function peopleOf(session: Session, sources: Sources): string[] {
  const held = meetingOf(session, sources);
  const invited = held ? othersOf(session.account, held, sources).map(({ name }) => name) : [];
  return [...othersIn(sources.speakers.names(session)), ...invited].flatMap((name) => fold(name).split(' '));
}

const SHORTEST_NAME = 3;

/** "Samis list" is Sami's. */
const names = (told: string, name: string): boolean =>
  name.length >= SHORTEST_NAME &&
  fold(told)
    .split(/[^\p{L}]+/u)
    .some((word) => word === name || word === `${name}s`);

/** "Report to henrik sent", "rang mum" */
export const isTellingOfContact = (text: string, name: string): boolean =>
  !isQuestion(text) &&
  !NOT_YET.test(text) &&
  (GIVEN.test(text) || GOT.test(text) || SPOKEN.test(text)) &&
  fold(name)
    .split(' ')
    .some((each) => names(text, each));

const thingsOf = (promise: string, people: readonly string[]): string[] =>
  wordsOf(promise).filter((word) => !isDateWord(word) && !people.includes(fold(word)));

/** Tells of each promise of a session, as it was said, whether it was kept. */
export function keptSince(session: Session, sources: Sources): (promise: string, isOwn: boolean) => boolean {
  const told = typedSince(session.account, session.end_at, sources).flatMap(({ text }) => sentencesOf(text));
  const done = told.filter((text) => !isQuestion(text) && !NOT_YET.test(text) && (GIVEN.test(text) || GOT.test(text) || SPOKEN.test(text)));
  if (done.length === 0) return () => false;
  const people = peopleOf(session, sources);
  return (promise, isOwn) => {
    const named = (promise.match(/\p{Lu}\p{L}+/gu) ?? []).filter(isFirstName).map(fold);
    const things = thingsOf(promise, [...people, ...named]);
    const isToSpeak = TO_SPEAK.test(promise);
    const isKeptBy = (text: string) => {
      // "Asked Mette for the plan again": it hasn't come.
      const isOver = isToSpeak || GIVEN.test(text) || GOT.test(text) || (isOwn && MAILED.test(text) && !ABOUT.test(text));
      if (!isOver) return false;
      if (wordsIn(text, things, false).length > 0) return true;
      // "I'll ask Joanne to take one" is over when hers has come.
      if (isToSpeak) return SPOKEN.test(text) || named.some((name) => names(text, name));
      // "Ruud sent the photos" leaves his quote open.
      return (
        (isOwn ? GIVEN : GOT).test(text) &&
        POINTS.test(promise) &&
        (things.length === 0 || thingsOf(text, [...people, ...named]).length === 0)
      );
    };
    return done.some((text) => [...people, ...named].some((name) => names(text, name)) && isKeptBy(text));
  };
}
