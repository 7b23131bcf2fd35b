import { plainWords } from '../../common/plain-words.ts';
import type { ServiceContext } from '../context.ts';
import { splitTime } from '../language/moments.ts';
import { splitExplanation } from '../language/talk/explained-by.ts';
import { newTasks } from '../language/talk/same-tasks.ts';
import { tasksIn } from '../language/talk/spoken-requests.ts';
import { type Sentence, written } from '../language/talk/spoken-sentences.ts';
import { readWhen } from '../language/when.ts';
import type { Session } from '../listening/sessions.ts';
import type { Speech } from '../listening/transcripts.ts';
import { speakerInWords } from '../people/speakers.ts';
import { withSpeakers } from '../recaps/speech.ts';

/** Who has promised what in a meeting, and what of it is the user's to do. */

type Sources = Pick<ServiceContext, 'reader' | 'speakers'>;

const YOU = 'You';
/** Whoever is asked answers by then. */
const ANSWER_MS = 20_000;

/** What to call the user among the speakers of a session; nothing where nobody knows which one they are. */
export function userIn(session: Session, { speakers }: Pick<Sources, 'speakers'>): string | undefined {
  const user = speakers.userIn(session);
  return user ? speakerInWords(speakers.names(session), user) : undefined;
}

const POINTS = /(?<!\p{L})(?:it|that|this|them|those|these|him|her|one)(?!\p{L})/iu;
/** Whoever reads it may not be the one who is meant. */
const OF_SPEAKERS = /(?<!\p{L})(?:i|me|my|you|your)(?!\p{L})/iu;

const LITTLE = /^(?:the|an?|his|her|their)$/iu;

/** "I'll let her know (Ingrid)." Days later, nobody remembers who that was. */
function withMeaning(said: Sentence, task: string): string {
  const text = written(said);
  const [named, explanation] = splitExplanation(task);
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

/** Until when it is to be done, in seconds, where somebody has said so: the last one who did counts. */
function dueOf(quoted: readonly Sentence[], { started_at, time_zone }: Session): number | undefined {
  const times = quoted.map((each) => readWhen(written(each), started_at + Math.floor(each.startMs / 1000), time_zone));
  return times.findLast(Boolean)?.at;
}

interface Wanted {
  /** Else those of everybody. */
  readonly whose?: 'user' | 'others';
  /** What was done since. */
  readonly done?: readonly string[];
  readonly isDue?: (due: number | undefined) => boolean;
}

/** Each promise and request once, as it was said. Who says yes to a request is quoted with it: “it” alone tells nothing. */
export async function promisedIn(
  session: Session,
  speech: readonly Speech[],
  sources: Sources,
  { whose, done = [], isDue = () => true }: Wanted = {},
): Promise<string[]> {
  const { reader } = sources;
  const user = userIn(session, sources);
  const sentences = withSpeakers(session, speech, sources).map((said) => (said.speaker === user ? { ...said, speaker: YOU } : said));
  const tasks = (await tasksIn(sentences, reader)).filter(({ kind }) => kind !== 'need');
  const quotes = new Set<string>();
  const answers = new Set<Sentence>();
  for (const { said, kind, task } of await newTasks(tasks, done, reader)) {
    if (answers.has(said)) continue;
    const isNext = ({ startMs, speaker }: typeof said) =>
      startMs > said.startMs && startMs <= said.endMs + ANSWER_MS && speaker !== said.speaker;
    const answer = kind === 'request' ? sentences.find(isNext) : undefined;
    const isAgreed = answer && tasks.some((task) => task.kind === 'promise' && task.said === answer);
    const owner = kind === 'promise' ? said.speaker : answer?.speaker;
    if (whose && user !== undefined && (owner === YOU) !== (whose === 'user')) continue;
    const quoted = isAgreed ? [said, answer] : [said];
    if (isAgreed) answers.add(answer);
    if (!isDue(dueOf(quoted, session))) continue;
    const isPlain = whose === 'user' && quoted.length === 1 && said.speaker === YOU;
    const textOf = (each: Sentence) => (each === said ? withMeaning(each, task) : written(each));
    quotes.add(quoted.map((each) => [isPlain ? '' : each.speaker, textOf(each)].filter(Boolean).join(': ')).join(' – '));
  }
  return [...quotes];
}
