import { isRecord } from './server/answers.ts';

/** What the assistant's loose records hold, read leniently: a value that can't be used is none. */

export type JsonRecord = Readonly<Record<string, unknown>>;

export { isRecord };

/** The text to show for a value; empty when there is nothing to show. */
export function cleanText(value: unknown): string {
  return typeof value === 'string' ? value.trim() : typeof value === 'number' && Number.isFinite(value) ? String(value) : '';
}

/** A text without the space around it; anything else is none, numbers too: as one, a long id would be another. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

/** A text of the assistant as the user reads it: it sometimes writes its own name small. */
export const displayText = (value: unknown): string => textOf(value).replace(/\bzelu\b/g, 'Zelu');

export const asNonEmptyString = (value: unknown): string | undefined => (typeof value === 'string' && value !== '' ? value : undefined);

export const asBoolean = (value: unknown): boolean | undefined => (typeof value === 'boolean' ? value : undefined);

export const asPositiveNumber = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : undefined;

export const asRecord = (value: unknown): JsonRecord | undefined => (isRecord(value) ? value : undefined);

/** What is no record counts as an empty one. */
export const recordOf = (value: unknown): JsonRecord => asRecord(value) ?? {};

/** One of the given words. */
export const asWord = <W extends string>(value: unknown, words: readonly W[]): W | undefined => words.find((word) => word === value);

/** What a table has for a word that the assistant wrote. */
export const lookUp = <T>(table: Readonly<Record<string, T>>, word: string): T | undefined =>
  Object.hasOwn(table, word) ? table[word] : undefined;

/** Nobody reads longer lists, and to draw one could keep the page from answering for minutes. */
const MAX_LIST_ENTRIES = 500;

export const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value.slice(0, MAX_LIST_ENTRIES) : []);

/** The elements that `read` can use; none when there are none. */
export function asList<T>(value: unknown, read: (element: unknown) => T | undefined): T[] | undefined {
  const elements = listOf(value)
    .map(read)
    .filter((element) => element !== undefined);
  return elements.length > 0 ? elements : undefined;
}

export const firstText = (record: JsonRecord, keys: readonly string[]): string => {
  for (const key of keys) {
    const text = cleanText(record[key]);
    if (text) return text;
  }
  return '';
};

/** A copy without the keys that hold nothing. */
export const withoutAbsent = <T extends object>(record: T): T =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;

/** What a JSON text holds; nothing where it is none. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export const parseRecord = (text: string): JsonRecord | undefined => asRecord(parseJson(text));
