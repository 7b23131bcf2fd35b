import { isEqual } from '../../common/equal.ts';
import type { TimelineChapter } from '../../common/services/timeline.ts';
import type { ServiceContext } from '../context.ts';
import { isUnderstood, type Sentence } from '../language/talk/spoken-sentences.ts';
import type { Session } from '../listening/sessions.ts';
import type { Speech } from '../listening/transcripts.ts';
import { othersIn } from '../people/speakers.ts';
import { chapterTitles } from './chapter-titles.ts';
import { LOOKS_BACK, newSubjects, type Spoken } from './subjects.ts';
import type { Timelines } from './timelines.ts';

type Sources = Pick<ServiceContext, 'store' | 'timelines' | 'listenings' | 'transcripts' | 'people' | 'speakers' | 'recaps'>;

/** Each paragraph has a sentence at least. */
const RECENT = LOOKS_BACK + 50;
/** When hours of talk come at once, so many sentences are read in one piece: nobody is held up meanwhile. */
const STRETCH = 200;

const spokenIn = (speech: readonly Speech[]) =>
  speech.flatMap(({ sentences }) => sentences.map((sentence, at) => ({ ...sentence, isFirst: at === 0 })));

const placeOf = (sentences: readonly Sentence[], sinceMs: number) => sentences.findIndex(({ startMs }) => startMs >= sinceMs);

/** When new chapters begin, after the last one that is known. */
const begunIn = (sentences: readonly (Spoken & Sentence)[], isOver: boolean, since: number, last = 0) =>
  newSubjects(sentences, isOver, { since, last: placeOf(sentences, last) })
    .map((place) => sentences[place]?.startMs ?? 0)
    // When two people begin to speak at once, the next sentence has the time of this chapter's first one.
    .filter((startMs) => startMs > last);

/**
 * Divides sessions by what they are about. The first chapter shows when the second one has begun. None moves later, but what
 * the last one is about is known only at the end.
 */
export class Chapters {
  readonly #sources: Sources;
  /** From when on sessions are still to be read, by their ids. */
  readonly #unread = new Map<number, number>();

  constructor(sources: Sources) {
    const { listenings, transcripts } = sources;
    this.#sources = sources;
    transcripts.onSaid(({ account, id }, [first]) => {
      const session = listenings.find(account, { listeningId: id });
      if (session && first && !this.#isNoted(session)) this.#hear(session, first.startMs);
    });
    transcripts.onWhole((session) => {
      if (!this.#isNoted(session)) this.#divide(session);
    });
  }

  /** Whether its recap says what its chapters are. */
  #isNoted({ account, chat }: Session): boolean {
    return Boolean(this.#sources.recaps.find(account, { chat })?.notes);
  }

  /** While people talk, only what was said lately can tell of a new chapter. */
  #hear(session: Session, sinceMs: number): void {
    const unreadMs = this.#unread.get(session.id);
    if (unreadMs !== undefined) return void this.#unread.set(session.id, Math.min(unreadMs, sinceMs));
    const { offset, paragraphs } = this.#sources.transcripts.page(session, RECENT);
    const sentences = spokenIn(paragraphs);
    const since = placeOf(sentences, sinceMs);
    // A device may deliver late what it recorded before.
    const isLate = offset > 0 && since <= LOOKS_BACK;
    const last = this.#startsOf(session).at(-1);
    if (isLate || begunIn(sentences, false, since, last).length > 0) this.#divide(session, sinceMs);
  }

  /** When its chapters begin that are known by now. */
  #startsOf(session: Session): number[] {
    const rows = this.#sources.timelines.rows(session, { objectType: 'chapter' });
    const starts = rows.flatMap(({ detail }) => (detail?.$case === 'chapter' ? detail.chapter.startMs : []));
    return starts.toSorted((one, other) => one - other);
  }

  /** Looks for chapters in what was said from that moment on; without one, the session is over. */
  #divide(session: Session, newMs?: number): void {
    const all = spokenIn(this.#sources.transcripts.of(session.account, session.id));
    const isOver = newMs === undefined;
    const sinceMs = newMs ?? this.#unread.get(session.id);
    this.#unread.delete(session.id);
    const known = this.#startsOf(session);
    const last = known.at(-1) ?? 0;
    // Words that come late can't change the chapters that are known.
    const since = sinceMs === undefined ? all.length : placeOf(all, Math.max(sinceMs, last));
    const rest =
      isOver || since < 0 ? -1 : all.findIndex(({ startMs }, at) => at >= since + STRETCH && startMs > (all[since]?.startMs ?? 0));
    const sentences = rest < 0 ? all : all.slice(0, rest);
    const begun = begunIn(sentences, isOver, since, last);
    const isNews = begun.length > 0 || (isOver && known.length > 0);
    if (isNews) this.#show(session, sentences, [...new Set([0, ...known, ...begun])], last);
    if (rest >= 0) this.#readLater(session, all[rest]?.startMs ?? 0);
  }

  #readLater(session: Session, sinceMs: number): void {
    this.#unread.set(session.id, sinceMs);
    setImmediate(() => {
      const unreadMs = this.#unread.get(session.id);
      // The session may have ended meanwhile, with all that was left.
      if (unreadMs !== undefined && this.#sources.store.open) this.#divide(session, unreadMs);
    });
  }

  /** Shows the chapters from that moment on, of all that begin at these times. */
  #show(session: Session, sentences: readonly Sentence[], starts: readonly number[], fromMs: number): void {
    const { people, speakers, timelines } = this.#sources;
    const clear = sentences.filter(isUnderstood);
    const shown = starts.filter((start) => start >= fromMs);
    // All that came before only tells whom people talk to.
    const borders = fromMs > 0 ? [0, ...shown] : shown;
    const parts = borders.map((start, at) => clear.filter(({ startMs }) => startMs >= start && startMs < (borders[at + 1] ?? Infinity)));
    const names = [people.nameOfUser(session.account), ...othersIn(speakers.names(session))];
    for (const [at, title] of chapterTitles(parts, names, borders.length - shown.length).entries()) {
      const [startMs = 0, endMs = 0] = shown.slice(at);
      if (title) putChapter(timelines, session, { title, startMs, endMs });
    }
  }
}

const idOf = (session: Session, startMs: number) => `${session.id}-${startMs}`;

/** Puts it where it began: what came meanwhile stands below it. */
function putChapter(
  timelines: Timelines,
  session: Session,
  { title, startMs, endMs }: Pick<TimelineChapter, 'title' | 'startMs' | 'endMs'>,
): void {
  const timeOf = (milliseconds: number) => session.started_at + Math.floor(milliseconds / 1000);
  const [chapterId, startedAt] = [idOf(session, startMs), timeOf(startMs)];
  const id = `chapter-${chapterId}`;
  const chapter = { chapterId, title, startMs, endMs, startedAt, endAt: endMs && timeOf(endMs) };
  const detail = { $case: 'chapter', chapter } as const;
  if (isEqual(timelines.find(session, id)?.detail, detail)) return;
  const before = timelines.rows(session).filter(({ createdAt }) => createdAt < startedAt);
  const sortSeq = before.reduce((last, row) => Math.max(last, row.sortSeq), 0);
  timelines.put(session, { id, objectType: 'chapter', objectId: chapterId, title, sortSeq, createdAt: startedAt, detail });
}

/** Divides a session that has ended anew, as its recap does. What is about one thing has no chapters. */
export function replaceChapters(
  timelines: Timelines,
  session: Session,
  chapters: readonly Pick<TimelineChapter, 'title' | 'startMs'>[],
): void {
  const shown = chapters.length > 1 ? chapters : [];
  const ids = new Set(shown.map(({ startMs }) => idOf(session, startMs)));
  for (const { objectId } of timelines.rows(session, { objectType: 'chapter' })) {
    if (!ids.has(objectId)) timelines.removeObject(session.account, 'chapter', objectId);
  }
  for (const [at, { title, startMs }] of shown.entries()) {
    putChapter(timelines, session, { title, startMs, endMs: shown[at + 1]?.startMs ?? 0 });
  }
}
