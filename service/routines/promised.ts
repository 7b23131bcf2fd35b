import type { ServiceContext } from '../context.ts';
import { newTasks } from '../language/talk/same-tasks.ts';
import { tasksIn } from '../language/talk/spoken-requests.ts';
import { written } from '../language/talk/spoken-sentences.ts';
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

/** Each promise and request once, as it was said. Who says yes to a request is quoted with it: “it” alone tells nothing. */
export async function promisedIn(session: Session, speech: readonly Speech[], sources: Sources, { isOwn = false } = {}): Promise<string[]> {
  const { reader } = sources;
  const user = userIn(session, sources);
  const sentences = withSpeakers(session, speech, sources).map((said) => (said.speaker === user ? { ...said, speaker: YOU } : said));
  const tasks = (await tasksIn(sentences, reader)).filter(({ kind }) => kind !== 'need');
  const quotes = new Set<string>();
  for (const { said, kind } of await newTasks(tasks, [], reader)) {
    const isNext = ({ startMs, speaker }: typeof said) =>
      startMs > said.startMs && startMs <= said.endMs + ANSWER_MS && speaker !== said.speaker;
    const answer = kind === 'request' ? sentences.find(isNext) : undefined;
    const isAgreed = answer && tasks.some((task) => task.kind === 'promise' && task.said === answer);
    const owner = kind === 'promise' ? said.speaker : answer?.speaker;
    if (isOwn && user !== undefined && owner !== YOU) continue;
    const quoted = isAgreed ? [said, answer] : [said];
    const isPlain = isOwn && quoted.length === 1 && said.speaker === YOU;
    quotes.add(quoted.map((each) => [isPlain ? '' : each.speaker, written(each)].filter(Boolean).join(': ')).join(' – '));
  }
  return [...quotes];
}
