import type { ServiceContext } from '../context.ts';
import { sentencesOf } from '../language/language.ts';
import { fold } from '../language/stem.ts';
import { isMostSpoken } from '../listening/everyday-words.ts';
import { isKin, type Relative, relativeIn, saidOf } from '../memory/fact-forms.ts';
import { isInOwnWords, ownPartOf } from '../memory/own-words.ts';
import { standingIn } from '../memory/personal-facts.ts';
import { correctionsOf } from '../memory/taken-back.ts';
import { isFirstName } from './first-names.ts';
import type { KnownPerson } from './people.ts';

/** What the user has told of somebody, in chats and in "About you". */

const MOST_NOTES = 20;
/** Who is named once may never come up again. */
const FEWEST_TIMES = 2;

type Sources = Pick<ServiceContext, 'people' | 'chats' | 'aboutYou' | 'transcripts'>;

/** By which the user means that person and nobody else they know. */
function namesFor(person: KnownPerson, { people }: Sources): string[] {
  const [first = ''] = person.name.split(/\s+/);
  const own = [person.name, ...people.aliases(person)];
  const isShared = people.names(person.account).some((name) => !own.includes(name) && fold(name).split(/\s+/, 1)[0] === fold(first));
  return [...new Set(isShared ? own : [...own, first])];
}

/** The words of a text between spaces, "Anna's" as "Anna" */
const spaced = (text: string): string => ` ${(text.replace(/['’]s(?!\p{L})/gu, '').match(/[\p{L}-]+/gu) ?? []).join(' ')} `;

/** Whether a note of the user's names somebody. "Will" and "May" have to stand with their other names. */
export function isTalkedAbout(person: KnownPerson, sources: Sources): boolean {
  const names = namesFor(person, sources).filter((name) => !isMostSpoken(name));
  const words = names.flatMap((name) => name.split(/\s+/));
  const notes = sources.chats.messages.search(person.account, words, MOST_NOTES).map(({ text }) => spaced(ownPartOf(text)));
  return names.some((name) => {
    // Few write with capitals, but "non" is no Non.
    const isPlain = isFirstName(name);
    return notes.some((text) => (isPlain ? fold(text).includes(fold(spaced(name))) : text.includes(spaced(name))));
  });
}

/** A relative who goes by a first name may be somebody else than a guest with a surname, unless that is the user's. */
function isRelative(person: KnownPerson, { relation, name }: Relative, sources: Sources): boolean {
  const names = namesFor(person, sources).map(fold);
  if (!names.includes(fold(name))) return false;
  const surname = (full: string) => fold(full).split(/\s+/).slice(1).at(-1);
  const isCalledSo = [person.name, ...sources.people.aliases(person)].map(fold).includes(fold(name));
  const own = surname(sources.people.nameOfUser(person.account));
  return isCalledSo || !isKin(relation) || (own !== undefined && surname(person.name) === own);
}

/** What somebody is to the user, as "About you" has it: "sister" */
export function relationOf(person: KnownPerson, sources: Sources): string | undefined {
  const relatives = sources.aboutYou.facts(person.account).flatMap(({ text }) => relativeIn(text) ?? []);
  return relatives.find((relative) => isRelative(person, relative, sources))?.relation;
}

const familyOf = (account: number, { aboutYou }: Sources): string[] =>
  aboutYou.facts(account).flatMap(({ text }) => {
    const relative = relativeIn(text);
    return relative && isKin(relative.relation) ? relative.name : [];
  });

function isNamedOften(account: number, name: string, { chats, transcripts }: Sources): boolean {
  const notes = chats.messages.search(account, [name], FEWEST_TIMES);
  const sessions = new Set(transcripts.search(account, [name], MOST_NOTES).map(({ chat }) => chat));
  return notes.length + sessions.size >= FEWEST_TIMES;
}

/** Family whom the user has named more than once, in chats or meetings. */
export const closestTo = (account: number, sources: Sources): string[] =>
  familyOf(account, sources).filter((name) => isNamedOften(account, name, sources));

export function isClose({ account, ...person }: KnownPerson, sources: Sources): boolean {
  const names = [person.name, ...sources.people.aliases(person)].map(fold);
  return familyOf(account, sources).some((name) => names.includes(fold(name)) && isNamedOften(account, name, sources));
}

interface ToldOf {
  readonly ref: string;
  readonly text: string;
  readonly date: number;
}

/** What the user has said outright of somebody in chats, word for word. */
function quotesOf(person: KnownPerson, names: readonly string[], { chats }: Sources): (ToldOf & { readonly message: string })[] {
  const notes = chats.messages.search(
    person.account,
    names.flatMap((name) => name.split(/\s+/)),
    MOST_NOTES,
  );
  return notes.flatMap(({ messageId, text, createdAt }) => {
    const told = { id: messageId, text, createAt: createdAt };
    if (!isInOwnWords(text) || correctionsOf(person.account, told, chats.messages).length > 0) return [];
    const said = standingIn(sentencesOf(text)).flatMap((sentence) => saidOf(names, sentence) ?? []);
    return said.slice(0, 1).map((quote) => ({ ref: `said/${messageId}`, text: `“${quote}”`, date: createdAt, message: messageId }));
  });
}

/** Who they are to the user, what the user wanted remembered of them, and what they have said of them. */
export function toldOf(person: KnownPerson, sources: Sources): ToldOf[] {
  const names = namesFor(person, sources);
  const facts = sources.aboutYou.facts(person.account);
  const known = facts.flatMap(({ id, text, date, message }) => {
    const relative = relativeIn(text);
    const isOfThem = relative !== undefined && isRelative(person, relative, sources);
    const isAbout = names.some((name) => fold(text).startsWith(`${fold(name)} `));
    return isOfThem || isAbout ? [{ ref: `about/${id}`, text: isOfThem ? `Your ${relative.relation}` : text, date, message, isAbout }] : [];
  });
  const quotes = quotesOf(person, names, sources).filter(
    (quote) => !known.some(({ message, isAbout }) => isAbout && message.split(' ').includes(quote.message)),
  );
  return [...quotes, ...known].map(({ ref, text, date }) => ({ ref, text, date }));
}
