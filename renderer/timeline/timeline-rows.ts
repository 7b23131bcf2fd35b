import { typedNoteTitle } from '../../common/derived-title.ts';
import { isRecord, listOf, parseJson } from '../../common/loose-values.ts';
import type { TimelineCapture, TimelineItem } from '../../common/services/timeline.ts';
import { agentCardsToLocal, type LocalCard } from '../content/cards/model/local-card.ts';
import type { RouteDetailTarget } from '../workspace/navigation/targets.ts';
import { listeningDetailLocalCard, timelineRoutineCard, timelineTodoCard } from './timeline-cards.ts';

/** What a listening has brought forth, as the views draw it: one row for each item of its timeline. All times are in milliseconds. */

export interface TimelineRowSource {
  readonly kind: 'chapter' | 'status' | 'routine' | 'recap' | 'action-spotter' | 'quick-capture' | 'sidekick' | 'people' | 'insight';
  readonly label?: string;
  /** The routine that made it, where the page knows it. */
  readonly sidekickId?: string;
  /** The name of its glyph, for want of a picture. */
  readonly icon?: string;
  readonly avatarUrl?: string;
}

interface RowBase {
  /** Its place in the ledger. Rows that only this page has lie above all others. */
  readonly seq: number;
  readonly id: string;
  readonly createdAt: number;
  readonly objectType: string;
  readonly objectId: string;
  /** "sidekick" for a routine, "user", and others. */
  readonly actorType: string;
  readonly actorId: string;
  readonly iconUrl: string;
  readonly title: string;
  readonly source: TimelineRowSource;
}

export interface TimelineMessageRow extends RowBase {
  readonly kind: 'listening_message';
  /** Markdown. */
  readonly text: string;
  readonly outputId?: string;
  readonly outputTitle?: string;
  /** "writing", "withdrawn", or anything else once it is finished. */
  readonly status: string;
  readonly statusLine: string;
  readonly cards: readonly LocalCard[];
  /** The recap that it was written for, where it says so. */
  readonly sourceRecapId?: string;
}

export interface TimelineChapterRow extends RowBase {
  readonly kind: 'chapter';
  readonly chapterTitle: string;
  /** Since the session's start. */
  readonly startMs: number;
  readonly endMs: number;
  /** 0 when it isn't known. */
  readonly startedAt: number;
}

export interface TimelineCaptureVM
  extends Pick<
    TimelineCapture,
    'captureId' | 'captureType' | 'title' | 'rangeStartMs' | 'rangeEndMs' | 'resourceId' | 'fileType' | 'status'
  > {
  /** The title that the user gave a note. */
  readonly heading: string;
  readonly excerpt: string;
  /** It is on its way to the service. */
  readonly pending: boolean;
}

/** What opens for a capture: recordings have a page of their own, and all else is a file. */
export const timelineCaptureTarget = ({ captureId, captureType, resourceId }: TimelineCaptureVM): RouteDetailTarget =>
  captureType === 'recording' ? { routeId: 'capture', captureId } : { routeId: 'resource', resourceId };

export interface TimelineRecapVM {
  readonly recapId: string;
  readonly recapKind: string;
  /** "ready", "failed", or anything else while it is being written. */
  readonly status: string;
  readonly contentState: string;
  readonly title: string;
  readonly summary: string;
  readonly startedAt: number;
  readonly endAt: number;
  /** The user has asked for it, and the service has no row for it yet. */
  readonly placeholder?: true;
}

export interface TimelineCardRow extends RowBase {
  readonly kind: 'task' | 'todo' | 'routine';
  readonly card: LocalCard;
}

export type TimelineRow =
  | TimelineMessageRow
  | TimelineChapterRow
  | TimelineCardRow
  | (RowBase & { readonly kind: 'capture'; readonly capture: TimelineCaptureVM })
  | (RowBase & { readonly kind: 'recap'; readonly recap: TimelineRecapVM })
  | (RowBase & { readonly kind: 'status' | 'unknown' });

/** How a routine is named and drawn, by its id; nothing for one that the page doesn't know. */
export type SidekickLookup = (id: string) => { readonly name: string; readonly icon?: string; readonly iconUrl: string } | undefined;

const toMs = (seconds: number) => seconds * 1000;

export function timelineRowFromItem(item: TimelineItem, sidekickFor?: SidekickLookup): TimelineRow {
  const { seq, id, objectType, objectId, actorType, actorId, iconUrl, title, detail } = item;
  const cards = cardsOf(item);
  const source = timelineSource(item, sidekickFor, cards);
  const base = { seq, id, createdAt: toMs(item.createdAt), objectType, objectId, actorType, actorId, iconUrl, title, source };
  switch (detail?.$case) {
    case 'listeningMessage': {
      const { text, status, statusLine, outputId, title: outputTitle, source: origin } = detail.listeningMessage;
      return {
        ...base,
        kind: 'listening_message',
        text,
        status,
        statusLine,
        cards,
        ...(outputId && { outputId }),
        ...(outputTitle && { outputTitle }),
        ...(origin?.recapId && { sourceRecapId: origin.recapId }),
      };
    }
    case 'chapter': {
      const { title: chapterTitle, startMs, endMs, startedAt } = detail.chapter;
      return { ...base, kind: 'chapter', chapterTitle, startMs, endMs, startedAt: toMs(startedAt) };
    }
    case 'capture':
      return { ...base, kind: 'capture', capture: timelineCaptureVM(detail.capture, item.isLoading) };
    case 'routine':
      return { ...base, kind: 'routine', card: timelineRoutineCard(id, detail.routine, iconUrl) };
    case 'recap': {
      const { recapId, recapKind, status, contentState, title, summary, startedAt, endAt } = detail.recap;
      const times = { startedAt: toMs(startedAt), endAt: toMs(endAt) };
      return { ...base, kind: 'recap', recap: { recapId, recapKind, status, contentState, title, summary, ...times } };
    }
    case 'detailJson': {
      const card = listeningDetailLocalCard(objectType, detail.detailJson, id);
      return card && (objectType === 'task' || objectType === 'todo') ? { ...base, kind: objectType, card } : { ...base, kind: 'unknown' };
    }
    default:
      if (objectType === 'todo' && objectId) return { ...base, kind: 'todo', card: timelineTodoCard(id, objectId) };
      return { ...base, kind: objectType === 'status' ? 'status' : 'unknown' };
  }
}

/** Each text holds one card or a list of them. */
function cardsOf({ id, detail }: TimelineItem): LocalCard[] {
  if (detail?.$case !== 'listeningMessage') return [];
  const cards = detail.listeningMessage.cardsJson.flatMap((json) => {
    const value = parseJson(json);
    return (isRecord(value) ? [value] : listOf(value)).filter(isRecord);
  });
  return agentCardsToLocal(cards, id);
}

const OWN_SOURCES = ['chapter', 'routine', 'recap'] as const;

/** Who has made it, as the views say it. */
export function timelineSource(item: TimelineItem, sidekickFor?: SidekickLookup, cards = cardsOf(item)): TimelineRowSource {
  const { objectType, actorType, actorId, title } = item;
  const own = OWN_SOURCES.find((kind) => kind === objectType);
  if (own) return { kind: own };
  if (objectType === 'status') return { kind: 'status', label: title };
  const sidekick = actorType === 'sidekick' ? sidekickFor?.(actorId) : undefined;
  const maker = sidekick?.name && {
    label: sidekick.name,
    sidekickId: actorId,
    ...(sidekick.icon && { icon: sidekick.icon }),
    ...(sidekick.iconUrl && { avatarUrl: sidekick.iconUrl }),
  };
  if (objectType === 'todo' || objectType === 'task') return { kind: 'action-spotter', ...maker };
  if (actorType === 'user') return { kind: 'quick-capture' };
  if (maker) return { kind: 'sidekick', ...maker };
  if (objectType !== 'listening_message') return { kind: 'status', label: title };
  return { kind: cards.some(({ type }) => type === 'PeopleCard') ? 'people' : 'insight' };
}

export function timelineCaptureVM(capture: TimelineCapture, pending: boolean): TimelineCaptureVM {
  const { captureId, captureType, title, text, summary, rangeStartMs, rangeEndMs, resourceId, fileType, status } = capture;
  const own = { captureId, captureType, title, rangeStartMs, rangeEndMs, resourceId, fileType, status, pending };
  if (captureType === 'note' && !resourceId) return { ...own, heading: typedNoteTitle(title, text), excerpt: text };
  return { ...own, heading: '', excerpt: ['highlight', 'photo', 'file', 'note'].includes(captureType) ? summary : '' };
}

export const listeningMessageStatus = ({ detail }: TimelineItem): string | undefined =>
  detail?.$case === 'listeningMessage' ? detail.listeningMessage.status : undefined;

/** Of the items that tell one story, the newest one of each. */
export function newestOfStories(items: readonly TimelineItem[]): ReadonlyMap<string, TimelineItem> {
  const newest = new Map<string, TimelineItem>();
  for (const item of items) {
    const { collapseKey, seq } = item;
    if (collapseKey && seq > (newest.get(collapseKey)?.seq ?? Number.NEGATIVE_INFINITY)) newest.set(collapseKey, item);
  }
  return newest;
}

/** Only the newest item of a story is shown, and none once that one was taken back, except of the stories in `keepWithdrawn`. */
export function foldCollapsed(items: readonly TimelineItem[], keepWithdrawn?: ReadonlySet<string>): TimelineItem[] {
  const newest = newestOfStories(items);
  return items
    .filter((item) => listeningMessageStatus(item) !== 'withdrawn' || keepWithdrawn?.has(item.collapseKey))
    .filter(({ collapseKey, seq }) => !collapseKey || newest.get(collapseKey)?.seq === seq)
    .toSorted((a, b) => a.sortSeq - b.sortSeq);
}

export function timelineRowLayout(row: TimelineRow): 'card' | 'text' {
  if (row.kind === 'listening_message') return row.status !== 'writing' && !row.text.trim() && row.cards.length > 0 ? 'card' : 'text';
  return row.kind === 'chapter' || row.kind === 'status' || row.kind === 'unknown' ? 'text' : 'card';
}

/** The message of a routine that is still at work, or whose work has just come to nothing. */
export const timelineRowIsPlaceholder = (row: TimelineRow): row is TimelineMessageRow & { readonly status: 'writing' | 'withdrawn' } =>
  row.kind === 'listening_message' && (row.status === 'writing' || row.status === 'withdrawn');
