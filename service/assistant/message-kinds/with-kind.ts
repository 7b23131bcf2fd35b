import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { isFollowUp, isQuestion, wordsIn, wordsOf } from '../../language/language.ts';
import { saysWhen, splitTime } from '../../language/moments.ts';
import { begins, holds } from '../../language/phrases.ts';
import { lettersOf } from '../../memory/sections.ts';
import { isEnglish } from '../new-todos/read-new-todo.ts';
import { wishesIn } from '../new-todos/wishes-in.ts';
import { type Asked, withKnownDay } from '../orders/known-days.ts';
import { readAim } from '../orders/read-aim.ts';
import { readWishes } from '../orders/read-wishes.ts';
import { asWaking } from '../orders/refuse.ts';
import { withSaidOfTodo } from '../said-of-todos/wanted-of-todo.ts';
import type { Sources } from '../searches/searches.ts';
import { isSmallTalk } from '../small-talk.ts';
import type { Want, Wanted } from '../wanted.ts';
import { type KindRead, type MessageKind, readKind } from './read-kind.ts';

/** Above, the kind decides whatever the patterns took the message for. */
const SURE = 0.7;
/** Above, a message wants nothing else. */
const SURELY_ONE = 0.9;
/** Above, nobody here can know it, though it may sound like a question about what the user has told. */
const CERTAIN = 0.98;
/** Above, the user is asked whether something is to be put on the list. */
const PERHAPS = 0.3;
/** What is asked rather than told is put there only where that is likelier than all else. */
const HALF = 0.5;
/** Below, nothing is asked. */
const HARDLY = 0.1;
/** Above, others may be meant to do it; and from less on where the words are those of a service, such as "print". */
const FOR_OTHERS = 0.1;
const FOR_SERVICE = 0.02;
/** Above, the user may count on others to do it, and is asked before it goes on the list. */
const PERHAPS_FOR_OTHERS = 0.02;
/** Above, what nobody here can do may be wanted on the list instead. */
const INSTEAD = 0.05;

/** "Tomorrow, please" and "Remind me again at ten" say when, but not what. */
const namesNothing = (text: string) => wordsOf(splitTime(text)?.rest ?? text).length === 0;

/** What a message wants by how people say such things. Nothing where it goes on with what was said before, or isn't English. */
export async function kindOf(text: string, account: number, { todos, reader }: Sources): Promise<KindRead | undefined> {
  if (text.length > LONGEST_SENTENCE || isFollowUp(text) || isSmallTalk(text) || namesNothing(text)) return undefined;
  const [read = []] = await reader.read([text]);
  const open = todos.open(account).map(({ content }) => content);
  if (!isEnglish(read) || !read.some(({ isKnown }) => isKnown)) return undefined;
  return readKind(text, open, read);
}

/** Whether the parts of a message want different things, so that each gets an answer of its own. */
export async function areApart(message: string, parts: readonly string[], account: number, sources: Sources): Promise<boolean> {
  const [whole, ...read] = await Promise.all([message, ...parts].map((part) => kindOf(part, account, sources)));
  // "Is there something that Tom can’t eat? I’d like to bring a cake" only asks.
  if (whole && (whole.kind === 'ask' || whole.kind === 'cannot') && whole.likely[whole.kind] >= SURELY_ONE) return false;
  return read.every((each, at) => {
    const isOther = at === 0 || each?.kind === 'new' || each?.kind !== read[at - 1]?.kind;
    return !each || (each.likely[each.kind] >= SURE && each.kind !== 'tell' && isOther);
  });
}

/** Orders that leave no doubt: "Remind me to …", "Take the milk off my list", "Put it back", and what names a to-do that is there. */
function isSettled({ want, kind, wishes, aim, isTold }: Wanted): boolean {
  if (want === 'add') return !wishes?.every(({ isPlan, thing }) => isPlan || !thing);
  if (!aim) return false;
  const isPointed = aim.words.length === 0 && (!isTold || aim.beside.length === 0);
  return aim.chosen !== undefined || isPointed || aim.repeat !== undefined || (want === 'remove' && kind === 'to-do');
}

/** "Delete the call", where there is one on the list. */
const namesTodo = ({ aim }: Wanted, account: number, { todos }: Sources): boolean =>
  aim !== undefined &&
  aim.words.length > 0 &&
  todos.open(account).some(({ content }) => wordsIn(content, aim.words).length === aim.words.length);

/** What leaves open what is to be done with it. Questions and orders that the patterns know need more to be taken for something else. */
const OPEN: ReadonlySet<Want> = new Set<Want>(['tell', 'chat', 'do', 'add']);

const OF_THEMSELVES = begins('i, we');
const NEEDED = holds('need/needs/want/like');

/** "I fly to Madrid in May" is kept, whatever else it may be, but "We need a taxi" asks for one. */
function mayBeTold({ want, sentence }: Wanted, { tell, cannot }: KindRead['likely']): boolean {
  const isOwn = OF_THEMSELVES.test(sentence) && !NEEDED.test(sentence) && cannot < SURELY_ONE;
  return want === 'tell' && (isOwn || cannot < HALF || tell >= cannot);
}

/** "Where’s the bus?" may ask for what nobody here knows. */
const isHardlyKnown = ({ cannot, ask }: KindRead['likely']) => cannot >= FOR_OTHERS && cannot >= ask * HALF;

const cannot = (sentence: string): Wanted => ({ want: 'do', sentence, isNote: false });

const FOR_ME = / for me$/i;
const isOnList = (thing: string, account: number, { todos }: Sources): boolean =>
  todos.open(account).some(({ content }) => lettersOf(content) === lettersOf(thing));

/** What is put on the list, or offered for it where it may be meant for others, or not for the list at all. */
async function asNew(text: string, said: Wanted, { likely }: KindRead, asked: Asked, sources: Sources): Promise<Wanted> {
  const waking = asWaking(text);
  const order = waking ?? text;
  const read =
    !waking && said.wishes?.every(({ thing }) => thing)
      ? said.wishes
      : await wishesIn(withKnownDay(order, asked, sources) ?? order, sources.reader);
  // Patterns know that people get up at five in the morning.
  const [{ time = undefined } = {}] = waking ? readWishes(waking).wishes : [];
  const wishes = !waking ? read : read.map((wish) => ({ ...wish, time: time ?? wish.time, isReminder: true }));
  const isForOthers = likely.cannot >= (said.want === 'do' ? FOR_SERVICE : FOR_OTHERS) && !mayBeTold(said, likely);
  if (said.want === 'find' && !waking) return { ...said, perhaps: wishes };
  // "Call Anna for me", where that is on the list already
  const isListed = wishes.every(({ thing }) => isOnList(thing.replace(FOR_ME, ''), asked.account, sources));
  if (isForOthers && isListed) return cannot(said.sentence);
  if (isForOthers || waking) return { ...cannot(said.sentence), perhaps: wishes };
  if (likely.new < SURELY_ONE) return { ...said, perhaps: wishes };
  const isOffered = likely.cannot >= PERHAPS_FOR_OTHERS && said.want !== 'add';
  return isOffered
    ? { want: 'chat', sentence: text, isNote: false, isNothingNew: true, perhaps: wishes }
    : { want: 'add', kind: 'to-do', sentence: text, isNote: false, wishes };
}

/** What is surely not new, though the patterns took it for something else. */
function asOther(text: string, said: Wanted, kind: Exclude<MessageKind, 'new' | 'cannot'>): Wanted {
  const { want, sentence, isNote, aim } = said;
  const isOrder = want === 'add' || want === 'do';
  if (kind === 'ask') return isOrder || want === 'tell' ? { want: 'find', sentence, isNote: false } : said;
  if (kind === 'tell') return isOrder ? { want: 'tell', sentence: text, isNote: true } : said;
  if (aim) return said;
  if (kind === 'reword') return cannot(text);
  // "Did I pay the rent?" finishes nothing, and "The bedroom is painted, but not the ceiling" tells no new time.
  const isOpen = kind === 'change' ? !saysWhen(text) : isQuestion(sentence);
  return isOpen
    ? said
    : { want: kind, kind: 'to-do', sentence: text, isNote, isTold: true, isUnsure: true, aim: readAim(text, text, kind === 'change') };
}

const FORBIDDING = begins("don't delete/remove/erase/tick, do not delete/remove/erase/tick, never delete/remove/erase");

/** What a request wants, however it says so. What the patterns have made of it counts where the kind isn't sure. */
export async function withKind(text: string, wanted: Wanted, read: KindRead | undefined, asked: Asked, sources: Sources): Promise<Wanted> {
  if (wanted.isTakenBack || FORBIDDING.test(text)) return wanted;
  if (!read) return withSaidOfTodo(text, wanted, asked.account, sources);
  const meant = await asKind(text, wanted, read, asked, sources);
  return meant.want === 'find' && isHardlyKnown(read.likely) ? { ...meant, isBeyond: true } : meant;
}

async function asKind(text: string, wanted: Wanted, read: KindRead, asked: Asked, sources: Sources): Promise<Wanted> {
  const { kind, likely } = read;
  if (!wanted.aim && asWaking(text)) return asNew(text, wanted, read, asked, sources);
  const isNamed = namesTodo(wanted, asked.account, sources);
  if (likely.cannot >= (OPEN.has(wanted.want) ? SURELY_ONE : CERTAIN) && !isNamed && wanted.want !== 'add') return cannot(wanted.sentence);
  const isOfList = wanted.aim !== undefined || likely.finish + likely.change + likely.remove + likely.reword >= PERHAPS;
  const said = isOfList ? await withSaidOfTodo(text, wanted, asked.account, sources) : wanted;
  if (isSettled(said) || (kind === 'cannot' && isNamed)) return said;
  // "The spare key is under the flower pot" is to be found again, though something may come of it.
  if (said.want === 'tell' && likely.tell >= PERHAPS && likely.new < SURE && !saysWhen(text)) return said;
  // "The oven is done in ten minutes, can you tell me" only sounds like a question.
  const isOpen = OPEN.has(said.want) || (said.want === 'find' && likely.ask < HARDLY && kind === 'new');
  const least = !isOpen ? HALF : kind === 'cannot' ? INSTEAD : PERHAPS;
  // "Hedge every other Friday, starts next week" sounds like a new time for what is there. Where nothing is, it is new itself.
  const isElsewhere = !said.aim && saysWhen(text) && likely.new + likely.change >= least;
  if (likely.new >= least || isElsewhere) {
    const added = await asNew(text, said, read, asked, sources);
    return likely.change < SURE ? added : { ...added, ...asOther(text, said, 'change'), isNothingNew: true };
  }
  if (kind === 'cannot') return OPEN.has(said.want) && !mayBeTold(said, likely) ? cannot(said.sentence) : said;
  return kind === 'new' || likely[kind] < SURE ? said : { ...asOther(text, said, kind), isNothingNew: true };
}

/** Whether a message is surely about something on the list, or for it, and asks for nothing else. */
export async function isForList(text: string, account: number, sources: Sources): Promise<boolean> {
  const read = await kindOf(text, account, sources);
  return read !== undefined && read.likely.new + read.likely.change >= SURELY_ONE;
}
