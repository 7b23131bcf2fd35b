import { withoutLead } from '../../language/clauses.ts';
import { wordsOf } from '../../language/language.ts';
import { isTimeWord } from '../../language/noted-times.ts';
import { saidWords, setOf } from '../../language/phrases.ts';
import type { LanguageReader } from '../../language/reader.ts';
import { lettersOf } from '../../memory/sections.ts';
import { NEED, nameTask, readWishes, type Task, type Wish } from '../orders/read-wishes.ts';
import { isEnglish, isSettled, momentOf, type ReadTodo, readNewTodos, withoutFrame } from './read-new-todo.ts';
import { type Unit, unitsOf } from './units.ts';

/**
 * Names a to-do in the user's own words where nobody can tell which of them are its name. "Gas bottles are nearly empty, I need to order
 * 2 more" is clear on the day, and "Order 2 more" isn't.
 */

/** Below, what was read is as likely wrong as right. */
const SURELY_NAMED = 0.15;
/** The same for an order that is doubtful as a whole, and for a name that the patterns have read as well. */
const SURELY_NAMED_IN_DOUBT = 0.25;
const NAMED_TWICE = 0.05;
/** In letters. */
const LONGEST_NAME = 140;
/** "Gift card", "Trailer 209": in words that count. */
const SHORT_NAME = 2;

const isOne = ({ tasks }: ReadTodo) => tasks.length === 1;
const sumOf = (readings: readonly ReadTodo[]) => readings.reduce((sum, { likely }) => sum + likely, 0);

/** How likely a to-do is called so, whenever it is due. */
export const nameShare = ({ thing }: Task, readings: readonly ReadTodo[]): number =>
  sumOf(readings.filter((reading) => isOne(reading) && lettersOf(reading.thing) === lettersOf(thing)));

/** "Ask him", "order 2 more", "a new one": what was said before tells whom or what. */
const POINTS = /(?<!\p{L})(?:him|her|his|it|them|their|they|one|ones|more|there)(?!\p{L})/iu;
/** "Remind me to", "a reminder about": what follows is the whole name. */
const NAMED_BEHIND = /(?<!\p{L})(?:to|about|of|that|for|list|add|put|must|i|we)[\s:,]*$/iu;
/** "Stick the pouches on my list": what stands before it is the whole name, too. */
const NAMED_BEFORE = /^\s*(?:on|onto|to) (?:my|the) (?:to-do )?(?:list|to-dos)(?!\p{L})/iu;
/** "Emre has to pay the bill": it isn't for the user to do. */
const FOR_OTHERS = /(?<!\p{L})(?:has|needs) to\s*$/iu;

/** Whether a name leaves out whom or what it is about. */
function isCut(thing: string, text: string): boolean {
  const at = text.toLowerCase().indexOf(thing.toLowerCase());
  const before = withoutFrame(text.slice(0, Math.max(0, at)));
  const isTold = wordsOf(withoutLead(before)).some((word) => !isTimeWord(word) && !ORDERING.has(word));
  const isWhole = NAMED_BEHIND.test(before) || (at > 0 && NAMED_BEFORE.test(text.slice(at + thing.length)));
  const isShort = at > 0 && wordsOf(thing).length <= SHORT_NAME && !isWhole;
  return isTold && (POINTS.test(thing) || isShort || FOR_OTHERS.test(before));
}

/** Whether these words say when the to-do is due. */
function isItsTime({ text, plain = text, time }: Unit, { time: due = '', repeat }: Task): boolean {
  const told = new Set(saidWords(`${due} ${repeat?.words ?? ''}`));
  return time.length > 0 && [text, plain].some((words) => saidWords(words).every((word) => told.has(word) || LEADING_TO.has(word)));
}

const LEADING_TO = setOf('on at by in for before the of from');

const ORDERING =
  setOf(`remind reminder me my mine list to-do to-dos add put note write keep down in on up please can could must would will should
  you i we it that this them make sure forget let not don't do tell say see ping zelu mind for to of the a an and so but again head ta thanks
  possible if is be glad shout give`);
const saysOnlyToRemind = (clause: string) => saidWords(clause).every((word) => ORDERING.has(word));
const REMINDING =
  /(?<!\p{L})(?:(?:can|could|may|would) (?:you|i) )?(?:please )?(?:(?:remind|tell|bug|poke|ping|nudge) me|say it to me|(?:give|have|get) (?:me )?a (?:shout|nudge|buzz|reminder)|put (?:down|in)(?= \p{L})|don['’]t let me forget|(?:note|memo) to self)(?: (?:to|that|of|about|it))*(?!\p{L})\s*/giu;
/** "Add the tax return", "put the invoice on my list" */
const ON_LIST = /^(?:please )?(?:add|put|note|write)(?: down)? | (?:on|onto|to) (?:my|the) (?:to-do )?(?:list|to-dos)(?!\p{L})/giu;
/** What is told behind all that is to be done: "…, she puts them all on the fridge". */
const TOLD_LAST = /^(?:well|in case|which|otherwise|last time|(?:and |but )?(?:s?he|they|it|that|there)(?:['’]\p{L}+)?)(?!\p{L})/iu;
const OWN_NEED = new RegExp(`^${NEED.source}`, 'i');
/** "The bathroom is every Saturday", without its time */
const LEFT_OPEN = /\s+(?:is|are|on|at|by|starts|starting)(?=[,;:.!?]|$)/giu;
/** Between what somebody says one after the other. The sign stays with what is before it. */
const PAUSE = /(?<=[,;:.!?])\s+|\s+(?=(?:so|and|but) (?:i|we|please|remind|can|could|would|he|she|they|it)(?!\p{L}))/iu;

/** All that was said but when, and that it is an order. */
export function inOwnWords(text: string, task: Task, units: readonly Unit[]): string {
  const untimed = units.reduceRight(
    (rest, unit) => (isItsTime(unit, task) ? `${rest.slice(0, unit.start).trimEnd()}${rest.slice(unit.end)}` : rest),
    text,
  );
  const clauses = untimed
    .replace(REMINDING, '')
    .replace(ON_LIST, '')
    .replace(/\s+(?=[,;:.!?])/g, '')
    .split(PAUSE)
    .filter((clause) => !saysOnlyToRemind(clause) && withoutLead(`${clause} …`) !== '…')
    .map((clause, at) => (at === 0 ? withoutLead(clause).replace(OWN_NEED, '') : clause).replace(LEFT_OPEN, '').trim());
  while (clauses.length > 1 && (clauses.join(' ').length > LONGEST_NAME || TOLD_LAST.test(clauses.at(-1) ?? ''))) clauses.pop();
  return nameTask(clauses.join(' ').replace(/[.,;:]+(?=[.,;:])/g, ''));
}

/** The likeliest time of all readings, whatever they call the to-do. */
function likeliestTime(wish: Task, readings: readonly ReadTodo[]): Pick<Task, 'time' | 'repeat'> {
  const own = readings.filter(isOne);
  const moments = own.map(momentOf);
  const shareOf = (moment: string) => sumOf(own.filter((_, at) => moments[at] === moment));
  const [likeliest] = [...new Set(moments)].toSorted((one, other) => shareOf(other) - shareOf(one));
  const best = own[moments.indexOf(likeliest ?? '')];
  return best?.time ? { time: best.time, repeat: best.repeat } : { time: wish.time, repeat: wish.repeat };
}

/** "Let the plumber in" says whom "Let him in" means. */
function explains({ thing }: Task, pointing: Task): boolean {
  const named = new Set(wordsOf(thing));
  return (
    POINTS.test(pointing.thing) && !POINTS.test(thing) && wordsOf(pointing.thing).every((word) => named.has(word) || POINTS.test(word))
  );
}

/** Whether the name holds none of the user's words: "Get up", for "Wake me at six". */
const isWordedAnew = ({ thing }: Task, text: string): boolean => {
  const said = new Set(saidWords(text));
  return !saidWords(thing).some((word) => said.has(word));
};

/** The same wish where its name is clear, as it stands on the list, else with all that was said. */
export async function withClearName(
  wish: Wish,
  onList: Wish,
  text: string,
  isUnsure: boolean,
  reader: Pick<LanguageReader, 'read'>,
): Promise<Wish> {
  const [read = []] = await reader.read([text]);
  if (isSettled(wish, text) || !isEnglish(read) || isWordedAnew(wish, text)) return onList;
  const readings = readNewTodos(text, read);
  const isKnown = readWishes(text).wishes.some(({ thing }) => lettersOf(thing) === lettersOf(wish.thing));
  const least = isKnown ? NAMED_TWICE : isUnsure ? SURELY_NAMED_IN_DOUBT : SURELY_NAMED;
  const isExplained = [wish, ...readings.slice(0, 1)].some((read) => explains(onList, read));
  const isNamed = isExplained || nameShare(wish, readings) >= least;
  if (isNamed && !isCut(onList.thing, text)) return onList;
  const isTimed = isNamed || (wish.isReminder && !wish.isPlan && wish.time);
  const timed = isTimed ? wish : { ...wish, ...likeliestTime(wish, readings) };
  const thing = inOwnWords(text, timed, unitsOf(text, read));
  // "Put the invoice on my list for Friday" says no more than "The invoice".
  const named = new Set(wordsOf(onList.thing));
  const tellsMore = wordsOf(thing).some((word) => !named.has(word) && !ORDERING.has(word));
  return tellsMore && thing.length <= LONGEST_NAME ? { ...timed, thing } : onList;
}
