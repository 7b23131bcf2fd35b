import { createLogger } from '../../common/logger.ts';
import type { TimelineChapter } from '../../common/services/timeline.ts';
import type { ServiceContext } from '../context.ts';
import { isUnderstood } from '../language/spoken-sentences.ts';
import type { Session } from '../listening/sessions.ts';
import { WHOLE_SESSION } from '../listening/stretch.ts';
import { othersIn } from '../people/speakers.ts';
import { chapterTitles } from './chapter-titles.ts';
import { newSubjects } from './subjects.ts';
import type { Listening } from './timelines.ts';

const logger = createLogger('service');

type Sources = Pick<ServiceContext, 'broker' | 'chats' | 'timelines' | 'listenings' | 'transcripts' | 'recaps' | 'people' | 'speakers'>;

/**
 * Divides sessions by what they are about. The first chapter shows when the second one has begun. None moves later, but what
 * each is called best is known only at the end.
 */
export class Chapters {
  readonly #sources: Sources;
  /** The ended sessions of which more may come. */
  readonly #ending = new Set<number>();

  constructor(sources: Sources) {
    const { broker, chats, listenings, transcripts, recaps } = sources;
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
    // The last service may have ended before it came to this.
    for (const { account, listening } of recaps.unwritten()) {
      const session = listenings.find(account, { listeningId: listening });
      if (session?.end_at) this.#end(session);
    }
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
    const known = this.#sources.timelines
      .rows(session, { objectType: 'chapter' })
      .flatMap(({ detail }) => (detail?.$case === 'chapter' ? detail.chapter.startMs : []))
      .toSorted((one, other) => one - other);
    const last = known.at(-1) ?? 0;
    const begun = newSubjects(sentences, isOver, since)
      .map((place) => sentences[place]?.startMs ?? 0)
      // When two people begin to speak at once, the next sentence has the time of this chapter's first one.
      .filter((startMs) => startMs > last);
    if (begun.length === 0 && !(isOver && known.length > 0)) return;

    const starts = [...new Set([0, ...known, ...begun])];
    const from = starts.indexOf(last);
    const { people, speakers } = this.#sources;
    const clear = sentences.filter(isUnderstood);
    const parts = starts.map((start, at) => clear.filter(({ startMs }) => startMs >= start && startMs < (starts[at + 1] ?? Infinity)));
    const titles = chapterTitles(parts, [people.nameOfUser(session.account), ...othersIn(speakers.names(session))], from);
    const timeOf = (milliseconds: number) => session.started_at + Math.floor(milliseconds / 1000);
    for (const [at, title] of titles.entries()) {
      const [startMs = 0, endMs = 0] = starts.slice(from + at);
      const chapterId = `${session.id}-${startMs}`;
      if (title) this.#put(session, { chapterId, title, startMs, endMs, startedAt: timeOf(startMs), endAt: endMs && timeOf(endMs) });
    }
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
