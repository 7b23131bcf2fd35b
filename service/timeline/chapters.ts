import type { TimelineChapter } from '../../common/services/timeline.ts';
import type { ServiceContext } from '../context.ts';
import { isClear, type Sentence, written } from '../language/spoken-sentences.ts';
import type { Listening } from './timelines.ts';
import { chapterTitle, nextTopic } from './topics.ts';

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
      const sentences = transcripts.of(listening.account, listening.id).flatMap((said) => said.sentences);
      // What comes in after a bad line can be about several things.
      while (this.#divide(listening, sentences));
    });
  }

  /** Answers whether there was a chapter to begin. */
  #divide(listening: Listening, sentences: readonly Sentence[]): boolean {
    const { timelines, listenings } = this.#sources;
    const known = timelines.rows(listening, { objectType: 'chapter' });
    const last = known.flatMap(({ detail }) => (detail?.$case === 'chapter' ? detail.chapter.startMs : [])).at(-1) ?? 0;
    const chapter = sentences.filter(({ startMs }) => startMs >= last);
    const skipped = Math.max(0, chapter.length - LATEST);
    const place = nextTopic(chapter.slice(skipped).map(({ words }) => words));
    const next = place === undefined ? undefined : chapter[skipped + place];
    const session = listenings.find(listening.account, { listeningId: listening.id });
    // When two people begin to speak at once, the next text has the time of this chapter's first one.
    if (!next || next.startMs === last || !session) return false;
    const clear = sentences.filter(isClear);
    const put = (startMs: number, endMs: number) => {
      const isWithin = (moment: number) => moment >= startMs && (endMs === 0 || moment < endMs);
      const things = (wanted: boolean) => clear.filter((said) => isWithin(said.startMs) === wanted).flatMap((said) => said.things);
      const timeOf = (milliseconds: number) => session.started_at + Math.floor(milliseconds / 1000);
      this.#put(listening, {
        chapterId: `${listening.id}-${startMs}`,
        title: chapterTitle(things(true), things(false), clear.map(written)),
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
    const before = timelines.rows(listening).filter(({ createdAt }) => createdAt < startedAt);
    const sortSeq = before.reduce((last, row) => Math.max(last, row.sortSeq), 0);
    const detail = { $case: 'chapter', chapter } as const;
    const place = { sortSeq, createdAt: startedAt };
    timelines.put(listening, { id: `chapter-${chapterId}`, objectType: 'chapter', objectId: chapterId, title, ...place, detail });
  }
}
