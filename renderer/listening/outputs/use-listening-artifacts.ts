import { useCallback, useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { ModuleEvents } from '../../../common/agent-events.ts';
import { Disposers } from '../../../common/concurrency/disposers.ts';
import { typedNoteTitle } from '../../../common/derived-title.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { RecapListRow } from '../../../common/services/recap.ts';
import type { TimelineCapture } from '../../../common/services/timeline.ts';
import type { NoteView } from '../../captures/note-view-dialog.tsx';
import { getZeluEventHub } from '../../server/event-hub.ts';
import { eventIdentifierNumber, listeningEventChatId, listeningEventListeningId } from '../../server/listening-events.ts';
import { currentUser, useStore } from '../../store.ts';
import { addRecapPlaceholder, nameRecapPlaceholder, removeRecapPlaceholder } from '../../timeline/recap-placeholders.ts';
import { notify } from '../../ui/notices/notify.ts';
import { formatRelativeTime } from '../../ui/relative-time.ts';
import {
  type CaptureListState,
  getListeningArtifactsStore,
  type ListeningArtifactsStore,
  type RecapListState,
} from '../artifacts-store.ts';

/** The recaps of a listening, and what the user has captured during it, as lists show them. */

export interface RecapRow {
  readonly id: string;
  /** The recap of the whole session has none. */
  readonly recapId?: string;
  readonly status: 'ready' | 'processing' | 'failed';
  readonly title: string;
}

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

export const mapListeningRecapRows = (records: readonly RecapListRow[]): RecapRow[] =>
  records.map(({ recapId, recapKind, startedAt, endAt, ...record }, index) => {
    const status = statusOf(record.status);
    return {
      id: recapId || [recapKind || 'session', startedAt, endAt, index].join(':'),
      ...(recapId && { recapId }),
      status,
      title: record.title.trim() || i18n.t(status === 'failed' ? 'task.status.failed' : 'common.untitled'),
    };
  });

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

const NO_CHAT = 0;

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

const RECAP_LIST_EVENTS: readonly (string | undefined)[] = ['recapItem', 'summaryReady', 'sessionClosed', 'finalized'];

/** Whether the event means that the session's recaps have changed. */
export const isRecapListEvent = (event: ModuleEvents['listening'], { chatId, listeningId }: Scope): boolean =>
  RECAP_LIST_EVENTS.includes(event.kind?.$case) &&
  (listeningEventChatId(event) === chatId || (!!listeningId && listeningEventListeningId(event) === listeningId));

export interface ListeningArtifacts
  extends Pick<RecapListState, 'status' | 'loaded'>,
    Pick<CaptureListState, 'captureStatus' | 'capturesLoaded'> {
  readonly items: readonly RecapRow[];
  readonly captures: readonly CaptureRow[];
  readonly refresh: () => void;
  readonly refreshCaptures: () => void;
  /** False before the recaps are known: whether there can be one is then found out when the user asks for it. */
  readonly recapNowDisabled: boolean;
  /** Asks for a recap of the session so far, for which a placeholder stands on its timeline at once. */
  readonly recapNow: () => void;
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
  const chat = chatId ?? NO_CHAT;
  const session = useStore(
    useMemo(() => ({ subscribe: store.subscribe, getSnapshot: () => store.getSessionSnapshot(chat) }), [store, chat]),
  );
  const { captureStatus, capturesLoaded, captures } = useStore(
    useMemo(() => ({ subscribe: store.subscribe, getSnapshot: () => store.getCaptureSnapshot(chat, recapId) }), [store, chat, recapId]),
  );
  const refresh = useCallback(() => {
    if (chatId !== null) void store.refresh(chatId);
  }, [store, chatId]);
  const refreshCaptures = useCallback(() => {
    if (chatId !== null) void store.refreshCaptures(chatId, listeningId, recapId);
  }, [store, chatId, listeningId, recapId]);

  const wasOpen = useRef(false);
  useEffect(() => {
    const isClosing = wasOpen.current && !open;
    wasOpen.current = open;
    if (isClosing) return;
    refresh();
    refreshCaptures();
  }, [open, refresh, refreshCaptures]);

  useEffect(() => {
    if (chatId === null) return;
    const hub = getZeluEventHub();
    const scope = { chatId, listeningId };
    const invalidateRecaps = () => store.invalidate(chatId);
    const invalidateCaptures = () => store.invalidateCaptures(chatId, listeningId, recapId);
    const disposers = new Disposers();
    disposers.add(hub.onListening((event) => isRecapListEvent(event, scope) && invalidateRecaps()));
    disposers.add(hub.onCapture((event) => isCaptureListEvent(event, scope) && invalidateCaptures()));
    disposers.add(
      hub.onReconnected(() => {
        invalidateRecaps();
        invalidateCaptures();
      }),
    );
    return () => disposers.dispose();
  }, [store, chatId, listeningId, recapId]);

  const { i18n: language } = useTranslation();
  const locale = language.resolvedLanguage ?? language.language;
  // biome-ignore lint/correctness/useExhaustiveDependencies: titles may be in the language of the pages
  const recapRows = useMemo(() => mapListeningRecapRows(session.items), [session.items, locale]);
  const captureRows = useMemo(() => mapListeningCaptureRows(captures, locale), [captures, locale]);
  const { status, loaded, recapNowInFlight, recapNowBlocked } = session;
  return {
    ...{ status, loaded, items: recapRows, refresh },
    ...{ captureStatus, capturesLoaded, captures: captureRows, refreshCaptures },
    recapNowDisabled: recapNowInFlight || status === 'error' || (loaded && recapNowBlocked),
    recapNow: useCallback(() => {
      if (chatId !== null) void askForRecap(store, chatId);
    }, [store, chatId]),
  };
}

async function askForRecap(store: ListeningArtifactsStore, chatId: number): Promise<void> {
  const placeholder = addRecapPlaceholder(chatId);
  const isSameUser = currentUser();
  const answer = await store.requestRecapNow(chatId);
  if (!isSameUser()) return;
  if (answer.ok) return nameRecapPlaceholder(chatId, placeholder, answer.recapId);
  removeRecapPlaceholder(chatId, placeholder);
  // The user can ask again once the list is read anew. After a refusal, no event causes that.
  store.invalidate(chatId);
  notify.error(i18n.t('listening.artifacts.recapNowFailed'), { id: `listening-recap-now-${chatId}`, description: answer.message });
}
