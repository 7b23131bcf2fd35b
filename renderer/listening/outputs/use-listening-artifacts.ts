import { useCallback, useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { ModuleEvents } from '../../../common/agent-events.ts';
import { typedNoteTitle } from '../../../common/derived-title.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { TimelineCapture } from '../../../common/services/timeline.ts';
import type { NoteView } from '../../captures/note-view-dialog.tsx';
import { getZeluEventHub } from '../../server/event-hub.ts';
import { eventIdentifierNumber } from '../../server/listening-events.ts';
import { useStore } from '../../store.ts';
import { formatRelativeTime } from '../../ui/relative-time.ts';
import { type CaptureListState, getListeningArtifactsStore } from '../artifacts-store.ts';

/** What the user has captured during a listening, as lists show it. */

export interface CaptureRow {
  readonly id: string;
  readonly captureId?: string;
  readonly status: 'ready' | 'processing' | 'failed';
  readonly captureType: string;
  readonly summary: string;
  readonly fileType: string;
  readonly title: string;
  /** How long ago it was. */
  readonly time: string;
  /** A format's name, or what the capture is. */
  readonly typeLabel: string;
  readonly resourceId?: string;
  readonly note?: NoteView;
}

const TYPE_LABELS = {
  note: 'memory.files.kind.note',
  highlight: 'memory.files.kind.highlight',
  recording: 'memory.files.kind.recording',
  photo: 'memory.files.kind.image',
  video: 'memory.files.kind.video',
} as const;

const labelOf = (captureType: string) => (captureType in TYPE_LABELS ? i18n.t(TYPE_LABELS[captureType as keyof typeof TYPE_LABELS]) : '');

const statusOf = (status: string) => (status === 'ready' || status === 'failed' ? status : 'processing');

export function mapListeningCaptureRows(records: readonly TimelineCapture[], locale: string, now = Date.now()): CaptureRow[] {
  return records.map((record, index) => {
    const { captureId, captureType, createdAt, resourceId, summary } = record;
    const status = statusOf(record.status);
    const fileType = record.fileType.trim();
    const time = formatRelativeTime(createdAt, locale, now);
    return {
      id: captureId || [captureType || 'capture', createdAt, index].join(':'),
      ...(captureId && { captureId }),
      status,
      captureType,
      summary: captureType === 'highlight' ? summary : '',
      fileType,
      title: record.title.trim() || i18n.t(status === 'failed' ? 'task.status.failed' : 'common.untitled'),
      time,
      typeLabel: fileType.toUpperCase() || labelOf(captureType),
      ...(resourceId && { resourceId }),
      ...(captureType === 'note' && { note: { heading: typedNoteTitle(record.title, record.text), body: record.text, time } }),
    };
  });
}

interface Scope {
  readonly chatId: number;
  readonly listeningId?: string;
}

/** Whether the event means that the session's captures have changed. */
export function isCaptureListEvent({ kind }: ModuleEvents['capture'], { chatId, listeningId }: Scope): boolean {
  if (kind?.$case === 'created') return eventIdentifierNumber(kind.created.chatId) === chatId;
  if (kind?.$case !== 'updated') return false;
  return eventIdentifierNumber(kind.updated.chatId) === chatId || (!!listeningId && kind.updated.listeningId === listeningId);
}

export interface ListeningArtifacts extends Pick<CaptureListState, 'captureStatus' | 'capturesLoaded'> {
  readonly captures: readonly CaptureRow[];
  readonly refreshCaptures: () => void;
}

export interface ListeningArtifactsOptions {
  readonly chatId: number | null;
  /** Empty while it isn't known. */
  readonly listeningId?: string;
  /** The surface that shows the lists is open. They are read each time that it opens. */
  readonly open: boolean;
  /** Only the captures of this recap. */
  readonly recapId?: string;
}

/** What a listening has besides its transcript, as it is now. */
export function useListeningArtifacts({ chatId, listeningId = '', open, recapId }: ListeningArtifactsOptions): ListeningArtifacts {
  const store = getListeningArtifactsStore();
  const getSnapshot = useCallback(() => store.getCaptureSnapshot(chatId ?? 0, recapId), [store, chatId, recapId]);
  const { captureStatus, capturesLoaded, captures } = useStore({ subscribe: store.subscribe, getSnapshot });
  const refreshCaptures = useCallback(() => {
    if (chatId !== null) void store.refreshCaptures(chatId, listeningId, recapId);
  }, [store, chatId, listeningId, recapId]);

  const wasOpen = useRef(false);
  useEffect(() => {
    const isClosing = wasOpen.current && !open;
    wasOpen.current = open;
    if (!isClosing) refreshCaptures();
  }, [open, refreshCaptures]);

  useEffect(() => {
    if (chatId === null) return;
    const hub = getZeluEventHub();
    const invalidate = () => store.invalidateCaptures(chatId, listeningId, recapId);
    const ends = [
      hub.onCapture((event) => {
        if (isCaptureListEvent(event, { chatId, listeningId })) invalidate();
      }),
      hub.onReconnected(invalidate),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [store, chatId, listeningId, recapId]);

  const { i18n: language } = useTranslation();
  const locale = language.resolvedLanguage ?? language.language;
  const rows = useMemo(() => mapListeningCaptureRows(captures, locale), [captures, locale]);
  return { captureStatus, capturesLoaded, captures: rows, refreshCaptures };
}
