import { withCapitals } from '../../common/spoken-words.ts';
import { withRelated, wordsIn } from '../language/language.ts';
import { describeClock, describeDay } from '../language/wall-clock.ts';
import { plain } from '../language/write-markdown.ts';
import type { Saying } from '../listening/transcripts.ts';
import type { Finding, Search } from './abilities.ts';

const LIMIT = 30;

export const searchMeetings: Search = {
  name: 'search_meetings',
  place: 'your meetings',
  find({ question, account, words, now, timeZone, limit = LIMIT, isQuick }, { transcripts }) {
    const wanted = withRelated(words);
    const holds = (sayings: readonly Saying[]) => Math.max(0, ...sayings.map((saying) => wordsIn(saying.words, words).length));
    const own = transcripts.search(account, wanted, limit, question.chat.id);
    const all = transcripts.search(account, wanted, limit);
    // Who asks during a meeting means this one, unless only another one answers.
    const sayings = isQuick || (own.length > 0 && holds(own) >= holds(all)) ? own : all;
    return sayings.map(({ words, startMs, sessionStartedAt, chat, title }): Finding => {
      const createdAt = sessionStartedAt + Math.floor(startMs / 1000);
      const meeting = chat === question.chat.id ? 'in this session' : `in “${plain(title)}”`;
      const moment = `at ${describeClock(createdAt, timeZone)} on ${describeDay(createdAt, now, timeZone)}`;
      return { text: withCapitals(words), source: `This was said ${moment}, ${meeting}.`, createdAt };
    });
  },
};
