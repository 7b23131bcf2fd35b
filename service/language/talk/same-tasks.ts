import type { LanguageReader, ReadWord } from '../reader.ts';
import { isTelling, LEAD, LEAD_WORDS, place } from '../what-is-meant.ts';
import { splitExplanation } from './explained-by.ts';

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

/** "Text Denise" after "check with Denise" is one thing to do, unless both say about what. */
const SAYS_TO = new Set(['ask', 'tell', 'call', 'phone', 'ring', 'text', 'email', 'message', 'write', 'talk', 'speak', 'check', 'catch']);

interface Gist {
  readonly verb: string;
  readonly things: ReadonlySet<string>;
  /** Whether they are more than names: much can be done for one person. */
  readonly hasThing: boolean;
  /** The words that explain it, where it needs some. */
  readonly explanation?: string;
}

/** One of the things that a task joins: "write the contract and call the candidate". */
interface Part {
  readonly text: string;
  readonly gist: Gist;
}

const gistOf = ([verb, ...rest]: readonly ReadWord[]): Gist => {
  const things = rest.filter(isTelling);
  return {
    verb: verb?.base.toLowerCase() ?? '',
    things: new Set(things.map(({ base }) => base.toLowerCase())),
    hasThing: things.some(({ text }) => !/^\p{Lu}/u.test(text)),
  };
};

function partsOf(task: string, read: readonly ReadWord[]): Part[] {
  const words = place(LEAD + task, read).slice(LEAD_WORDS);
  const [own, explanation] = splitExplanation(task);
  if (explanation) {
    // What explains it is no other thing to do, and tells only of "Do that" what it is.
    const alone = words.filter(({ end }) => end <= LEAD.length + own.length);
    return [{ text: task, gist: { ...gistOf(alone.some(isTelling) ? alone : words), explanation } }];
  }
  // "Call Maria and tell her the news" is one thing: alone, its end wouldn't say who she is.
  const isBorder = (at: number) => {
    const rest = words.slice(at + 1);
    return words[at]?.text === 'and' && rest[0]?.kind === 'VERB' && rest.some(isTelling) && !rest.some(({ kind }) => kind === 'PRON');
  };
  const borders = [-1, ...words.flatMap((_, at) => (isBorder(at) ? [at] : [])), words.length];
  return borders.slice(1).map((end, index) => {
    const part = words.slice((borders[index] ?? 0) + 1, end);
    return { text: (LEAD + task).slice(part[0]?.start, part.at(-1)?.end), gist: gistOf(part) };
  });
}

/** "Buy the tickets for all of us" and "get the tickets" are one thing to do. */
function isSame(one: Gist, other: Gist): boolean {
  // "I'd ask them." "I'll write to them tomorrow."
  if (one.explanation && one.explanation === other.explanation && SAYS_TO.has(one.verb) && SAYS_TO.has(other.verb)) return true;
  const isSameVerb =
    one.verb === other.verb ||
    (one.hasThing && other.hasThing && (ANY_VERB.has(one.verb) || ANY_VERB.has(other.verb))) ||
    (!(one.hasThing && other.hasThing) && SAYS_TO.has(one.verb) && SAYS_TO.has(other.verb)) ||
    SAME_VERBS.some((verbs) => verbs.includes(one.verb) && verbs.includes(other.verb));
  const [few, many] = one.things.size < other.things.size ? [one.things, other.things] : [other.things, one.things];
  return isSameVerb && few.size > 0 && [...few].every((thing) => many.has(thing));
}

/** Those of the tasks that are not among the known ones, each once, and without what of them is known. */
export async function newTasks<T extends { readonly task: string }>(
  tasks: readonly T[],
  known: readonly string[],
  reader: Pick<LanguageReader, 'read'>,
): Promise<T[]> {
  if (tasks.length === 0) return [];
  const all = [...known, ...tasks.map(({ task }) => task)];
  const read = await reader.read(all.map((task) => LEAD + task));
  const parts = all.map((task, at) => partsOf(task, read[at] ?? []));
  const earlier = parts.slice(0, known.length).flat();
  return tasks.flatMap((each, place) => {
    const at = known.length + place;
    const own = parts[at] ?? [];
    const left = own.filter(({ gist }) => !earlier.some((part) => isSame(part.gist, gist)));
    earlier.push(...own);
    if (left.length === 0 || all.indexOf(each.task) < at) return [];
    return left.length === own.length ? each : { ...each, task: left.map(({ text }) => text).join(' and ') };
  });
}
