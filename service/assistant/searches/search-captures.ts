import { withRelated } from '../../language/language.ts';
import { passageOf, sentencesOfFile } from '../../language/passage.ts';
import { sourceLine } from '../../language/source-line.ts';
import type { Search } from './searches.ts';

const LIMIT = 30;

/** What an answer calls each kind. */
const NAMES: Readonly<Record<string, string>> = {
  highlight: 'key moment',
  recording: 'recording',
  photo: 'photo',
  video: 'video',
  file: 'file',
};

const captureLink = (id: string, type: string) => `[Your ${NAMES[type] ?? 'note'}](zelu://capture?${new URLSearchParams({ id })})`;

export const searchCaptures: Search = {
  name: 'search_captures',
  place: 'your captures',
  find: ({ chat, account, words, now, timeZone, limit = LIMIT, isQuick, since }, { timelines, listenings }) =>
    timelines.captures
      .search(account, withRelated(words), limit, isQuick ? listenings.find(account, { chatId: chat })?.id : undefined, since)
      .map(({ captureId, captureType, title, text, summary, createdAt }) => ({
        text: passageOf(sentencesOfFile(text || summary || title), words),
        subject: title,
        source: sourceLine({ place: captureLink(captureId, captureType), at: createdAt }, now, timeZone),
        createdAt,
        record: `capture/${captureId}`,
      })),
};
