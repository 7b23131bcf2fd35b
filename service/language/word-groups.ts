import lists from './word-groups.txt?raw';

/** English words that stand among the same others, a group on each line: what is learned of "varnish" holds for "glue" as well. */

let groups: ReadonlyMap<string, number> | undefined;

function readGroups(): ReadonlyMap<string, number> {
  const lines = lists.trimEnd().split('\n');
  return new Map(lines.flatMap((line, group) => line.split(' ').map((word) => [word, group] as const)));
}

/** The group of a word in small letters. Undefined for names, slips and rare words. */
export function groupOf(word: string): number | undefined {
  groups ??= readGroups();
  return groups.get(word);
}
