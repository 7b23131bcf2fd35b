import type { FileListItem } from '../file-list.ts';

type Row = Pick<FileListItem, 'id' | 'changedAt'>;

/**
 * What stands behind the first page of a list, once that page has been read anew: the rows that it has pushed out, then those of
 * the `further` pages. Nothing when so much is new that some of it may lie between the two.
 */
export function rowsBehind<R extends Row>(first: readonly R[], before: readonly R[], further: readonly R[]): readonly R[] | undefined {
  const current = new Map(first.map(({ id, changedAt }) => [id, changedAt]));
  const listed = [...before, ...further];
  const lastUnmoved = listed.findLastIndex(({ id, changedAt }) => current.get(id) === changedAt);
  if (lastUnmoved < 0) {
    const known = new Set(listed.map(({ id }) => id));
    if (first.some(({ id }) => !known.has(id))) return undefined;
  }
  // A row that is missing further up isn't there any more.
  const pushedOut = before.slice(lastUnmoved + 1).filter(({ id }) => !current.has(id));
  return pushedOut.length > 0 ? [...pushedOut, ...further] : further;
}
