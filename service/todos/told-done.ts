import type { ServiceContext } from '../context.ts';
import { sentencesOf, wordsIn } from '../language/language.ts';
import type { LanguageReader, ReadWord } from '../language/reader.ts';
import { withoutTime } from '../language/talk/taken-on.ts';
import { LEAD, LEAD_WORDS } from '../language/what-is-meant.ts';
import { isDateWord } from '../language/when.ts';
import { OWNER } from './each-once.ts';

/**
 * Finds out what needn't be told any more, as the user has said since that it is done, or has come: "Site diary's written", "Aylin has
 * sent me the new schedule". Whoever is reminded of that all the same stops reading.
 */

/** A deed is done where somebody says that they did it. What was promised can also simply have come. */
export type Kind = 'deed' | 'promise';

const CLAUSES = /[,;:–—]\s+|\s+-\s+|\s+(?:and|but)\s+/u;
const OPEN =
  /n['’]t\b|\b(?:not|no|never|nothing|without|only|half (?:of|the|an?|my|our)|almost|nearly|since|if|will|shall|should|must|going to|promised|wants?|wanted|forgot|forgotten)\b|['’]ll\b|\?/iu;
const RELIEVED = /\b(?:don['’]t|do not|needn['’]t|no longer) (?:have|need)(?: to)?\b|\bno need\b/iu;
const FINISHED = /\b(?:done|finished|completed|sorted|ready|settled|ticked)\b/iu;
const ARRIVED =
  /\b(?:came|come|arrived|got|received|brought|delivered|handed|gave|given|sent|went|posted|signed|approved)\b|(?:\b(?:is|are)|['’](?:s|re)) (?:(?:here|there|in|out|back)(?=\W*$| (?:to|now|already|too|again)\b)|with (?=\p{Lu}))|\b(?:has|have|['’]ve got) (?:his|her|their|the|all|them)\b/u;

/** They say how much of a thing. */
const MEASURES = /^(?:rest|lot|half|bit|couple|copy|pair)s?$/i;
const isThing = ({ kind, text }: ReadWord) => (kind === 'NOUN' || kind === 'PROPN') && !MEASURES.test(text) && !isDateWord(text);

interface Wanted {
  readonly verb: string;
  /** "Schedule", of "get the new schedule to me". */
  readonly head: string;
  readonly isPerson: boolean;
  readonly things: readonly string[];
}

async function readAll(tasks: readonly { readonly task: string }[], reader: Pick<LanguageReader, 'read'>): Promise<(Wanted | undefined)[]> {
  const read = await reader.read(tasks.map(({ task }) => LEAD + withoutTime(task.charAt(0).toLowerCase() + task.slice(1))));
  return read.map((words) => readWanted(words.slice(LEAD_WORDS)));
}

function readWanted([verb, ...rest]: readonly ReadWord[]): Wanted | undefined {
  const words = verb?.kind === 'VERB' ? rest : [...(verb ? [verb] : []), ...rest];
  // "Send Carola the dates"
  const isOfKind = (wanted: ReadWord['kind']) => words.findIndex((word) => isThing(word) && word.kind === wanted);
  const kind = isOfKind('NOUN') < 0 ? 'PROPN' : 'NOUN';
  const first = isOfKind(kind);
  const length = words.slice(first).findIndex((word) => !isThing(word) || word.kind !== kind);
  const head = words[length < 0 ? words.length - 1 : first + length - 1];
  if (first < 0 || !head) return undefined;
  return {
    verb: verb?.kind === 'VERB' ? verb.base.toLowerCase() : '',
    head: head.text,
    isPerson: kind === 'PROPN',
    things: words.filter(isThing).map(({ text }) => text),
  };
}

/** Whether a clause names the thing, and not another one that only shares a word with it. */
function names(clause: string, read: readonly ReadWord[], { head, things }: Wanted): boolean {
  if (wordsIn(clause, [head], false).length === 0) return false;
  const isOther = ({ kind, text }: ReadWord) =>
    kind === 'NOUN' && !isDateWord(text) && wordsIn(things.join(' '), [text], false).length === 0;
  return wordsIn(clause, things, false).length * 2 >= things.length || !read.some(isOther);
}

/** "Wrote", of "write" */
const isPast = ({ kind, text, base }: ReadWord) =>
  (kind === 'VERB' || kind === 'ADJ') && text.toLowerCase() !== base.toLowerCase() && !/(?:ing|s)$/i.test(text);

function isOver(clause: string, read: readonly ReadWord[], { verb, isPerson }: Wanted, kind: Kind): boolean {
  if (OPEN.test(clause)) return false;
  const did = read.filter(isPast);
  if (did.some(({ base }) => base.toLowerCase() === verb)) return true;
  // "Maria is done" says nothing of whether she was called.
  if (isPerson) return false;
  return FINISHED.test(clause) || (kind === 'promise' && ARRIVED.test(clause)) || (verb === '' && did.length > 0);
}

/** Whoever told more since then told little of each. */
const MOST_NOTES = 100;

/** What the user has told since a moment, in seconds. */
export const toldSince = (account: number, since: number, { chats }: Pick<ServiceContext, 'chats'>): string[] =>
  chats.messages.notes(account, MOST_NOTES, since).map(({ text }) => text);

/** "Put the papers for the office in my bag" is about papers. */
const BEHIND_OBJECT = /:|(?<=\S \S+) (?:about|for|from|in|of|on|to|with) /u;

/** Those of the tasks that no to-do is about: "Guests' allergies" is what "give you the allergies" wants. */
export async function notListed<T extends { readonly task: string }>(
  tasks: readonly T[],
  todos: readonly string[],
  reader: Pick<LanguageReader, 'read'>,
): Promise<T[]> {
  if (tasks.length === 0 || todos.length === 0) return [...tasks];
  const wanted = await readAll(tasks, reader);
  const objects = todos.map((todo) => todo.split(BEHIND_OBJECT, 1)[0] ?? '');
  return tasks.filter((_, place) => {
    const { verb = '', head = '', isPerson = false } = wanted[place] ?? {};
    // Much can be done for one person.
    const telling = [head, ...(isPerson ? [verb] : [])].filter(Boolean);
    return !objects.some((object) => telling.length > 0 && wordsIn(object, telling, false).length === telling.length);
  });
}

/** Those of the tasks of which none of the notes says that they are done. */
export async function notToldDone<T extends { readonly task: string }>(
  tasks: readonly T[],
  notes: readonly string[],
  kind: Kind,
  reader: Pick<LanguageReader, 'read'>,
): Promise<T[]> {
  const sentences = notes.flatMap(sentencesOf);
  if (tasks.length === 0 || sentences.length === 0) return [...tasks];
  const clauses = sentences.flatMap((sentence) => sentence.split(CLAUSES).map((text) => ({ text, isRelieved: RELIEVED.test(sentence) })));
  const [wanted, told] = await Promise.all([readAll(tasks, reader), reader.read(clauses.map(({ text }) => text))]);
  return tasks.filter((_, place) => {
    const thing = wanted[place];
    const isDone = ({ text, isRelieved }: (typeof clauses)[number], at: number) =>
      thing !== undefined && names(text, told[at] ?? [], thing) && (isRelieved || isOver(text, told[at] ?? [], thing, kind));
    return !clauses.some(isDone);
  });
}

/** Among so many of the last to-dos are those that were ticked of late. */
const LAST_TODOS = 300;

/** Those of the promises that the user has neither ticked since then nor told to be done. */
export async function stillOpen<T extends { readonly task: string }>(
  promises: readonly T[],
  account: number,
  since: number,
  sources: Pick<ServiceContext, 'chats' | 'reader' | 'todos'>,
): Promise<T[]> {
  if (promises.length === 0) return [];
  const ticked = sources.todos
    .list(account, { limit: LAST_TODOS, offset: 0, order: 'created' })
    .flatMap(({ completed, content, updated_at }) => (completed && updated_at >= since ? content.replace(OWNER, '') : []));
  const left = await notListed(promises, ticked, sources.reader);
  return notToldDone(left, toldSince(account, since, sources), 'promise', sources.reader);
}
