import { wordsIn } from '../../language/language.ts';
import { sourceLine } from '../../language/source-line.ts';
import type { KnownPerson } from '../../people/people.ts';
import { personLink } from '../links.ts';
import type { Search, Sources } from './searches.ts';

const LIMIT = 30;
/** A first name can be that of many. */
const MOST_NAMED = 5;

const recordOf = ({ id }: KnownPerson) => `person/${id}`;

/** Those with a document whose names hold one of the words. */
function named(account: number, words: readonly string[], { people, personDocuments }: Pick<Sources, 'people' | 'personDocuments'>) {
  personDocuments.update(account);
  const found = words.flatMap((word) => people.search(account, word, LIMIT, null).people);
  const known = [...new Set(found.map(({ id }) => id))].flatMap((id) => people.details(account, id) ?? []);
  const isMeant = (person: KnownPerson) => wordsIn([person.name, ...people.aliases(person)].join(' '), words, false).length > 0;
  return known.filter((person) => person.is_listed && isMeant(person)).slice(0, MOST_NAMED);
}

/** What is known about the people whom the user meets: when that was, and what the user has written about them. */
export const searchPeople: Search = {
  name: 'search_people',
  place: '“People”',
  find: ({ account, words, now, timeZone, limit = LIMIT, since = 0 }, sources) => {
    const { personDocuments } = sources;
    const about = named(account, words, sources).flatMap((person) => {
      const { text } = personDocuments.portrait(person);
      const source = personLink(person);
      const finding = { source, subject: person.name, createdAt: person.met_at, record: recordOf(person) };
      const told = person.headline ? [{ ...finding, text: person.headline, isTold: true }] : [];
      // Whoever asks for news wants to know what was said there.
      return since > 0 ? told : [...told, { ...finding, isOfApps: true, text: text.replace('You met', () => `You met ${person.name}`) }];
    });
    const written = personDocuments.search(account, words, limit).map(({ person, text, date }) => {
      const source = sourceLine({ by: 'You', place: `about ${personLink(person)}`, at: date }, now, timeZone);
      return { text, subject: person.name, source, createdAt: date, record: recordOf(person), isTold: true };
    });
    return [...about, ...written].filter(({ text, createdAt }) => text !== '' && createdAt >= since).slice(0, limit);
  },
};
