import type { CSSProperties } from 'react';
import { i18n } from '../../common/i18n/i18n.ts';
import type { AgendaEvent, AgendaFailure } from './agenda-day.ts';

/** What lies at the end of an event's row: the page that was prepared for it, and its recaps, as a small stack of sheets. */

export type CalendarFileKind = 'prep' | 'pending' | 'prepFailed' | 'recap' | 'recapPending' | 'recapFailed';

export interface CalendarFile {
  readonly key: string;
  readonly kind: CalendarFileKind;
  readonly tooltip: string;
  readonly ariaLabel: string;
  readonly failure?: AgendaFailure | null | undefined;
  readonly onOpen?: (() => void) | undefined;
  /** Tries again to make a file that has failed. */
  readonly onAction?: (() => void) | undefined;
}

export interface CalendarFileActions {
  readonly onOpenPrep?: ((resourceId: string) => void) | undefined;
  readonly onOpenRecap?: ((eventId: string, recapIndex: number) => void) | undefined;
  readonly onPrepare?: ((eventId: string) => void) | undefined;
  readonly onRetryRecap?: ((eventId: string, recapIndex: number) => void) | undefined;
}

function prepFile(event: AgendaEvent, { onOpenPrep, onPrepare }: CalendarFileActions): CalendarFile[] {
  const { id, title, prepResourceId: resource, prepTitle, prepPending, prepFailure: failure, canPrepare } = event;
  if (!resource && !prepPending && !failure) return [];
  const isPending = prepPending === true && !resource;
  const preparing = i18n.t('forYou.calendar.file.preparing');
  return [
    {
      key: `${id}:prep`,
      kind: failure ? 'prepFailed' : isPending ? 'pending' : 'prep',
      tooltip: prepTitle?.trim() || (isPending ? preparing : i18n.t('forYou.calendar.file.prep')),
      ariaLabel: isPending ? preparing : i18n.t('forYou.calendar.openPrep', { title }),
      failure,
      onOpen: resource && onOpenPrep ? () => onOpenPrep(resource) : undefined,
      onAction: failure?.retryable && canPrepare && onPrepare ? () => onPrepare(id) : undefined,
    },
  ];
}

const RECAP_KINDS = { ready: 'recap', processing: 'recapPending', failed: 'recapFailed' } as const;

export function calendarFiles(event: AgendaEvent, actions: CalendarFileActions): CalendarFile[] {
  const { id, title, recaps } = event;
  const { onOpenRecap, onRetryRecap } = actions;
  const recapping = i18n.t('forYou.calendar.recapping');
  const recapFiles = recaps.map((recap, index): CalendarFile => {
    const { status, failure } = recap;
    const isPending = status === 'processing';
    const label =
      recaps.length === 1 ? i18n.t('forYou.calendar.file.recap') : i18n.t('forYou.calendar.file.recapNumbered', { index: index + 1 });
    return {
      key: `${id}:${recap.id}`,
      kind: RECAP_KINDS[status] ?? 'recap',
      tooltip: isPending ? recapping : recap.title.trim() || label,
      ariaLabel: isPending ? recapping : i18n.t('forYou.calendar.openRecap', { recap: label, title }),
      failure,
      onOpen: !isPending && onOpenRecap ? () => onOpenRecap(id, index) : undefined,
      onAction: failure?.retryable && onRetryRecap ? () => onRetryRecap(id, index) : undefined,
    };
  });
  return [...prepFile(event, actions), ...recapFiles];
}

// Where they lie

const FILE_WIDTH_PX = 60;
const FILE_GAP_PX = 8;
const TITLE_FILE_GAP_PX = 8;
const EVENT_INSET_LEFT_PX = 20;

/** The places of a stack at rest: the one in front, and the one behind it. */
const FILE_STACK = [
  { offset: -14, rotation: 5 },
  { offset: -2, rotation: -4 },
] as const;

type Files = readonly Pick<CalendarFile, 'kind'>[];

/** The newest lies in front, with the preparation behind it. All others lie deep in the stack. */
export function restingSlot(files: Files, index: number): 0 | 1 | undefined {
  if (index === files.length - 1) return 0;
  return files[index]?.kind.startsWith('recap') ? undefined : 1;
}

/** The width of the strip with all files side by side. */
export const filesSpan = (count: number): number => count * (FILE_WIDTH_PX + FILE_GAP_PX);

/** What the resting stack takes of its row. */
export function restingRoom(files: Files): number {
  const slot = files.some((_, index) => restingSlot(files, index) === 1) ? 1 : 0;
  return FILE_WIDTH_PX + FILE_STACK[slot].offset + TITLE_FILE_GAP_PX;
}

const px = (length: number) => `${length}px`;

export function fileLayout(files: Files, index: number): CSSProperties {
  const slot = restingSlot(files, index);
  const { offset, rotation } = FILE_STACK[slot ?? 1];
  return {
    '--for-you-calendar-file-stack-right': px(FILE_WIDTH_PX + offset),
    '--for-you-calendar-file-stack-rotate': `${rotation}deg`,
    '--for-you-calendar-file-spread-offset': px(index * (FILE_WIDTH_PX + FILE_GAP_PX)),
    zIndex: slot === 0 ? files.length + 1 : index + 1,
  } as CSSProperties;
}

export const rowLayout = (files: Files): CSSProperties =>
  ({
    '--for-you-calendar-files-span': px(filesSpan(files.length)),
    '--for-you-calendar-file-cover': px(filesSpan(files.length) - restingRoom(files)),
    '--for-you-calendar-event-resting-room': px(restingRoom(files)),
  }) as CSSProperties;

/** Marks are set at once, without drawing the card again. */
export function markFilesOverflow(row: HTMLElement, count: number): void {
  row.toggleAttribute('data-files-overflow', filesSpan(count) > row.clientWidth - EVENT_INSET_LEFT_PX);
}

export function markScrollableEdges(strip: HTMLElement): void {
  const overflow = strip.scrollWidth - strip.clientWidth;
  strip.toggleAttribute('data-fade-start', strip.scrollLeft > 1);
  strip.toggleAttribute('data-fade-end', overflow - strip.scrollLeft > 1);
}
