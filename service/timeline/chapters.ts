import { isEqual } from '../../common/equal.ts';
import type { TimelineChapter } from '../../common/services/timeline.ts';
import type { ServiceContext } from '../context.ts';
import { isUnderstood, type Sentence } from '../language/spoken-sentences.ts';
import type { Session } from '../listening/sessions.ts';
import { othersIn } from '../people/speakers.ts';
import { chapterTitles } from './chapter-titles.ts';
import { newSubjects } from './subjects.ts';
import type { Listening } from './timelines.ts';

type Sources = Pick<ServiceContext, 'timelines' | 'listenings' | 'transcripts' | 'people' | 'speakers'>;

/**
 * Divides sessions by what they are about. The first chapter shows when the second one has begun. None moves later, but what
 * the last one is about is known only at the end.
 */
export class Chapters {
  readonly #sources: Sources;

  constructor(sources: Sources) {
    const { listenings, transcripts } = sources;
    this.#sources = sources;
    transcripts.onSaid(({ account, id }, [first]) => {
      const session = listenings.find(account, { listeningId: id });
      if (session && first) this.#divide(session, first.startMs);
    });
    transcripts.onWhole((session) => this.#divide(session));
  }

  /** Looks for chapters in what was said from that moment on; without one, the session is over. */
  #divide(session: Session, sinceMs?: number): void {
    const { timelines, transcripts } = this.#sources;
    const sentences = transcripts
      .of(session.account, session.id)
      .flatMap((said) => said.sentences.map((sentence, at) => ({ ...sentence, isFirst: at === 0 })));
    const isOver = sinceMs === undefined;
    const since = isOver ? sentences.length : sentences.findIndex(({ startMs }) => startMs >= sinceMs);
    const known = timelines
      .rows(session, { objectType: 'chapter' })
      .flatMap(({ detail }) => (detail?.$case === 'chapter' ? detail.chapter.startMs : []))
      .toSorted((one, other) => one - other);
    const last = known.at(-1) ?? 0;
    const begun = newSubjects(sentences, isOver, since)
      .map((place) => sentences[place]?.startMs ?? 0)
      // When two people begin to speak at once, the next sentence has the time of this chapter's first one.
      .filter((startMs) => startMs > last);
    const isNews = begun.length > 0 || (isOver && known.length > 0);
    if (isNews) this.#show(session, sentences, [...new Set([0, ...known, ...begun])], last);
  }

  /** Shows the chapters from that moment on, of all that begin at these times. */
  #show(session: Session, sentences: readonly Sentence[], starts: readonly number[], fromMs: number): void {
    const { people, speakers } = this.#sources;
    const clear = sentences.filter(isUnderstood);
    const parts = starts.map((start, at) => clear.filter(({ startMs }) => startMs >= start && startMs < (starts[at + 1] ?? Infinity)));
    const names = [people.nameOfUser(session.account), ...othersIn(speakers.names(session))];
    const from = starts.indexOf(fromMs);
    const timeOf = (milliseconds: number) => session.started_at + Math.floor(milliseconds / 1000);
    for (const [at, title] of chapterTitles(parts, names, from).entries()) {
      const [startMs = 0, endMs = 0] = starts.slice(from + at);
      const chapterId = `${session.id}-${startMs}`;
      if (title) this.#put(session, { chapterId, title, startMs, endMs, startedAt: timeOf(startMs), endAt: endMs && timeOf(endMs) });
    }
  }

  /** Puts it where it began: what came meanwhile stands below it. */
  #put(listening: Listening, chapter: TimelineChapter): void {
    const { timelines } = this.#sources;
    const { chapterId, title, startedAt } = chapter;
    const id = `chapter-${chapterId}`;
    const detail = { $case: 'chapter', chapter } as const;
    if (isEqual(timelines.find(listening, id)?.detail, detail)) return;
    const before = timelines.rows(listening).filter(({ createdAt }) => createdAt < startedAt);
    const sortSeq = before.reduce((last, row) => Math.max(last, row.sortSeq), 0);
    timelines.put(listening, { id, objectType: 'chapter', objectId: chapterId, title, sortSeq, createdAt: startedAt, detail });
  }
}
