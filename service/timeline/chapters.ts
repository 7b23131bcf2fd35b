import type { TimelineChapter } from '../../common/services/timeline.ts';
import type { ServiceContext } from '../context.ts';
import type { Speech } from '../listening/transcripts.ts';
import type { Listening } from './timelines.ts';
import { nextTopic, tellingWords, topicOfWords } from './topics.ts';

/** Earlier ones were looked at when they came. */
const LATEST = 100;

type Sources = Pick<ServiceContext, 'timelines' | 'listenings' | 'transcripts'>;

/** Divides sessions by what they are about. The first chapter shows when the second one has begun. */
export class Chapters {
  readonly #sources: Sources;

  constructor(sources: Sources) {
    const { transcripts } = sources;
    this.#sources = sources;
    transcripts.onSaid((listening) => {
      const speech = transcripts.of(listening.account, listening.id);
      // What comes in after a bad line can be about several things.
      while (this.#divide(listening, speech));
    });
  }

  /** Answers whether there was a chapter to begin. */
  #divide(listening: Listening, speech: readonly Speech[]): boolean {
    const { timelines, listenings } = this.#sources;
    const known = timelines.rows(listening, { objectType: 'chapter' });
    const last = known.flatMap(({ detail }) => (detail?.$case === 'chapter' ? detail.chapter.startMs : [])).at(-1) ?? 0;
    const chapter = speech.filter(({ startMs }) => startMs >= last);
    const skipped = Math.max(0, chapter.length - LATEST);
    const place = nextTopic(chapter.slice(skipped).map(({ words }) => words));
    const next = place === undefined ? undefined : chapter[skipped + place];
    const session = listenings.find(listening.account, { listeningId: listening.id });
    // When two people begin to speak at once, the next text has the time of this chapter's first one.
    if (!next || next.startMs === last || !session) return false;
    const told = speech.map(({ startMs, words }) => ({ startMs, telling: tellingWords(words) }));
    const put = (startMs: number, endMs: number) => {
      const isWithin = (moment: number) => moment >= startMs && (endMs === 0 || moment < endMs);
      const texts = (wanted: boolean) => told.filter((said) => isWithin(said.startMs) === wanted).map(({ telling }) => telling);
      const timeOf = (milliseconds: number) => session.started_at + Math.floor(milliseconds / 1000);
      const title = topicOfWords(texts(true), texts(false));
      this.#put(listening, {
        chapterId: `${listening.id}-${startMs}`,
        title,
        startMs,
        endMs,
        startedAt: timeOf(startMs),
        endAt: endMs && timeOf(endMs),
      });
    };
    put(last, next.startMs);
    put(next.startMs, 0);
    return true;
  }

  /** Shows it where it began: what came meanwhile stands below it. */
  #put(listening: Listening, chapter: TimelineChapter): void {
    const { timelines } = this.#sources;
    const { chapterId, title, startedAt } = chapter;
    const sortSeq = timelines.rows(listening).findLast(({ createdAt }) => createdAt < startedAt)?.seq ?? 0;
    const detail = { $case: 'chapter', chapter } as const;
    timelines.put(listening, { id: `chapter-${chapterId}`, objectType: 'chapter', objectId: chapterId, title, sortSeq, detail });
  }
}
