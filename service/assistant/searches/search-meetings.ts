import { wordsIn } from '../../language/language.ts';
import { sourceLine } from '../../language/source-line.ts';
import { written } from '../../language/talk/spoken-sentences.ts';
import { plain, type Remark } from '../../language/write-markdown.ts';
import type { Saying, Speech } from '../../listening/transcripts.ts';
import { whoSays } from '../../people/speakers.ts';
import { sessionLink } from '../links.ts';
import { withOtherWords } from './search-words.ts';
import type { Finding, Search, Sources } from './searches.ts';

const LIMIT = 30;
/** How much of what was said before tells what a passage is about. */
const BEFORE = 15;
const AFTER = 3;
const REPLIES = 2;

/** Somebody takes back what was said, which can be long ago. */
const CORRECTION = /\b(?:(?:was|were) wrong|correct something|looked it up|it isn['’]t|changed (?:it|that)|in fact)\b/i;

/** Some add a remark to what they ask: "What does it cost now? You said four thousand." */
const asks = ({ sentences }: Speech) => sentences.slice(-2).some(({ end }) => end === '?');
const textOf = ({ sentences }: Speech): string => sentences.map(written).join(' ');

/** What was said around a saying. */
interface Exchange {
  /** Who said it, where the user has named them or is it. */
  readonly speaker?: string | undefined;
  readonly text: string;
  readonly replies: readonly Remark[];
  readonly after: readonly Remark[];
  readonly before: readonly string[];
  readonly isCorrection?: boolean;
  /** From 0 at the begin of the session to 1 at its end: what is said later holds. */
  readonly place: number;
}

/** Reads each session once for all that was found in it. */
function exchanges(account: number, { listenings, transcripts, speakers }: Sources): (saying: Saying) => Exchange {
  const sessions = new Map<number, { speech: readonly Speech[]; nameOf: (said: Speech) => string | undefined }>();
  const read = (chat: number) => {
    const session = listenings.find(account, { chatId: chat });
    const speech = session ? transcripts.of(account, session.id) : [];
    return { speech, nameOf: session ? whoSays(speech, speakers.names(session)) : () => undefined };
  };
  return ({ chat, startMs, words }) => {
    const { speech, nameOf } = sessions.get(chat) ?? read(chat);
    sessions.set(chat, { speech, nameOf });
    const at = speech.findIndex((said) => said.startMs === startMs && said.words === words);
    const said = speech[at];
    if (!said) return { text: words, replies: [], after: [], before: [], place: 0 };
    const after = speech.slice(at + 1, at + 1 + AFTER).map((reply) => ({ speaker: nameOf(reply), text: textOf(reply) }));
    const isCorrection = CORRECTION.test(textOf(said));
    const before = speech.slice(Math.max(0, at - BEFORE), at);
    return {
      speaker: nameOf(said),
      isCorrection,
      text: textOf(said),
      replies: asks(said) ? after.slice(0, REPLIES) : [],
      after,
      before: before.map(textOf).reverse(),
      place: at / speech.length,
    };
  };
}

export const searchMeetings: Search = {
  name: 'search_meetings',
  place: 'your meetings',
  find({ chat: asked, account, words, now, timeZone, limit = LIMIT, isQuick, since }, sources) {
    const { transcripts } = sources;
    const holds = (sayings: readonly Saying[]) => Math.max(0, ...sayings.map((saying) => wordsIn(saying.words, words).length));
    const search = (chat?: number) => withOtherWords(words, (some) => transcripts.search(account, some, limit, chat, since));
    const own = search(asked);
    const all = search();
    // Who asks during a meeting means this one, unless only another one answers.
    const sayings = isQuick || (own.length > 0 && holds(own) >= holds(all)) ? own : all;
    const around = exchanges(account, sources);
    return sayings.map((saying): Finding => {
      const { startMs, sessionStartedAt, chat, title } = saying;
      const { speaker = '', text, replies, after, before, place: part, isCorrection = false } = around(saying);
      const createdAt = sessionStartedAt + Math.floor(startMs / 1000);
      const place = chat === asked ? '' : sessionLink({ id: chat, title });
      return {
        text,
        replies,
        after,
        speaker,
        before,
        isCorrection,
        subject: `${speaker} ${title}`,
        source: sourceLine({ by: plain(speaker), place, at: createdAt }, now, timeZone),
        createdAt,
        record: `session/${chat}`,
        session: chat,
        place: part,
      };
    });
  },
};
