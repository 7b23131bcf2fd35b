import { withRelated } from '../../language/language.ts';

/** What is found by the words themselves, and then by others that a text could use in their place: these must not take its room. */
export function withOtherWords<T extends object>(words: readonly string[], search: (words: readonly string[]) => readonly T[]): T[] {
  const found = new Map<string, T>();
  for (const each of [...search(words), ...search(withRelated(words))]) found.set(JSON.stringify(each), each);
  return [...found.values()];
}
