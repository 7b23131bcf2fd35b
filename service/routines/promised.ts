import { plainWords } from '../../common/plain-words.ts';
import type { ServiceContext } from '../context.ts';
import { ANY_WEEKDAY } from '../language/date-words.ts';
import { splitTime } from '../language/moments.ts';
import { splitExplanation } from '../language/talk/explained-by.ts';
import { newTasks } from '../language/talk/same-tasks.ts';
import { tasksIn } from '../language/talk/spoken-requests.ts';
import { type Sentence, written } from '../language/talk/spoken-sentences.ts';
import { DAY_SECONDS } from '../language/wall-clock.ts';
import { readWhen } from '../language/when.ts';
import type { Session } from '../listening/sessions.ts';
import type { Speech } from '../listening/transcripts.ts';
import { isOnlySaid } from '../people/kept-promises.ts';
import { othersIn, speakerInWords } from '../people/speakers.ts';
import { withSpeakers } from '../recaps/speech.ts';
import type { SpokenSentence } from '../recaps/statements.ts';
import { notListed, stillOpen } from '../todos/told-done.ts';
import { readAhead } from './dates-ahead.ts';
import { IS_GIVEN, type Taken, TELLS, toBeGiven } from './given-by-day.ts';
import { keptSince } from './kept-since.ts';
import { type Promised, PromisedThings } from './promised-thing.ts';
import { weighedIn } from './worth-telling.ts';

/** Who has promised what in a meeting, and what of it is the user's to do. */

type Sources = Pick<ServiceContext, 'calendar' | 'chats' | 'identity' | 'reader' | 'speakers' | 'store' | 'todos'>;

export const YOU = 'You';
/** Whoever is asked answers by then. */
const ANSWER_MS = 20_000;

/** What to call the user among the speakers of a session; nothing where nobody knows which one they are. */
export function userIn(session: Session, { speakers }: Pick<Sources, 'speakers'>): string | undefined {
  const user = speakers.userIn(session);
  return user ? speakerInWords(speakers.names(session), user) : undefined;
}

const firstNameOf = (name: string): string => name.split(' ', 1)[0]?.toLowerCase() ?? '';

const POINTS = /(?<!\p{L})(?:it|that|this|them|those|these|him|her|one)(?!\p{L})/iu;
/** Whoever reads it may not be the one who is meant. */
const OF_SPEAKERS = /(?<!\p{L})(?:i|me|my|you|your)(?!\p{L})/iu;

const LITTLE = /^(?:the|an?|his|her|their)$/iu;

/**
 * "I'll let her know (Ingrid)." Days later, nobody remembers who that was. Where the talk is long enough for its lines to be weighed,
 * it could be too many to name one.
 */
function withMeaning(said: Sentence, task: string, isWeighed: boolean): string {
  const text = written(said);
  const [named, explanation] = splitExplanation(task);
  if (isWeighed || TELLS.test(text))
    return POINTS.test(text) || TELLS.test(text) ? text.replace(/[.?!]*$/u, (end) => explanation + end) : text;
  const { rest: own = named } = splitTime(named) ?? {};
  const known = new Set(plainWords(text).toLowerCase().split(' '));
  const words = own.split(' ');
  const isNew = (word: string) => !LITTLE.test(word) && !known.has(plainWords(word).toLowerCase());
  const first = words.findIndex(isNew);
  const begin = LITTLE.test(words[first - 1] ?? '') ? first - 1 : first;
  const name = first < 0 ? '' : words.slice(begin, words.findLastIndex(isNew) + 1).join(' ');
  const meaning = explanation || (name && !OF_SPEAKERS.test(name) ? ` (${name})` : '');
  return POINTS.test(text) ? text.replace(/[.?!]*$/u, (end) => meaning + end) : text;
}

function explainedBy(said: readonly Sentence[], about: string | undefined): string {
  const text = said.map(written).join(' ');
  return about ? text.replace(/[.?!]*$/u, (end) => ` (“${about.replace(/\.$/u, '')}”)${end}`) : text;
}

/** "Thursday I can do the serving": then nobody waits for anything of theirs. */
const IS_FREE = new RegExp(`^(?:on )?${ANY_WEEKDAY},? i can (?:do|work|come|help|be there)(?!\\p{L})`, 'iu');

/** "I'll speak to them, there'll be a ramp by Friday" is kept as soon as it is there. */
const PROVIDES = /(?<!\p{L})there(?:['’]ll| will) be (?<thing>[^,.;!?]+)/iu;

/** "You'd have to ask them" */
const NO_PROMISE = /^you(?:['’]d| would) have to(?!\p{L})/iu;

/** "I'm talking to Helen on Thursday" stands in the calendar. */
const MEETS = /^(?:\S+ )?i(?:['’]m| am) (?:seeing|meeting|talking|speaking)\b/iu;
/** "I'm at Joanne's at three" */
const IS_THERE = /\bi(?:['’]m| am) (?:at|in|off|away|on)\b/iu;
/** So long, people speak of the same promise. */
const GOES_ON_MS = 20_000;
const MOST_PROMISES = 30;
/** Above, a line that no to-do comes from tells nothing too often. */
const MOST_IDLE = 0.45;

/** "I'll phone them tomorrow and let you know on Thursday" */
const PARTS = /,? (?:and|but|then|so) |[,;.?!] /u;

/** So soon and so shortly people add when: "I'll do you a sketch. Tomorrow evening." */
const ADDED_MS = 8000;
const MOST_ADDED_WORDS = 6;

/** "Next week" isn't over on its Monday. */
const SOME_DAY = /^(?!.*\p{L}day\b).*\bnext week\b/iu;
const TO_FRIDAY_SECONDS = 4 * DAY_SECONDS;

type Quoted = Pick<Sentence, 'startMs' | 'endMs'> & { readonly text: string };

/** When it is to be done, in seconds, where somebody has said so. Who waits for several things has them all at the last time. */
function dueOf(quoted: readonly Quoted[], sentences: readonly Sentence[], { started_at, time_zone }: Session): number | undefined {
  const readPart = (part: string, startMs: number) => {
    const at = readAhead(part, started_at + Math.floor(startMs / 1000), time_zone);
    return at !== undefined && SOME_DAY.test(part) ? at + TO_FRIDAY_SECONDS : at;
  };
  const hasDay = (part: string) => readWhen(part, started_at, time_zone)?.hasDay === true;
  const read = ({ text, startMs }: Pick<Quoted, 'text' | 'startMs'>) =>
    // "Thursday I can do it, but I have to leave at seven"
    (text.split(PARTS).some(hasDay) ? text.split(PARTS).filter(hasDay) : text.split(PARTS))
      .map((part) => readPart(part, startMs))
      .findLast((time) => time !== undefined);
  const last = quoted.at(-1);
  const endMs = last?.endMs ?? 0;
  const isAdded = ({ words, startMs }: Sentence) =>
    startMs >= endMs && startMs <= endMs + ADDED_MS && words.split(' ').length <= MOST_ADDED_WORDS;
  // "Today?" "Tomorrow morning."
  const answers = sentences.filter(isAdded).toSorted((one, next) => Number(one.end === '?') - Number(next.end === '?'));
  const added = answers.map((said) => ({ text: written(said), startMs: said.startMs }));
  return [...(last ? [last] : []), ...added, ...quoted.slice(0, -1).toReversed()].map(read).find((time) => time !== undefined);
}

interface Wanted {
  /** Else those of everybody. */
  readonly whose?: 'user' | 'others';
  /** Whom the user is about to meet, where all of them have a name: what somebody else has promised is of no use then. */
  readonly met?: readonly string[] | undefined;
  /** The to-dos that remind of themselves. */
  readonly listed?: readonly string[];
  readonly isDue?: (due: number | undefined) => boolean;
}

/** Each promise and request once, as it was said. Who says yes to a request is quoted with it: “it” alone tells nothing. */
export async function promisedIn(
  session: Session,
  speech: readonly Speech[],
  sources: Sources,
  { whose, met, listed = [], isDue = () => true }: Wanted = {},
): Promise<string[]> {
  const { reader } = sources;
  const user = userIn(session, sources);
  const isMet = (speaker: string) => !met || met.some((name) => firstNameOf(name) === firstNameOf(speaker));
  const elsewhere = new Set(whose === 'others' ? othersIn(sources.speakers.names(session)).filter((speaker) => !isMet(speaker)) : []);
  const isWanted = (owner: string | undefined) =>
    (!whose || user === undefined || (owner === YOU) === (whose === 'user')) && !elsewhere.has(owner ?? '');
  const sentences = withSpeakers(session, speech, sources).map((said) => (said.speaker === user ? { ...said, speaker: YOU } : said));
  const lines = (await weighedIn(sentences, MOST_PROMISES)).filter(({ kind, worth }) => kind === 'promised' && worth);
  const heard = (await tasksIn(sentences, reader)).filter(({ kind }) => kind !== 'need');
  const tasks: Taken[] = [...heard, ...toBeGiven(sentences, new Set(heard.map(({ said }) => said)))];
  const things = new PromisedThings(sentences);
  const quotes = new Map<string, number>();
  /** What a promise goes on from is told with it, and so not alone. */
  const leads = new Set<number>();
  const tellOnce = (text: string, { startMs }: Sentence, whole: readonly Sentence[]) => {
    for (const said of whole.slice(0, -1)) leads.add(said.startMs);
    quotes.set(text, startMs);
  };
  /** "I'll ask him." "When?" "Sunday. I'll let you know on Monday" is all for Monday. */
  const nextDue = ({ startMs, speaker }: SpokenSentence, about: string | undefined) => {
    if (!about) return undefined;
    const isNext = ({ said, kind }: (typeof tasks)[number]) =>
      kind === 'promise' &&
      said.speaker === speaker &&
      said.startMs > startMs &&
      said.startMs <= startMs + GOES_ON_MS &&
      things.read(said).about === about;
    const next = tasks.filter(isNext).map(({ said }) => dueOf([{ ...said, text: written(said) }], sentences, session));
    return next.find((due) => due !== undefined);
  };
  const answers = new Set<Sentence>();
  const told = new Set<Sentence>();
  const isKept = keptSince(session, sources);
  const open = await stillOpen(await newTasks(tasks, [], reader), session.account, session.end_at, sources);
  const provided = open.flatMap(({ said }) => {
    const { thing } = PROVIDES.exec(written(said))?.groups ?? {};
    return thing ? { task: `get ${thing}`, said } : [];
  });
  const missing = new Set((await stillOpen(provided, session.account, session.end_at, sources)).map(({ said }) => said));
  const isThere = (said: Sentence) => provided.some((each) => each.said === said) && !missing.has(said as SpokenSentence);
  for (const { said, kind, task, asked } of await notListed(open, listed, reader)) {
    if (
      answers.has(said) ||
      told.has(said) ||
      (MEETS.test(said.words) && !IS_GIVEN.test(said.words)) ||
      (kind === 'promise' && isOnlySaid(written(said)))
    )
      continue;
    told.add(said);
    const isNext = ({ startMs, speaker }: typeof said) =>
      startMs > said.startMs && startMs <= said.endMs + ANSWER_MS && speaker !== said.speaker;
    const answer = kind === 'request' ? sentences.find(isNext) : undefined;
    const isAgreed = answer && tasks.some((task) => task.kind === 'promise' && task.said === answer);
    const quoted = isAgreed ? [said, answer] : [said];
    if (isAgreed) answers.add(answer);
    const owner = kind === 'promise' ? said.speaker : answer?.speaker;
    const texts = quoted.map((each) => ({ ...each, text: written(each) }));
    const { said: whole, about, isUnclear }: Promised = asked ? { said: [said], about: asked } : things.read(said);
    const due = nextDue(said, about) ?? dueOf(texts, sentences, session);
    if (!isWanted(owner) || !isDue(due) || isKept([...texts.map((each) => each.text), about ?? ''].join(' '), owner === YOU)) continue;
    const isPlain = whose === 'user' && quoted.length === 1 && said.speaker === YOU;
    if ((whose === 'others' && IS_FREE.test(said.words)) || isThere(said)) continue;
    if ((isUnclear && !isAgreed && !splitExplanation(task)[1]) || NO_PROMISE.test(said.words) || things.isDropped(said)) continue;
    const textOf = (each: Sentence) => {
      if (each !== said) return written(each);
      const named = withMeaning(each, task, lines.length > 0);
      const isNamed = lines.length === 0 && named !== written(each);
      return !isNamed && (about || whole.length > 1) ? explainedBy(whole, about) : named;
    };
    const text = quoted.map((each) => [isPlain ? '' : each.speaker, textOf(each)].filter(Boolean).join(': ')).join(' – ');
    tellOnce(text, said, whole);
  }
  // "It's in the old system, I can get it out" makes no to-do, but somebody waits for it.
  const known = new Set(tasks.map(({ said }) => said.startMs));
  const toldMs = new Set([...told].map(({ startMs }) => startMs));
  for (const { text, from, worth } of lines) {
    const last = sentences.find(({ startMs }) => startMs === from.at(-1)?.startMs);
    if (!last || !worth || worth.nothing > MOST_IDLE || known.has(last.startMs)) continue;
    // "I'll ask Mum. I'll tell you tomorrow" says more of a promise, unless that is done or somebody else's.
    const isElse = ({ startMs, speaker }: Pick<Sentence, 'startMs'> & { readonly speaker: string }) =>
      known.has(startMs) && (speaker !== last.speaker || !toldMs.has(startMs));
    if (from.some(isElse) || isOnlySaid(written(last)) || IS_THERE.test(written(last)) || isKept(text, last.speaker === YOU)) continue;
    const { said: whole, about, isUnclear } = things.read(last, from.length > 1);
    if (isUnclear || NO_PROMISE.test(last.words) || things.isDropped(last)) continue;
    const own = explainedBy(whole, about);
    const shown = [whose === 'user' ? '' : last.speaker, own].filter(Boolean).join(': ');
    if (isWanted(last.speaker) && isDue(nextDue(last, about) ?? dueOf(from, sentences, session))) tellOnce(shown, last, whole);
  }
  const texts = [...quotes]
    .filter(([, at]) => !leads.has(at))
    .toSorted(([, one], [, other]) => one - other)
    .map(([text]) => text);
  return texts.filter((text) => !texts.some((other) => other !== text && other.includes(text)));
}
