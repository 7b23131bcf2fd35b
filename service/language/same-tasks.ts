import type { LanguageReader, ReadWord } from './reader.ts';
import { isTelling, LEAD, LEAD_WORDS } from './what-is-meant.ts';

/** People say twice what they mean to do, and in other words. */

/** Verbs that can stand for each other when people come back to what they have promised. The first ones stand for all. */
const ANY_VERB = new Set(['do', 'get', 'take', 'make', 'have', 'handle', 'finish']);
const SAME_VERBS = [
  ['write', 'draft', 'prepare'],
  ['call', 'phone', 'ring'],
  ['send', 'mail', 'email', 'give', 'forward'],
  ['buy', 'order', 'book', 'reserve'],
  ['fix', 'repair', 'solve'],
  ['check', 'review', 'read'],
  ['find', 'look', 'search'],
];

interface Gist {
  readonly verb: string;
  readonly things: ReadonlySet<string>;
}

const gistOf = (read: readonly ReadWord[]): Gist => {
  const [verb, ...rest] = read.slice(LEAD_WORDS);
  return { verb: verb?.base.toLowerCase() ?? '', things: new Set(rest.filter(isTelling).map(({ base }) => base.toLowerCase())) };
};

/** "Buy the tickets for all of us" and "get the tickets" are one thing to do. */
function isSame(one: Gist, other: Gist): boolean {
  const isSameVerb =
    one.verb === other.verb ||
    ANY_VERB.has(one.verb) ||
    ANY_VERB.has(other.verb) ||
    SAME_VERBS.some((verbs) => verbs.includes(one.verb) && verbs.includes(other.verb));
  const [few, many] = one.things.size < other.things.size ? [one.things, other.things] : [other.things, one.things];
  return isSameVerb && few.size > 0 && [...few].every((thing) => many.has(thing));
}

/** Those of the tasks that are not among the known ones, each once. */
export async function newTasks<T extends { readonly task: string }>(
  tasks: readonly T[],
  known: readonly string[],
  reader: Pick<LanguageReader, 'read'>,
): Promise<T[]> {
  if (tasks.length === 0) return [];
  const read = await reader.read([...known, ...tasks.map(({ task }) => task)].map((task) => LEAD + task));
  const gists = read.map(gistOf);
  const all = [...known, ...tasks.map(({ task }) => task)];
  return tasks.filter((_, place) => {
    const at = known.length + place;
    return !gists.slice(0, at).some((gist, earlier) => all[earlier] === all[at] || isSame(gist, gists[at] as Gist));
  });
}
