import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { isQuestion, wordsOf } from '../../language/language.ts';
import { splitTime } from '../../language/moments.ts';
import { isEnglish } from '../new-todos/read-new-todo.ts';
import { wishesIn } from '../new-todos/wishes-in.ts';
import { isForMachine, isInPlaceOfUser } from '../orders/beyond.ts';
import { type Asked, withKnownDay } from '../orders/known-days.ts';
import { bestNamed } from '../said-of-todos/read-said.ts';
import type { Sources } from '../searches/searches.ts';
import type { Want, Wanted } from '../wanted.ts';
import { likelyNew } from './read-new.ts';

/** Above, something is put on the list whatever else the patterns took the message for. */
const SURE = 0.7;
/** Above, the user is asked whether it is to be put there. */
const PERHAPS = 0.35;
/** Below, nothing is that the user hasn't plainly ordered. */
const SURELY_NOT = 0.02;

/** What else a message may be that puts something on the list without a word of it. */
const OPEN: ReadonlySet<Want> = new Set<Want>(['do', 'tell', 'chat']);

/** "Print the packing list, I have to leave at 2": why it is asked isn't to be done. */
const HURRIED = /[,;–-] (?:because |as |since )?(?:i|we)(?: have to|['’]ve got to| need to| must) /i;

/** "Tomorrow, please" and "Remind me again at ten" say when, but not what. */
const namesNothing = (sentence: string) => wordsOf(splitTime(sentence)?.rest ?? sentence).length === 0;

/** What a request wants that puts something new on the list, however it says so; or what it was read for before. */
export async function withNewTodo(text: string, wanted: Wanted, asked: Asked & { message: string }, sources: Sources): Promise<Wanted> {
  const { want, kind, sentence, aim } = wanted;
  // "Take the milk off my list" begins nothing, whether or not the milk is still there.
  const isOffList = want === 'remove' && kind === 'to-do';
  const isRepeated = want === 'change' && sentence.startsWith('repeat ');
  const isOrdered = isOffList || isRepeated || (want === 'add' && !wanted.wishes?.every(({ isPlan }) => isPlan));
  if (text.length > LONGEST_SENTENCE || isOrdered || (aim?.chosen && !wanted.isUnsure) || (namesNothing(sentence) && !aim?.beside.length))
    return wanted;
  const message = asked.message.length > LONGEST_SENTENCE ? text : asked.message;
  const open = sources.todos.open(asked.account).map(({ content }) => content);
  const [read = [], whole = []] = await sources.reader.read(message === text ? [text] : [text, message]);
  if (!isEnglish(read)) return wanted;
  const likely = likelyNew(text, bestNamed(text, open)?.content, read);
  if (likely < SURELY_NOT) {
    const told = isQuestion(text) ? 'find' : 'tell';
    return want === 'add' ? { want: told, sentence, isNote: told === 'tell', isNothingNew: true } : { ...wanted, isNothingNew: true };
  }
  // "Switch on my out of office until Monday" is asked of Zelu, which can't.
  const isForZelu = want === 'do' && (isForMachine(sentence) || isInPlaceOfUser(sentence));
  const isHurried = (want === 'do' || want === 'find') && HURRIED.test(text);
  if (want === 'add' || likely < PERHAPS || isForZelu || isHurried) return wanted;
  // "Ring the garage and move my appointment" is, too, though its first half alone could be a to-do.
  const isSure = likely >= SURE && (message === text || likelyNew(message, bestNamed(message, open)?.content, whole) >= SURE);
  if (!isSure && !OPEN.has(want)) return wanted;
  const wishes = await wishesIn(withKnownDay(text, asked, sources) ?? text, sources.reader);
  return isSure ? { want: 'add', kind: 'to-do', sentence: text, isNote: false, wishes } : { ...wanted, perhaps: wishes };
}
