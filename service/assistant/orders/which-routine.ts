import type { RoutineEntry } from '../../../common/services/routine/routine.ts';
import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { wordsIn } from '../../language/language.ts';
import { holds } from '../../language/phrases.ts';
import { routineIn } from '../../routines/routine-card.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { namePattern } from './ask-routine.ts';

/** Finds the routines that an order to change or remove something is about. What names one touches no to-do. */

const ROUTINE = holds('routine/routines');
const POINTING = holds('it, this, that');
/** "Delete it", where "it" stands for a name: "Delete the call to Contoso" is about no routine of that name. */
const NOTHING_ELSE = /^(?:\p{L}+|get rid of|throw (?:away|out)) it(?: away| out)?[\s.!]*$/iu;
const LAST_MESSAGES = 10;

/** The one whose chat it is, or that the chat has shown last. Where to-dos came after it, "it" is one of these. */
function pointedAt({ question: { chat, message }, account }: Request, { chats, routines }: Sources, isSaid: boolean): RoutineEntry[] {
  const cards = chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).flatMap(({ cardsJson }) => cardsJson);
  const last = cards.find((card) => routineIn(card) !== undefined || (!isSaid && card.includes('TodoCard')));
  const shown = last === undefined ? chat.routine_id : (routineIn(last) ?? '');
  const routine = routines.find(account, (isSaid && chat.routine_id) || shown);
  return routine && routine.status !== 'closed' ? [routine] : [];
}

export interface Meant {
  readonly routines: readonly RoutineEntry[];
  /** All of these are meant, and not one of them. */
  readonly isEach: boolean;
}

const oneOf = (routines: readonly RoutineEntry[]): Meant => ({ routines, isEach: false });

/** Those whose names a sentence holds. "The morning brief" names no "Brief". */
function namedIn(sentence: string, known: readonly RoutineEntry[]): RoutineEntry[] {
  let rest = sentence;
  const names = [...new Set(known.map(({ name }) => name))].toSorted((one, other) => other.length - one.length);
  const named = names.filter((name) => {
    const before = rest;
    rest = rest.replace(namePattern({ name }), 'it');
    return rest !== before;
  });
  return known.filter(({ name }) => named.includes(name));
}

/** `undefined` where the order is about something else. */
export function meantRoutines(request: Request, sources: Sources): Meant | undefined {
  const { account, wanted } = request;
  const { aim, kind, sentence, want } = wanted;
  if (!aim || sentence.length > LONGEST_SENTENCE) return undefined;
  const own = sources.routines.list(account).filter(({ status }) => status !== 'draft');
  const isSaid = ROUTINE.test(sentence);
  const todos = sources.todos.open(account).map(({ content }) => content.toLowerCase());
  const isOnlyNamed = (routine: RoutineEntry) =>
    want === 'remove' &&
    !routine.isBuiltin &&
    NOTHING_ELSE.test(sentence.replace(namePattern(routine), 'it')) &&
    !todos.includes(routine.name.toLowerCase());
  const named = namedIn(sentence, own).filter((routine) => isSaid || isOnlyNamed(routine));
  if (named.length > 0) return { routines: named, isEach: new Set(named.map(({ name }) => name)).size === named.length };

  const words = aim.words.filter((word) => !ROUTINE.test(word));
  if (!isSaid) {
    const isPointing = words.length === 0 && !aim.isAll && aim.place === undefined && kind === undefined && POINTING.test(sentence);
    const [routine] = isPointing ? pointedAt(request, sources, false) : [];
    return routine && oneOf([routine]);
  }
  // "Tick off the morning routine" may be something to do.
  if (kind === 'to-do' || todos.some((todo) => ROUTINE.test(todo) && wordsIn(todo, words).length === words.length)) return undefined;
  if (words.length === 0) return aim.isAll ? { routines: own, isEach: true } : oneOf(pointedAt(request, sources, true));
  return oneOf(own.filter(({ name }) => wordsIn(name, words).length === words.length));
}
