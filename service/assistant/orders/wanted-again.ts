import { withoutLead } from '../../language/clauses.ts';
import { isQuestion } from '../../language/language.ts';
import type { LanguageReader, ReadWord } from '../../language/reader.ts';
import { readTimes } from '../../routines/read-times.ts';
import { BEGINNINGS } from '../request-words.ts';

/** Tells an order for a time that comes again from what only happens then: "The team meets every Monday". */

/** "I want to be told" and "I always forget it" ask for something, though "I swim" only tells. */
const WISH =
  /^(?:so |and )?(?:i|we)(?:['’](?:d|ve)| would| have)? (?:(?:really|always|usually|often|also|just|never|keep) )*(?:need|want|like to|like an?|love to|love an?|have to|got to|must|should|forget|forgetting)\b/i;
/** "Tell me when the bus leaves every day" asks for something that comes again, once. */
const ASKS_ONCE = /^(?:tell me |show me |find out )(?:when|where|who|why|how)\b/i;
const BETWEEN = /[.!?:;]+(?:\s+|$)|,\s+(?:so |and |but )?|\s+[-–—]\s+/;

/** So read, an order shows its verb: "water" alone could be a noun. */
const AS_WISH = 'I want to ';
const WISH_WORDS = 3;

const SUBJECTS: readonly string[] = ['i', 'we', 'you', 'they', 'he', 'she', 'it'];
const OBJECTS: readonly string[] = ['me', 'us', 'him', 'them'];
/** What says when, if or of what ends the clause itself: "Water the tomatoes before Anna comes". */
const LEADS_ON: readonly string[] = [
  ...['that', 'what', 'whatever', 'which', 'who', 'whether', 'if', 'when', 'before', 'after', 'until', 'while', 'because', 'as'],
];

const isThing = (word: ReadWord | undefined) => word?.kind === 'NOUN' || word?.kind === 'PROPN';
const isOwnForm = ({ text, base }: ReadWord) => text.toLowerCase() === base;

/** Whether a word says what somebody or something does: "sings", and "play" after "the kids". */
function isSaidOf(word: ReadWord | undefined, before: ReadWord | undefined, next: ReadWord | undefined): boolean {
  if (!word) return false;
  if (OBJECTS.includes(before?.text.toLowerCase() ?? '')) return false;
  if (word.kind === 'AUX') return true;
  const isPerson = before?.kind === 'PRON' && SUBJECTS.includes(before.text.toLowerCase());
  // "Anna visits her mother"
  const isAction = word.kind === 'VERB' || (isThing(word) && isThing(before) && (next?.kind === 'DET' || next?.kind === 'PRON'));
  const isMany = isThing(before) && before !== undefined && !isOwnForm(before);
  return isAction && (isPerson || (isThing(before) && word.text.endsWith('s') && !isOwnForm(word)) || (isMany && isOwnForm(word)));
}

/** Whether a clause says what happens. "The to-dos that are due" and "the meetings I have" only name something. */
export function isTold(read: readonly ReadWord[]): boolean {
  const words = read.filter(({ kind }) => kind !== 'ADV');
  const verb = words.findIndex((word, at) => at > 0 && isSaidOf(word, words[at - 1], words[at + 1]));
  return (
    verb > 0 &&
    !words.slice(0, verb).some(({ text, kind }, at) => LEADS_ON.includes(text.toLowerCase()) || (kind === 'PRON' && isThing(words[at - 1])))
  );
}

const isOrdered = ([to, verb]: readonly ReadWord[]): boolean => to?.kind === 'PART' && verb?.kind === 'VERB' && isOwnForm(verb);

/** "Show me" and "Find" ask for something that can be done again and again. */
const CAN_REPEAT = /^(?:tell|show|list|find|search|look|remind|zeige?|suche?|finde)\b/i;

/** Whether something is to be answered at once. */
export const asksNow = (text: string): boolean => isQuestion(withoutLead(text)) && !CAN_REPEAT.test(withoutLead(text));

/** "Remember that the lab closes at one" */
const isToKeep = (clause: string) => BEGINNINGS.some(([want, words]) => want === 'tell' && words.test(clause.toLowerCase()));

/** Whether a message that names such a time wants something then. `isSure` says that it is known what, or the hour. */
export async function isWantedAgain(text: string, isSure: boolean, reader: LanguageReader): Promise<boolean> {
  const { when, rest } = readTimes(text, true);
  if (!isSure && ASKS_ONCE.test(withoutLead(rest))) return false;
  // "What did I promise? Every Friday at four"; but "What do I have on Fridays?" is asked now.
  const isTimed = (sentence: string) => readTimes(sentence).rest !== sentence;
  if (text.split(/(?<=[?:]) /).some((sentence) => asksNow(sentence.replace(/\?+$/, '')) && isTimed(sentence))) return false;
  const clauses = rest.split(BETWEEN).map(withoutLead).filter(Boolean);
  if (when !== 'while-listening' && clauses.some(isToKeep)) return false;
  if (clauses.some((clause) => WISH.test(clause))) return true;
  const wishes = clauses.map((clause) => `${AS_WISH}${clause.charAt(0).toLowerCase()}${clause.slice(1)}`);
  const read = await reader.read([...clauses, ...wishes]);
  const own = clauses.map((_, at) => ({ isTold: isTold(read[at] ?? []), wish: read[clauses.length + at] ?? [] }));
  return own.some(({ isTold, wish }) => !isTold && isOrdered(wish.slice(WISH_WORDS - 1))) || (isSure && !own.some(({ isTold }) => isTold));
}
