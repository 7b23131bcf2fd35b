import { createLogger } from '../../common/logger.ts';
import type { ServiceContext } from '../context.ts';
import { fold } from '../language/stem.ts';
import { isDateWord } from '../language/when.ts';
import { migrate } from '../store.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE own_name (
    account INTEGER NOT NULL,
    name TEXT NOT NULL,
    PRIMARY KEY (account, name)
  ) STRICT, WITHOUT ROWID`,
];

/** With more of them, names are heard where nobody says them. */
const MOST_NAMES = 50;
const NOTES = 500;
/** A name with fewer syllables is too much like other words: "Saul", "so". */
const FEWEST_SYLLABLES = 2;
/** "Ma-ri-a". */
const SYLLABLE = /i(?=[aou])|[aeiouy]+/g;
const SILENT_END = /(?<=[^aeiouy])e$/;
/** Within a sentence, only names have capitals. */
const NAME = /(?<=\p{Ll},? )\p{Lu}\p{Ll}{3,}(?![\p{L}\p{N}@’'_-])/gu;
/** In other languages, all nouns may have them. */
const LEAST_ENGLISH = 0.6;

const countSyllables = (name: string): number => fold(name).replace(SILENT_END, '').match(SYLLABLE)?.length ?? 0;

type Sources = Pick<ServiceContext, 'store' | 'broker' | 'dictionary' | 'listenings' | 'chats' | 'todos' | 'reader'>;

/** The names in English texts that are no English words, those of the first texts first. */
async function namesIn(texts: readonly string[], reader: Pick<ServiceContext['reader'], 'read'>): Promise<string[]> {
  const found = texts.map((text) => ({ text: text.toLowerCase(), names: text.match(NAME) ?? [] })).filter(({ names }) => names.length > 0);
  const read = await reader.read(found.map(({ text }) => text));
  const names = found.flatMap(({ names }, at) => {
    const words = (read[at] ?? []).filter(({ text }) => /^\p{L}+$/u.test(text));
    const known = new Set(words.filter(({ isKnown }) => isKnown).map(({ text }) => text));
    if (words.filter(({ isKnown }) => isKnown).length < words.length * LEAST_ENGLISH) return [];
    return names.filter((name) => !known.has(name.toLowerCase()) && !isDateWord(name));
  });
  return [...new Set(names)];
}

/** Before each session, the dictionary gets the names that the user writes of. One that they delete doesn't come again. */
export function ownNames({ store, broker, dictionary, listenings, chats, todos, reader }: Sources): void {
  migrate(store, 'own names', MIGRATIONS);
  const seen = new Map<number, number>();

  const learn = async (account: number) => {
    const texts = [...todos.open(account).map(({ content }) => content), ...chats.messages.notes(account, NOTES).map(({ text }) => text)];
    const names = await namesIn(texts, reader);
    const known = new Set(store.prepare<[number], string>('SELECT name FROM own_name WHERE account = ?').pluck().all(account));
    const unlike = names.filter((name) => !known.has(name) && countSyllables(name) >= FEWEST_SYLLABLES);
    const added = unlike.slice(0, Math.max(0, MOST_NAMES - known.size));
    // The account may have been deleted meanwhile.
    if (added.length === 0 || !listenings.open(account)) return;
    const keep = store.prepare('INSERT INTO own_name VALUES (?, ?)');
    broker.commit(() => {
      for (const name of added) keep.run(account, name);
      dictionary.learn(account, added);
    });
  };

  listenings.onChange((account) => {
    const session = listenings.open(account);
    if (!session || seen.get(account) === session.id) return;
    seen.set(account, session.id);
    learn(account).catch((failure) => logger.warn(`The user's own names can't be learnt: ${(failure as Error).message}`));
  });
}
