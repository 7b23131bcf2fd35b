import type { ServiceContext } from '../context.ts';
import { fold } from '../language/stem.ts';
import { isMostSpoken } from '../listening/everyday-words.ts';
import { ownPartOf } from '../memory/own-words.ts';
import { readFact } from '../memory/personal-facts.ts';
import { isFirstName } from './first-names.ts';
import type { KnownPerson } from './people.ts';

/** What the user has told of somebody, in chats and in "About you". */

const MOST_NOTES = 20;

type Sources = Pick<ServiceContext, 'people' | 'chats' | 'aboutYou'>;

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

/** Who they are to the user, and what the user wanted remembered of them. */
export function toldOf(person: KnownPerson, sources: Sources): { readonly ref: string; readonly text: string; readonly date: number }[] {
  const facts = sources.aboutYou.facts(person.account);
  if (facts.length === 0) return [];
  const names = namesFor(person, sources).map(fold);
  return facts.flatMap(({ id, text, date }) => {
    const { tells, value = '' } = readFact(text) ?? {};
    const relation = tells && 'your' in tells ? /^(?<who>.+) is called /.exec(tells.your)?.groups?.who : undefined;
    const isRelative = relation !== undefined && names.includes(fold(value));
    const isAbout = names.some((name) => fold(text).startsWith(`${name} `));
    return isRelative || isAbout ? [{ ref: `about/${id}`, text: isRelative ? `Your ${relation}` : text, date }] : [];
  });
}
