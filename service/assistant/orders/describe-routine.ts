import { isDeepStrictEqual } from 'node:util';
import type { Question } from '../../chat/reply.ts';
import { withoutLead } from '../../language/clauses.ts';
import { wordsOf } from '../../language/language.ts';
import { readMoment } from '../../language/moments.ts';
import { begins, equals, holds } from '../../language/phrases.ts';
import type { LanguageReader } from '../../language/reader.ts';
import { asMeant } from '../../language/typing.ts';
import { readSigns } from '../../language/write-markdown.ts';
import { otherTimes } from '../../routines/other-times.ts';
import type { When } from '../../routines/plan.ts';
import { hideQuoted } from '../../routines/read-instructions.ts';
import { readOrder } from '../../routines/read-order.ts';
import { readTimes } from '../../routines/read-times.ts';
import { asksToRemind, isOfWorld, isVague, readWork, type WorkRead } from '../../routines/read-work.ts';
import { routineIn } from '../../routines/routine-card.ts';
import type { Template } from '../../routines/templates.ts';
import { asksForText } from '../asks-for-text.ts';
import type { Sources } from '../searches/searches.ts';
import { chosenFrom, suggestionsIn } from '../suggestions.ts';
import { WHICH_TIME } from './change-times.ts';

/** Reads what the user has described so far of a routine that is to be made: over several messages, with the answers to what was asked. */

/** One message of a chat that was begun to make a routine. */
export interface Begun {
  readonly question: Question;
  readonly sources: Sources;
  /** What the chat was begun to turn on, unless that is a routine of the user's own. */
  readonly template: Template | undefined;
  /** The message that began it. */
  readonly begin: number;
}

/** What the user has said so far. */
export interface Described {
  readonly when?: When | undefined;
  /** One of the times that the words can mean, where these are several. */
  readonly near?: When | undefined;
  readonly work?: WorkRead | undefined;
  /** The words of the user that say what to do. */
  readonly goal: string;
  /** What the user wants without having said yet of what: to be reminded, or told what is new. */
  readonly open?: 'reminder' | 'news';
}

/** How a message stands in its conversation. */
export interface Said {
  /** What it says, or what the number in it stands for. */
  readonly text: string;
  readonly isChosen: boolean;
  readonly before: Described;
  /** Whether the user was asked something. */
  readonly isAsked: boolean;
  /** The routine that was made last. */
  readonly made: string | undefined;
  /** Whether that one's time was asked for. */
  readonly isChange: boolean;
}

export const NOTHING: Described = { goal: '' };
const LAST_MESSAGES = 40;
export const OF_WHAT = 'What shall I remind you of';
const HALF =
  /^(?:at |in the )?(?:(?<hour>\d{1,2})(?::(?<minutes>\d\d))? ?)?(?:in the )?(?:(?<morning>a\.?m\b\.?|morning)|p\.?m\b\.?|afternoon|evening|night)(?:,? please)?[\s.!]*$/i;
const ONCE = equals('once, just once, only once, only this once, this once, now, just now, one time');
export const NO = equals(
  'no, nope, never mind, nevermind, cancel, forget it, forget that, nothing, stop, not now, none, none of them, none of these, no thanks',
);
const KEEP = begins('keep, watch, monitor, track, follow, observe, alert, notify');
const YES = equals(
  `yes, yep, yeah, sure, ok, okay, right, correct, exactly, that's it, that's right, please do, go ahead, do it, do that, yes do it, yes do that,
  yes please do`,
);
/** What "yes" answers. */
const YES_OR_NO = holds('do you mean this, nothing to turn on for that');
const ANY_ONE = begins('a, an, any');

/** Whether somebody who has a routine already describes another one. */
export function isLasting(text: string): boolean {
  const { when, choices, unclear } = readTimes(text);
  return KEEP.test(withoutLead(text)) || (when ?? choices ?? unclear) !== undefined;
}

/** "Defrost the freezer" is for the user to do, and "gym" is where they want to be at seven. Neither is to be looked for. */
async function guess(words: string, isAtTime: boolean, reader: LanguageReader): Promise<WorkRead> {
  const [[first, second] = []] = await reader.read([words.charAt(0).toLowerCase() + words.slice(1)]);
  const isDeed = first?.kind === 'VERB' && first.base === first.text && second !== undefined;
  // "Wish me a nice day": neither Zelu nor the user could do it.
  if (isDeed && ['me', 'us'].includes(second.text)) return { jobs: ['news'], words, isGuess: true, isBeyond: true };
  const isClear = (isDeed || isAtTime) && !isOfWorld(words) && !isVague(words);
  return { jobs: [isDeed || isAtTime ? 'reminder' : 'news'], words, isGuess: !isClear, ...(isDeed && { isBare: true }) };
}

const CONDITION = holds('if/when/whenever/once, as soon as');

/** "If the nurse cancels": that happens, and is no subject to look for. */
async function tellsOfEvent(order: string, words = '', reader: LanguageReader): Promise<boolean> {
  if (!CONDITION.test(order)) return false;
  const [read = []] = await reader.read([words]);
  return read.some(({ kind, text }, place) => place > 0 && kind === 'VERB' && text.toLowerCase().endsWith('s'));
}

/** What understands a description. Where there is a model, more can be done. */
type Readers = Pick<Sources, 'reader' | 'model'>;

const FEWEST_WORDS = 3;

/** A text, or what nothing but a model would understand. "Lisbon" alone is to be looked for, and no model knows the weather. */
function isForModel(order: string, read: WorkRead | undefined): boolean {
  if (asksForText(withoutLead(order))) return true;
  const isUnsure = read?.isGuess === true && !read.isBare && !isOfWorld(order) && !isOfWorld(read.words ?? '');
  return isUnsure && wordsOf(order).length >= FEWEST_WORDS;
}

/** What is described after one more message. A time that was asked for leaves the work as it was. */
export async function describeMore(before: Described, said: string, sources: Readers): Promise<Described> {
  const described = await describeSaid(before, said, sources);
  const { when, work } = described;
  const { choices = [] } = readTimes(hideQuoted(said.trim()).text, work?.jobs.includes('reminder'));
  const isUnsure = choices.length > 0 && (!when || choices.some((choice) => isDeepStrictEqual(choice, when)));
  return isUnsure ? { ...described, when: undefined, near: choices[0] } : described;
}

/** "At 8, 1 and 6" are three times, and "tomorrow at 9" is one. */
function withoutMoment(text: string): string {
  const { hasPart, rest } = readTimes(`Every day, ${text}`, true);
  const order = hasPart ? rest : text;
  return readMoment(order, 0, 'UTC')?.rest ?? order;
}

async function describeSaid(before: Described, said: string, { reader, model }: Readers): Promise<Described> {
  if (NO.test(said)) return NOTHING;
  const { text, restore } = hideQuoted(said.trim());
  const old = before.when ?? before.near;
  const other = old && before.work ? otherTimes(text, old)?.choices : undefined;
  if (other) return { ...before, when: other.length === 1 ? other[0] : undefined };
  const { when = before.when, isExact = false, rest } = readTimes(text);
  if (asksToRemind(rest)) {
    const { words } = before.work ?? {};
    return words ? { when, work: { jobs: ['reminder'], words }, goal: before.goal } : { when, goal: text, open: 'reminder' };
  }
  // "Remind me tomorrow to call Anna": what is done again and again isn't done tomorrow.
  const order = isLasting(text) ? rest : withoutMoment(text);
  const found = readOrder(before.open === 'reminder' && order ? `remind me ${order}` : order, when);
  const read = found?.words ? { ...found, words: restore(found.words) } : found;
  if (model && isForModel(order, read) && (!before.work || asksForText(order)))
    return { when, work: { jobs: ['text'], words: order.replace(/[“”]/g, '"') }, goal: said.trim() };
  if (before.work && (!read || read.isGuess)) {
    // The same words can ask for something else at another time.
    const again = before.work.words || before.work.isGuess ? undefined : readWork(readTimes(before.goal).rest, when);
    return { when, work: again && !again.isGuess ? again : before.work, goal: before.goal };
  }
  // What is to be done while somebody talks can only be to listen for it.
  // "A book" can be any, and is hardly ever called so.
  const isAnyOne = ANY_ONE.test(order);
  const isEvent = read?.jobs.includes('news') === true && when !== 'while-listening' && (await tellsOfEvent(order, read.words, reader));
  if (read && !before.open && (read.isBeyond || isEvent))
    return { when, work: { ...read, isGuess: true, isBeyond: true }, goal: said.trim() };
  const isSure = !read?.isGuess || !read.words || (when === 'while-listening' && !isAnyOne);
  if (isSure) return { when, work: read && { ...read, isGuess: false }, goal: said.trim() };
  if (before.open) return { when, work: { jobs: [before.open], words: read.words }, goal: said.trim() };
  return { when, work: isOfWorld(order) || isOfWorld(read.words) ? read : await guess(read.words, isExact, reader), goal: said.trim() };
}

/** What an answer says that chooses one of the suggestions. */
function readChoice(asked: string, answer: string): string | undefined {
  const suggestions = suggestionsIn(asked);
  if (YES.test(answer) && YES_OR_NO.test(asked)) return suggestions[0];
  const last = suggestions.at(-1);
  if (last && ONCE.test(answer) && !readTimes(last).when) return last;
  return chosenFrom(suggestions, answer) ?? chosenHalf(suggestions, answer);
}

/** "6 pm" and "in the evening" choose between "Every day at 6:00 am" and "Every day at 6:00 pm". */
function chosenHalf(suggestions: readonly string[], answer: string): string | undefined {
  const said = HALF.exec(answer.trim())?.groups;
  if (!said || suggestions.length !== 2) return undefined;
  const { hour, minutes = '00', morning } = said;
  const end = `${hour ? ` ${hour}:${minutes}` : ''} ${morning ? 'am' : 'pm'}`;
  return suggestions.find((suggestion) => suggestion.endsWith(end));
}

/** Whether a message of Zelu's waits for an answer. */
const isQuestioning = (asked: string): boolean => suggestionsIn(asked).length > 0 || asked.startsWith(OF_WHAT);

/** What the user leaves to stand who answers a question with nothing but a time. */
async function describeAsked(before: Described, asked: string, sources: Readers): Promise<Described> {
  const [first] = suggestionsIn(asked);
  if (first && YES_OR_NO.test(asked)) return describeMore(NOTHING, first, sources);
  if (!before.work?.isGuess) return before;
  const { work, ...rest } = before;
  return readSigns(asked).includes(`“${work.words}”`) ? { ...rest, work: { ...work, isGuess: false } } : rest;
}

export async function readConversation({ question: { chat, message }, sources, template, begin }: Begun): Promise<Said> {
  const { chats, reader } = sources;
  let before: Described = template ? { when: template.plan.when, goal: '', open: 'news' } : NOTHING;
  let asked = '';
  let made: string | undefined;
  const earlier = chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).filter(({ id }) => Number(id) >= begin);
  for (const { id, role, text, cardsJson } of earlier.toReversed()) {
    if (role === 'user') {
      const isRequest = template !== undefined && Number(id) === begin;
      if (!isRequest) before = await describeMore(before, readChoice(asked, text) ?? (await asMeant(text, reader)), sources);
    } else {
      asked = text;
      made = cardsJson.flatMap((card) => routineIn(card) ?? []).at(-1) ?? made;
      // Once there is a routine, only what Zelu has asked about goes on.
      before = made && !isQuestioning(asked) ? NOTHING : await describeAsked(before, asked, sources);
    }
  }
  const chosen = readChoice(asked, message.text);
  return {
    ...{ text: chosen ?? (await asMeant(message.text, reader)), isChosen: chosen !== undefined, before, made },
    ...{ isAsked: !made || isQuestioning(asked), isChange: asked.startsWith(WHICH_TIME) },
  };
}
