import { isEqual } from '../../common/equal.ts';
import { createLogger } from '../../common/logger.ts';
import type { TimelineChapter } from '../../common/services/timeline.ts';
import type { ServiceContext } from '../context.ts';
import { isUnderstood, type Sentence } from '../language/spoken-sentences.ts';
import type { Session } from '../listening/sessions.ts';
import { WHOLE_SESSION } from '../listening/stretch.ts';
import { othersIn } from '../people/speakers.ts';
import { chapterTitles } from './chapter-titles.ts';
import { newSubjects } from './subjects.ts';
import type { Listening } from './timelines.ts';

const logger = createLogger('service');

type Sources = Pick<ServiceContext, 'broker' | 'chats' | 'timelines' | 'listenings' | 'transcripts' | 'people' | 'speakers'>;

/**
 * Divides sessions by what they are about. The first chapter shows when the second one has begun. None moves later, but what
 * each is called best is known only at the end.
 */
export class Chapters {
  readonly #sources: Sources;
  /** The ended sessions of which more may come. */
  readonly #ending = new Set<number>();

  constructor(sources: Sources) {
    const { broker, chats, listenings, transcripts } = sources;
    this.#sources = sources;
    transcripts.onSaid(({ account, id }, [first]) => {
      const session = listenings.find(account, { listeningId: id });
      if (!session || !first) return;
      this.#divide(session, first.startMs);
      // A device may deliver after the end what it has recorded before.
      if (chats.find(account, session.chat)?.end_at) this.#end(session);
    });
    chats.closeAlso(({ account, id }) => {
      const session = listenings.find(account, { chatId: id });
      if (session) broker.afterCommit(() => this.#end(session));
    });
  }

  /** Recaps go by the chapters, and begin later than this to wait for the last words. */
  #end({ account, id }: Session): void {
    if (this.#ending.has(id)) return;
    this.#ending.add(id);
    const { listenings, transcripts } = this.#sources;
    const end = async () => {
      await transcripts.heardUntil(id, WHOLE_SESSION.endMs);
      this.#ending.delete(id);
      const session = listenings.find(account, { listeningId: id });
      if (session) this.#divide(session);
    };
    end().catch((failure) => logger.error('The last chapter was left as it was:', failure));
  }

  /** Looks for chapters in what was said from that moment on, or for the last ones once the session is over. */
  #divide(session: Session, sinceMs = Number.POSITIVE_INFINITY): void {
    const isOver = sinceMs === Number.POSITIVE_INFINITY;
    const sentences = this.#sources.transcripts
      .of(session.account, session.id)
      .flatMap((said) => said.sentences.map((sentence, at) => ({ ...sentence, isFirst: at === 0 })));
    const since = isOver ? sentences.length : sentences.findIndex(({ startMs }) => startMs >= sinceMs);
    const known = this.#known(session);
    const last = Math.max(0, ...known.keys());
    const begun = newSubjects(sentences, isOver, since)
      .map((place) => sentences[place]?.startMs ?? 0)
      // When two people begin to speak at once, the next sentence has the time of this chapter's first one.
      .filter((startMs) => startMs > last);
    if (begun.length === 0 && !(isOver && known.size > 0)) return;

    const starts = [...new Set([0, ...known.keys(), ...begun])].toSorted((one, other) => one - other);
    const titles = this.#titlesOf(session, sentences, starts);
    const chapters = starts.flatMap((startMs, at) => {
      const title = titles[at] || known.get(startMs)?.title;
      return title ? { startMs, title } : [];
    });
    const timeOf = (milliseconds: number) => session.started_at + Math.floor(milliseconds / 1000);
    chapters.forEach(({ startMs, title }, at) => {
      const endMs = chapters[at + 1]?.startMs ?? 0;
      const chapterId = `${session.id}-${startMs}`;
      const chapter = { chapterId, title, startMs, endMs, startedAt: timeOf(startMs), endAt: endMs && timeOf(endMs) };
      if ((isOver || startMs >= last) && !isEqual(chapter, known.get(startMs))) this.#put(session, chapter);
    });
  }

  /** The chapters that are there already, by their beginnings. */
  #known(session: Session): Map<number, TimelineChapter> {
    const rows = this.#sources.timelines.rows(session, { objectType: 'chapter' });
    return new Map(rows.flatMap(({ detail }) => (detail?.$case === 'chapter' ? [[detail.chapter.startMs, detail.chapter]] : [])));
  }

  #titlesOf(session: Session, sentences: readonly Sentence[], starts: readonly number[]): string[] {
    const { people, speakers } = this.#sources;
    const clear = sentences.filter(isUnderstood);
    const isIn = (startMs: number, at: number) => startMs >= (starts[at] ?? 0) && startMs < (starts[at + 1] ?? Number.POSITIVE_INFINITY);
    const parts = starts.map((_, at) => clear.filter(({ startMs }) => isIn(startMs, at)));
    return chapterTitles(parts, [people.nameOfUser(session.account), ...othersIn(speakers.names(session))]);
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
