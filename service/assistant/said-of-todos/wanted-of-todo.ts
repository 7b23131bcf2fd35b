import { LONGEST_SENTENCE, withoutReason } from '../../language/clauses.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { readMoment, readRepeat, saysWhen, withClock } from '../../language/moments.ts';
import { holds } from '../../language/phrases.ts';
import type { LanguageReader, ReadWord } from '../../language/reader.ts';
import { isEnglish } from '../new-todos/read-new-todo.ts';
import { type Aim, namesOf, readAim } from '../orders/read-aim.ts';
import type { Sources } from '../searches/searches.ts';
import { readWanted, type Wanted } from '../wanted.ts';
import { type Meant, meantIn } from './meant-todos.ts';
import { newTimes } from './new-time.ts';
import { newName, quotedName, quotedNames, renamed } from './new-wording.ts';
import { readSaid, SAID_KINDS, type SaidKind, thingsOf } from './read-said.ts';

const ROUTINE = holds('routine, routines');
const SKIPPED = holds('skip');

/** Below, a message rather says nothing of a to-do; and what was read for an order before may be one here from less on. */
const LEAST_LIKELY = 0.5;
const LEAST_ORDERED = 0.2;
/** From less on, too, where it surely names a to-do: then the user is asked. */
const LEAST_OF_NAMED = 0.3;
const NAMED = 0.95;
/** How much more likely it is what it was read for before. */
const READ_BEFORE = 3;
/** Below, the user is asked first. */
const SURE = 0.9;
const SURELY_MEANT = 0.8;

const UNCHANGED = { becomes: undefined, name: undefined, repeat: undefined };

/** "Don't delete the invoice": where nothing else is ordered, all stays as it is. */
const FORBIDDEN =
  /^(?:(?:no|oh|sorry|wait|please),? )*(?:don['’]t|do not|never) (?:delete|remove|scrap|cancel|drop|tick|check|cross|strike|mark|move|push|postpone|change|rename|touch)\b/i;
/** "Delete the invoice. No wait, keep it": what is said last holds. */
const LEFT =
  /(?<!n['’]t |\bnot |\bto )\b(?:keep|leave) (?:it|that|this|them)(?: (?:open|there|on (?:my|the) list|as (?:it|they) (?:is|are)))?(?:,? (?:please|for now|thanks))*[\s.!]*$/i;

/** "The slides are nearly done", "I've read half of it" */
const PARTLY =
  /(?:\b(?:is|are|was|were|been|have|has)|['’](?:s|re|ve)) (?:almost|nearly|half|halfway|partly|partially|mostly) (?:done|ready|there|through|written|read|\p{L}+ed\b)|\bhalf of (?!an?\b)/iu;
/** "The bedroom is painted, but not the ceiling" */
const EXCEPT = /,? (?:but not|except(?: for)?|apart from) (?=(?:the|my|our|his|her|their)\b|\p{Lu})/u;

/** Nothing becomes of any to-do, whatever it sounds like. */
const unchanged = (text: string, want: 'chat' | 'tell'): Wanted => ({
  want,
  sentence: text,
  isNote: want === 'tell',
  aim: { ...readAim(text, text, false), ...UNCHANGED, chosen: [] },
});

/** What is left of an order where a to-do is to stay as it is. */
function whereKept(text: string, { want }: Wanted): Wanted | undefined {
  const isOpen = want === 'chat' || want === 'tell';
  const isGoing = want === 'finish' || want === 'remove';
  const isForbidden = FORBIDDEN.test(text) && (isOpen || !/[,;.!?] /.test(text));
  return (isOpen || isGoing) && (isForbidden || LEFT.test(text)) ? unchanged(text, 'chat') : undefined;
}

/** What becomes of the to-dos that a message may be about, if anything does. */
function likeliest(said: Readonly<Record<SaidKind, number>>, { likely: named }: Meant, { want, aim }: Wanted): SaidKind {
  const before = want === 'change' && aim?.name ? 'reword' : want;
  const isOrdered = SAID_KINDS.some((kind) => kind === before);
  const likely = (kind: SaidKind) => said[kind] * (kind === before ? READ_BEFORE : 1);
  const best = SAID_KINDS.slice(1).reduce((one, other) => (likely(other) > likely(one) ? other : one));
  // "Change 'repair the light' to 'take the bike to Jake'": an order with the new name does nothing else.
  if (before === 'reword' && (best === 'remove' || best === 'finish')) return before;
  // "Take out the rubbish tonight" is asked of Zelu, which can't.
  if (want === 'do' && best !== 'reword') return 'nothing';
  const least = want === 'add' && best === 'change' ? SURE : isOrdered ? LEAST_ORDERED : named > NAMED ? LEAST_OF_NAMED : LEAST_LIKELY;
  return 1 - said.nothing < least ? 'nothing' : best;
}

/** 'Instead of "Pay the fine" write "Ask about the fine"': both names stand between quotation marks. */
function isRequoted(text: string, contents: readonly string[], { content }: Meant, { want }: Wanted): boolean {
  const name = quotedName(text, content);
  const isOpen = want === 'tell' || want === 'chat' || want === 'change';
  return isOpen && name !== undefined && !contents.includes(name) && quotedNames(text).includes(content);
}

/** What an order to change a to-do makes of it. */
type Change = Pick<Aim, 'time'> & Partial<Pick<Aim, 'otherTimes' | 'repeat' | 'name' | 'isSkipped'>> & { readonly isSure?: boolean };

/** "Skip the rubbish today", "No rubbish this week": of what comes again, only this time goes. */
const isThisTime = (text: string, kind: SaidKind) => SKIPPED.test(text) || (kind === 'remove' && partsOf(text) === 1 && !readRepeat(text));

/** How much a time says: the day, the clock, or both. */
function partsOf(time: string): number {
  const { hasDay, hasClock } = readMoment(withClock(time), 0, 'UTC') ?? {};
  return Number(hasDay === true) + Number(hasClock === true);
}

/** All times that may be meant. That of a plain order comes first, unless it lacks what is told beside it. */
function timesOf(text: string, content: string, read: readonly ReadWord[], ordered = ''): string[] {
  const told = newTimes(text, content, read).filter(saysWhen);
  if (!saysWhen(ordered)) return told;
  return partsOf(told[0] ?? '') > partsOf(ordered) ? [...told, ordered] : [ordered, ...told];
}

function readChange(
  kind: SaidKind,
  text: string,
  { content }: Meant,
  read: readonly ReadWord[],
  { name, time: ordered }: Partial<Aim>,
): Change | undefined {
  if (kind === 'reword') {
    const quoted = quotedName(text, content);
    if (quoted) return { name: quoted, isSure: true, time: '' };
    // "Rename paint the bedroom to paint the hall" leaves no doubt.
    const named = name ? { name: renamed(content, name, text, read), isSure: true } : newName(text, content, read);
    return named && { ...named, time: '' };
  }
  if (kind !== 'change') return { time: '' };
  const [time, ...otherTimes] = timesOf(text, content, read, ordered);
  return time === undefined ? undefined : { time, otherTimes, repeat: readRepeat(time) };
}

/** Below, an order doesn't tell which one it is for. */
const LEAST_NAMED = 0.5;

/** "Move the call", "Tick off the Maria one": which one is asked. */
const isHardlyNamed = (text: string, { content, likely }: Meant, { want, isTold }: Wanted) =>
  (!isTold && want !== 'change' && likely < LEAST_NAMED) ||
  (wordsIn(text, thingsOf(content)).length === 0 && wordsIn(text, wordsOf(content), false).length > 0);

/**
 * "Put it back", "Repeat it every week", "Tick off the rubbish and the cat food": such orders say all by themselves. In "Forget the
 * bike light, I sold the bike", only one part names a to-do.
 */
const isWhole = ({ isTold, aim }: Wanted, meant: readonly Meant[]) =>
  !isTold &&
  aim !== undefined &&
  Boolean(aim.becomes || aim.repeat || aim.isAll || (aim.parts.length > 0 && aim.parts.length <= meant.length));

/** "The train tickets, remind me of those at one": what is to come up then is on the list already. */
const isPointedAt = ({ want, wishes = [] }: Wanted) =>
  want === 'add' && wishes.length > 0 && wishes.every(({ thing = '', time }) => time !== undefined && wordsOf(thing).length === 0);

const CLAUSE = /[,;.!?]+ | and /;

/** All that are told to be done, also where each is named in a few words: "Photos sent, cat food bought". */
async function doneIn(text: string, contents: readonly string[], meant: readonly Meant[], reader: LanguageReader): Promise<Meant[]> {
  const clauses = text.split(CLAUSE);
  const read = await reader.read(clauses);
  const told = clauses.flatMap((clause, at) => {
    const named = meantIn(clause, contents);
    const isDone = named.length > 0 && readSaid(clause, named, read[at] ?? []).finish > LEAST_LIKELY;
    return isDone ? named.filter(({ likely, rivals = [] }) => likely > SURELY_MEANT && rivals.length === 0) : [];
  });
  return told.filter(({ content }, at) => [...meant, ...told.slice(0, at)].every((each) => each.content !== content));
}

/** "Push the call back an hour" is about no book that has to go back. */
const isNamedIn = (text: string, content: string): boolean => wordsIn(content, namesOf(text)).length > 0;

/** "Rubbish today at eight. I come home later": only what is named in the same sentence changes as well. */
function besideIt(text: string, contents: readonly string[], { content }: Meant): readonly string[] {
  const sentences = text.split(/(?<=[.!?]) /).map((sentence) => meantIn(sentence, contents).map((each) => each.content));
  return sentences.find((named) => named.includes(content)) ?? [];
}

/** What is done where the message says that something is left to do, which may be a to-do of its own: "but not the rent". */
async function partlyDone(text: string, contents: readonly string[], account: number, sources: Sources): Promise<Wanted | undefined> {
  const [done = '', left] = text.split(EXCEPT);
  if (left === undefined && !PARTLY.test(text)) return undefined;
  const [read = []] = await sources.reader.read([done]);
  const named = meantIn(done, contents);
  if (named.length === 0 || readSaid(done, named, read).finish < LEAST_ORDERED) return undefined;
  const isOther = meantIn(left ?? '', contents).some(({ content }) => named.every((each) => each.content !== content));
  return isOther ? withSaidOfTodo(done, await readWanted(done, sources.reader), account, sources) : unchanged(text, 'tell');
}

/** What a message wants of the to-dos that it names, however it says so; or what it was read for before. */
export async function withSaidOfTodo(text: string, wanted: Wanted, account: number, sources: Sources): Promise<Wanted> {
  const { todos, reader } = sources;
  if (text.length > LONGEST_SENTENCE || ROUTINE.test(text)) return wanted;
  const open = todos.open(account);
  // "Paint the hall: set that for Sunday"
  const titled = open.find(({ content }) => text.toLowerCase().startsWith(`${content.toLowerCase()}: `));
  const order = titled && (await readWanted(text.slice(titled.content.length + 2), reader));
  if (titled && order?.aim) return { ...order, kind: 'to-do', aim: { ...order.aim, chosen: [titled.id_str] } };
  const contents = [...new Set(open.map(({ content }) => content))];
  const meant = meantIn(text, contents);
  const [likeliestMeant] = meant;
  const settled = likeliestMeant && (whereKept(text, wanted) ?? (await partlyDone(text, contents, account, sources)));
  if (settled) return settled;
  const [read = []] = await reader.read([text]);
  if (!likeliestMeant || !isEnglish(read) || isHardlyNamed(text, likeliestMeant, wanted) || isWhole(wanted, meant)) return wanted;
  const said = readSaid(text, meant, read);
  const isPointed = isPointedAt(wanted) && likeliestMeant.likely > SURELY_MEANT;
  const kind = isPointed
    ? 'change'
    : isRequoted(text, contents, likeliestMeant, wanted)
      ? 'reword'
      : likeliest(said, likeliestMeant, wanted);
  if (kind === 'nothing') return wanted;
  // "Can the slides wait until Monday, I'm busy with the invoice": why it moves names others.
  const first = (kind === 'change' && meantIn(withoutReason(text), contents)[0]) || likeliestMeant;
  const beside = besideIt(text, contents, likeliestMeant);
  const others =
    kind === 'finish'
      ? [...meant.slice(1), ...(await doneIn(text, contents, meant, reader))]
      : meant.slice(1).filter(({ content, likely }) => likely > SURELY_MEANT && beside.includes(content) && isNamedIn(text, content));
  const { rivals = [] } = first;
  const named = [first, ...(first.content === likeliestMeant.content ? others : [])];
  const chosen = open.filter(({ content }) => rivals.includes(content) || named.some((each) => each.content === content));
  const isSkipped = chosen.every(({ recurrence }) => recurrence) && isThisTime(text, kind);
  const want = isSkipped || kind === 'reword' ? 'change' : kind;
  const isOrdered = wanted.want === want && !wanted.isTold;
  const change = isSkipped ? { isSkipped, time: '' } : readChange(kind, text, first, read, (isOrdered && wanted.aim) || {});
  if (!change) return wanted;
  const { isSure = true, ...becomes } = change;
  // "The accountant" may be about other things than the taxes: only words of like meaning tell.
  const isAlike = wordsIn(text, wordsOf(first.content), false).length === 0;
  const isSurelyMeant = !isAlike && named.every(({ likely }) => likely > SURELY_MEANT);
  // What was read for the same before leaves no doubt.
  const isUnsure = !isSure || isAlike || (!isOrdered && !isSurelyMeant) || (said[kind] < SURE && wanted.want !== want);
  return {
    want,
    kind: 'to-do',
    sentence: wanted.sentence,
    isNote: false,
    isTold: !isOrdered,
    isUnsure,
    aim: {
      ...readAim(text, text, false),
      parts: [],
      ...UNCHANGED,
      ...becomes,
      chosen: chosen.map(({ id_str }) => id_str),
      isAll: rivals.length === 0,
    },
  };
}
