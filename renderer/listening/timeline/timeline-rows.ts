import type { ParseKeys } from 'i18next';
import type { TimelineItem } from '../../../common/services/timeline.ts';

/** One entry of a listening's timeline, as the views draw it. */
export interface TimelineRow {
  readonly id: string;
  /** In milliseconds since 1970. */
  readonly createdAt: number;
  readonly kind: string;
  /** Names the kind. Not all have a name. */
  readonly kindKey?: ParseKeys;
  readonly text: string;
  readonly isPending: boolean;
}

const KIND_KEYS: Readonly<Record<string, ParseKeys>> = {
  listening_message: 'listening.workspace.insight',
  chapter: 'listening.workspace.chapter',
  capture: 'listening.workspace.quickCapture',
  recap: 'listening.artifacts.recapSoFar',
  task: 'listening.workspace.actionSpotter',
  todo: 'listening.workspace.actionSpotter',
};

const isWithdrawn = ({ detail }: TimelineItem) => detail?.$case === 'listeningMessage' && detail.listeningMessage.status === 'withdrawn';

/** Of the items that tell one story, only the newest is shown, and none once that one was taken back. */
export function foldCollapsed(items: readonly TimelineItem[]): TimelineItem[] {
  const newest = new Map<string, number>();
  for (const { collapseKey, seq } of items) newest.set(collapseKey, Math.max(seq, newest.get(collapseKey) ?? 0));
  return items.filter((item) => !isWithdrawn(item) && (!item.collapseKey || item.seq === newest.get(item.collapseKey)));
}

const rows = new WeakMap<TimelineItem, TimelineRow>();

/** The same row for the same item, so that nothing is drawn again for others. */
export function timelineRowOf(item: TimelineItem): TimelineRow {
  const row = rows.get(item) ?? rowFrom(item);
  rows.set(item, row);
  return row;
}

function rowFrom(item: TimelineItem): TimelineRow {
  const { id, createdAt, objectType, isLoading } = item;
  const kindKey = KIND_KEYS[objectType];
  return { id, createdAt: createdAt * 1000, kind: objectType, ...(kindKey && { kindKey }), text: textOf(item), isPending: isLoading };
}

function textOf({ title, detail }: TimelineItem): string {
  if (detail?.$case === 'listeningMessage') {
    const { text, statusLine, title: outputTitle } = detail.listeningMessage;
    return text || statusLine || outputTitle || title;
  }
  if (detail?.$case === 'chapter') return detail.chapter.title || title;
  if (detail?.$case === 'recap') return detail.recap.title || title;
  if (detail?.$case !== 'capture') return title;
  const { text, summary, title: name } = detail.capture;
  // A note's title is the beginning of its text.
  return text || summary || name || title;
}
