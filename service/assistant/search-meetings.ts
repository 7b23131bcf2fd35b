import { withRelated, wordsIn } from '../language/language.ts';
import { written } from '../language/spoken-sentences.ts';
import { describeClock, describeDay } from '../language/wall-clock.ts';
import { plain } from '../language/write-markdown.ts';
import type { Saying, Speech } from '../listening/transcripts.ts';
import type { Finding, Search, Sources } from './abilities.ts';

const LIMIT = 30;
/** How much of what was said before tells what a passage is about. */
const BEFORE = 8;
const LONGEST_REPLIES = 2;

const textOf = ({ sentences }: Speech): string => sentences.map(written).join(' ');

/** What was said around a saying. */
interface Exchange {
  readonly text: string;
  readonly replies: string;
  readonly before: string;
  /** From 0 at the begin of the session to 1 at its end: what is said later holds. */
  readonly place: number;
}

/** Reads each session once for all that was found in it. */
function exchanges(account: number, { listenings, transcripts }: Sources): (saying: Saying) => Exchange {
  const sessions = new Map<number, Speech[]>();
  return ({ chat, startMs, words }) => {
    const session = listenings.find(account, { chatId: chat });
    const speech = sessions.get(chat) ?? (session ? transcripts.of(account, session.id) : []);
    sessions.set(chat, speech);
    const at = speech.findIndex((said) => said.startMs === startMs && said.words === words);
    const said = speech[at];
    if (!said) return { text: words, replies: '', before: '', place: 0 };
    const asks = said.sentences.at(-1)?.end === '?';
    const replies = asks ? speech.slice(at + 1, at + 1 + LONGEST_REPLIES) : [];
    return {
      text: textOf(said),
      replies: replies.map(textOf).join(' – '),
      before: speech.slice(Math.max(0, at - BEFORE), at).map(textOf).join(' '),
      place: at / speech.length,
    };
  };
}

export const searchMeetings: Search = {
  name: 'search_meetings',
  place: 'your meetings',
  find({ question, account, words, now, timeZone, limit = LIMIT, isQuick }, sources) {
    const { transcripts } = sources;
    const wanted = withRelated(words);
    const holds = (sayings: readonly Saying[]) => Math.max(0, ...sayings.map((saying) => wordsIn(saying.words, words).length));
    const own = transcripts.search(account, wanted, limit, question.chat.id);
    const all = transcripts.search(account, wanted, limit);
    // Who asks during a meeting means this one, unless only another one answers.
    const sayings = isQuick || (own.length > 0 && holds(own) >= holds(all)) ? own : all;
    const around = exchanges(account, sources);
    return sayings.map((saying): Finding => {
      const { startMs, sessionStartedAt, chat, title } = saying;
      const { text, replies, before, place } = around(saying);
      const createdAt = sessionStartedAt + Math.floor(startMs / 1000);
      const meeting = chat === question.chat.id ? 'in this session' : `in “${plain(title)}”`;
      const moment = `at ${describeClock(createdAt, timeZone)} on ${describeDay(createdAt, now, timeZone)}`;
      return {
        text: replies ? `${text} – ${replies}` : text,
        beside: `${title} ${before}`,
        source: `This was said ${moment}, ${meeting}.`,
        createdAt,
        session: chat,
        place,
      };
    });
  },
};
