import type { ChatMessage } from '../../common/services/chat/chat.ts';
import type { Note } from '../chat/messages.ts';
import type { ServiceContext } from '../context.ts';
import { withoutLead } from '../language/clauses.ts';
import { sentencesOf } from '../language/language.ts';
import { fold } from '../language/stem.ts';
import { isDateWord } from '../language/when.ts';
import { capitalized } from '../language/wording.ts';
import { isMostSpoken } from '../listening/everyday-words.ts';
import { isDoubtedByNow } from '../memory/doubtful.ts';
import { isKin, isPet, isRelation, type Relative, relationIn, relativeIn, saidOf } from '../memory/fact-forms.ts';
import { insteadByNow, saidSince } from '../memory/outdated.ts';
import { isInOwnWords, ownPartOf } from '../memory/own-words.ts';
import { inSmallLetters, standingIn } from '../memory/personal-facts.ts';
import { isSomebody } from '../memory/somebody.ts';
import { correctionsOf } from '../memory/taken-back.ts';
import { birthdayToldIn } from './birthdays.ts';
import { isFirstName } from './first-names.ts';
import { familyNamedIn, isFamily, jobToldIn, newsToldIn, originToldIn, relationToldIn } from './introduced.ts';
import type { KnownPerson, Person } from './people.ts';

/** What the user has told of somebody, in chats and in "About you". */

const MOST_NOTES = 20;
/** Who is named once may never come up again. */
const FEWEST_TIMES = 2;
/** So many of the last notes show whom somebody speaks of. */
const MOST_READ = 200;

/** Begins the names of what holds for less than good, and makes nobody matter. */
const NEWS = 'news/';

const BIRTHDAY = 'birthday/';

/** Somebody who may not be known by more than their name yet. */
type Named = Pick<KnownPerson, 'account' | 'id' | 'name'>;

type Sources = Pick<ServiceContext, 'people' | 'chats' | 'aboutYou' | 'transcripts'>;

/** By which the user means that person and nobody else they know. */
function namesFor(person: Named, { people }: Sources): string[] {
  const [first = ''] = person.name.split(/\s+/);
  const own = [person.name, ...people.aliases(person)];
  const isShared = people.names(person.account).some((name) => !own.includes(name) && fold(name).split(/\s+/, 1)[0] === fold(first));
  return [...new Set(isShared ? own : [...own, first])];
}

/** Few write with capitals, but not every wren is a Wren. */
const AS_THING = /(?<!\p{L})(?:an?|the|some|any|no|my|our|your|his|her|their|this|that|these|in|last|next|every|each|of) (?=\p{Ll})/giu;
const SHORTEST_PLAIN = 5;

/** The words of a text between spaces, "Anna's" as "Anna" */
const spaced = (text: string): string => ` ${(text.replace(/['’]s(?!\p{L})/gu, '').match(/[\p{L}-]+/gu) ?? []).join(' ')} `;

/** Whether a note of the user's names somebody. "Will" and "May" have to stand with their other names. */
export function isTalkedAbout(person: KnownPerson, sources: Sources): boolean {
  const names = namesFor(person, sources).filter((name) => !isMostSpoken(name));
  const notes = notesOn(person.account, names, sources).map(({ text }) => spaced(ownPartOf(text)));
  return names.some((name) => {
    // "Non" is no Non.
    const isPlain = isFirstName(name) || name.length >= SHORTEST_PLAIN;
    const inPlain = (text: string) => fold(isFirstName(name) ? text : text.replace(AS_THING, '$&@ ')).includes(fold(spaced(name)));
    return notes.some((text) => text.includes(spaced(name)) || (isPlain && inPlain(text)));
  });
}

/** A relative who goes by a first name may be somebody else than a guest with a surname, unless that is the user's. */
function isRelative(person: Named, { relation, name }: Relative, sources: Sources): boolean {
  const names = namesFor(person, sources).map(fold);
  if (!names.includes(fold(name))) return false;
  const surname = (full: string) => fold(full).split(/\s+/).slice(1).at(-1);
  const isCalledSo = [person.name, ...sources.people.aliases(person)].map(fold).includes(fold(name));
  const own = surname(sources.people.nameOfUser(person.account));
  const isSameFamily = own !== undefined && surname(person.name) === own;
  // Hardly anybody knows two who are called Zoltan.
  return isCalledSo || !isKin(relation) || isSameFamily || !isFirstName(name);
}

/** What somebody is to the user, as "About you" or a note has it: "sister" */
export function relationOf(person: KnownPerson, sources: Sources): string | undefined {
  const known = relativesOf(person.account, sources).find((relative) => isRelative(person, relative, sources))?.relation;
  if (known) return known;
  const names = namesFor(person, sources);
  for (const { text } of notesOn(person.account, names, sources)) {
    const relation = relationSaidIn(person, names, text, sources);
    if (relation) return relation;
  }
  return undefined;
}

/** What the user's own words call somebody. */
function relationSaidIn(person: Named, names: readonly string[], text: string, sources: Sources): string | undefined {
  const relation = isInOwnWords(text) ? relationToldIn(names, sentencesOf(text).flatMap(inSmallLetters)) : undefined;
  const name = names.find((each) => !each.includes(' ')) ?? person.name;
  return relation && isRelative(person, { relation, name }, sources) ? relation : undefined;
}

const notesOn = (account: number, names: readonly string[], { chats }: Sources): Note[] =>
  chats.messages.search(
    account,
    names.flatMap((name) => name.split(/\s+/)),
    MOST_NOTES,
  );

/** "Forget that Ida is my sister" doesn't tell it anew. */
const TO_FORGET = /^(?:forget|delete|remove|erase)(?!\p{L})/iu;

/** Whether a message tells of somebody what is worth knowing later, whatever it asks besides: "Ida turns 40 on Friday. Any ideas?" */
export function tellsOfSomebody(
  account: number,
  { text, createAt }: Pick<ChatMessage, 'text' | 'createAt'>,
  { people }: Pick<Sources, 'people'>,
): boolean {
  if (!isInOwnWords(text)) return false;
  const sentences = standingIn(sentencesOf(text).flatMap(inSmallLetters)).filter((sentence) => !TO_FORGET.test(withoutLead(sentence)));
  const known = new Set(people.names(account).map((name) => fold(name).split(/\s+/, 1)[0]));
  const words = new Set(
    spaced(text)
      .split(' ')
      .flatMap((word) => [word, word.replace(/s$/, '')]),
  );
  const isOfBirthday = /birthday|bday|turn|\d/i.test(text);
  return [...words].some((name) => {
    if (!name || isMostSpoken(name) || isDateWord(name) || isRelation(name)) return false;
    const names = [name];
    // Only people have birthdays.
    if (isOfBirthday && birthdayToldIn(names, sentences, createAt)) return true;
    const isKnown = isFirstName(name) || known.has(fold(name));
    return isKnown && (jobToldIn(names, sentences) ?? relationToldIn(names, sentences)) !== undefined;
  });
}

const relativesOf = (account: number, { aboutYou }: Sources): Relative[] =>
  aboutYou.facts(account).flatMap(({ text }) => relativeIn(text) ?? []);

function isNamedOften(account: number, name: string, { chats, transcripts }: Sources): boolean {
  const notes = chats.messages.search(account, [name], FEWEST_TIMES);
  const sessions = new Set(transcripts.search(account, [name], MOST_NOTES).map(({ chat }) => chat));
  return notes.length + sessions.size >= FEWEST_TIMES;
}

/** Whether somebody else goes by a first name, whom a calendar or a call knows by their whole one. */
function isAnother(account: number, name: string, { people }: Sources): boolean {
  const known = people.called(account, [name]);
  if (known?.is_self === 1) return true;
  const isOther = (person: Pick<Person, 'name'>) => fold(person.name) !== fold(name);
  const longer = people.names(account).filter((each) => fold(each).startsWith(`${fold(name)} `));
  return (known !== undefined && isOther(known)) || longer.some((each) => people.namesakes(account, each).some(isOther));
}

const CALLS_FAMILY = /(?<!\p{L})(?:my|our) \p{L}/iu;

const isName = (word: string): boolean => !isMostSpoken(word) && !isDateWord(word) && (isFirstName(word) || /^\p{Lu}\p{Ll}/u.test(word));

/** Whether the user's notes name somebody again and again, and say something of them that holds for good. */
function isToldOften(account: number, name: string, notes: readonly Note[], sources: Sources): boolean {
  const own = notes.map(({ text }) => ownPartOf(text));
  const isSurelyName = isFirstName(name) || own.some((text) => familyNamedIn(text).includes(name));
  const named = new RegExp(`(?<!\\p{L})${name}(?!\\p{L})`, isSurelyName ? 'iu' : 'u');
  const texts = own.filter((text) => named.test(text));
  if (texts.length < FEWEST_TIMES || !(isSurelyName || isSomebody(name, texts)) || isAnother(account, name, sources)) return false;
  const isOfPet = relativesOf(account, sources).some((relative) => isPet(relative.relation) && relative.name === name);
  return !isOfPet && toldOf({ account, id: 0, name }, sources, notes).some(({ ref }) => !ref.startsWith(NEWS));
}

/** Whether a relative is somebody whom a calendar or a call knows by their whole name, or the user. */
function isKnownInFull(account: number, relative: Relative, sources: Sources): boolean {
  const known = sources.people.called(account, [relative.name]);
  if (!known || fold(known.name) === fold(relative.name)) return false;
  return known.is_self === 1 || isRelative({ ...known, account }, relative, sources);
}

/** Family matters from the first word on. */
const isCloseRelative = (account: number, relative: Relative, sources: Sources): boolean =>
  isKin(relative.relation)
    ? !isKnownInFull(account, relative, sources)
    : !isPet(relative.relation) && !isAnother(account, relative.name, sources) && isNamedOften(account, relative.name, sources);

/** Whether one of the user's notes calls somebody their family. */
const isToldAsFamily = (account: number, name: string, notes: readonly Note[], sources: Sources): boolean =>
  notes.some(({ text }) => {
    const relation = CALLS_FAMILY.test(text) ? relationSaidIn({ account, id: 0, name }, [name], text, sources) : undefined;
    return relation !== undefined && isFamily(relation) && !isKnownInFull(account, { relation, name }, sources);
  });

function isToldClose(account: number, name: string, sources: Sources): boolean {
  const notes = isName(name) ? notesOn(account, [name], sources) : [];
  return isToldAsFamily(account, name, notes, sources) || isToldOften(account, name, notes, sources);
}

/** The user's family, and whom else they have named more than once and told something of. */
export function closestTo(account: number, sources: Sources): string[] {
  const close = relativesOf(account, sources).filter((relative) => isCloseRelative(account, relative, sources));
  const notes = sources.chats.messages.notes(account, MOST_READ).map(({ text }) => ownPartOf(text));
  const named = new Set(notes.flatMap((text) => [...spaced(text).split(' ').filter(isName).map(capitalized), ...familyNamedIn(text)]));
  return [...new Set([...close.map(({ name }) => name), ...[...named].filter((name) => isToldClose(account, name, sources))])];
}

export function isClose({ account, ...person }: KnownPerson, sources: Sources): boolean {
  const names = [person.name, ...sources.people.aliases(person)];
  const isCalledSo = ({ name }: Relative) => names.some((each) => fold(each) === fold(name));
  const relatives = relativesOf(account, sources).filter(isCalledSo);
  return (
    relatives.some((relative) => isCloseRelative(account, relative, sources)) ||
    names.some((name) => /^\p{L}+$/u.test(name) && isToldClose(account, name, sources))
  );
}

interface ToldOf {
  readonly ref: string;
  readonly text: string;
  readonly date: number;
}

/** "Ida passed her exam. She's studying medicine": only she can be meant. */
function saidNext(names: readonly string[], before = '', sentence: string): string | undefined {
  const others = (before.match(/(?<=\s)\p{Lu}\p{L}+/gu) ?? []).filter((word) => isFirstName(word) && !names.includes(word));
  const about = fold(before).replace(/^(?:my|our) \p{L}+ /u, '');
  const isOfThem =
    others.length === 0 && names.some((name) => fold(before).startsWith(`${fold(name)} `) || about.startsWith(`${fold(name)} `));
  return isOfThem ? saidOf(['he', 'she'], sentence.replace(/^(s?he)['’]s /iu, '$1 is ')) : undefined;
}

/** What the user has said outright of somebody in chats, word for word, or whose relative they are. */
function quotesOf(
  person: Named,
  names: readonly string[],
  notes: readonly Note[],
  sources: Sources,
): (ToldOf & { readonly message: string })[] {
  const { chats } = sources;
  return notes.flatMap(({ messageId, text, createdAt }) => {
    const told = { id: messageId, text, createAt: createdAt };
    if (!isInOwnWords(text) || correctionsOf(person.account, told, chats.messages).length > 0) return [];
    const standing = standingIn(sentencesOf(text).flatMap(inSmallLetters));
    const sentences = standing.filter((sentence) => {
      const since = saidSince(person.account, sentence, createdAt, chats.messages);
      return insteadByNow(sentence, since) === undefined && !isDoubtedByNow(sentence, since);
    });
    const said = sentences.flatMap((sentence, at) => {
      const quote = saidOf(names, sentence) ?? saidNext(names, sentences[at - 1], sentence);
      return quote ? `“${quote}”` : (relationIn(names, sentence) ?? []);
    });
    const relation = relationSaidIn(person, names, text, sources);
    const birthday = birthdayToldIn(names, sentences, createdAt);
    const quote = said[0] ?? jobToldIn(names, sentences) ?? originToldIn(names, standing);
    const news = quote ? undefined : newsToldIn(names, sentences);
    const of = { date: createdAt, message: messageId };
    return [
      ...(quote ? [{ ...of, ref: `said/${messageId}`, text: quote }] : []),
      ...(news ? [{ ...of, ref: `${NEWS}${messageId}`, text: news }] : []),
      ...(birthday ? [{ ...of, ref: `${BIRTHDAY}${messageId}`, text: birthday }] : []),
      ...(relation ? [{ ...of, ref: `relation/${relation}`, text: `Your ${relation}` }] : []),
    ];
  });
}

/** Who they are to the user, what the user wanted remembered of them, and what they have said of them. */
export function toldOf(person: Named, sources: Sources, found?: readonly Note[]): ToldOf[] {
  const names = namesFor(person, sources);
  const notes = found ?? notesOn(person.account, names, sources);
  const facts = sources.aboutYou.facts(person.account);
  const known = facts.flatMap(({ id, text, date, message }) => {
    const relative = relativeIn(text);
    const isOfThem = relative !== undefined && isRelative(person, relative, sources);
    const isAbout = names.some((name) => fold(text).startsWith(`${fold(name)} `));
    // "My sister Ida can't eat sesame" says more than whose sister she is.
    const isOnlyNamed = isOfThem && /(?:called|named|name(?: is|['’]s)) \p{L}+[.!]*$/iu.test(text);
    const told = isOnlyNamed ? `Your ${relative.relation}` : isOfThem ? `“${text}”` : text;
    return isOfThem || isAbout ? [{ ref: `about/${id}`, text: told, date, message, isAbout: isAbout || (isOfThem && !isOnlyNamed) }] : [];
  });
  const quotes = quotesOf(person, names, notes, sources).filter(
    (quote) => !known.some(({ message, isAbout }) => isAbout && message.split(' ').includes(quote.message)),
  );
  const all = [...quotes, ...known];
  // Who is called "my husband" again and again is so once.
  const isFirst = ({ text }: Pick<ToldOf, 'text'>, at: number) => all.findIndex((other) => other.text === text) === at;
  return all.filter(isFirst).map(({ ref, text, date }) => ({ ref, text, date }));
}
