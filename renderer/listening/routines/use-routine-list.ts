import { useCallback, useEffect, useMemo, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import type { ModuleEvents } from '../../../common/agent-events.ts';
import { Disposers } from '../../../common/concurrency/disposers.ts';
import { updateSidekickStatus } from '../../routines/routine-data.ts';
import { getZeluEventHub } from '../../server/event-hub.ts';
import { listeningEventChatId, listeningEventListeningId } from '../../server/listening-events.ts';
import { useZeluMutation } from '../../server/mutation.ts';
import { notify } from '../../ui/notices/notify.ts';
import {
  changeListeningRoutineStatus,
  getListeningRoutineListStore,
  groupListeningRoutineList,
  type ListeningRoutine,
  type ListeningRoutineRow,
  type ListeningRoutineSection,
  type ListeningScope,
  listeningSectionRoutines,
  markListeningRoutineRead,
} from './routine-list.ts';

/** The routines of a listening, as its page reads and changes them. Without a chat, nothing is read. */

type ChatId = number | null;
type ListeningId = string | undefined;

const NO_CHAT = 0;

function useSnapshot(chatId: ChatId) {
  const store = getListeningRoutineListStore();
  return useSyncExternalStore(
    store.subscribe,
    useCallback(() => store.getSessionSnapshot(chatId ?? NO_CHAT), [store, chatId]),
  );
}

type ListeningEvent = ModuleEvents['listening'];

/** Events after which a routine may have found something, or no longer listens. */
const LIST_EVENTS: readonly (string | undefined)[] = [
  'sessionStarted',
  'statusChanged',
  'sessionClosed',
  'finalized',
  'timelineItem',
  'backgroundDelivery',
];

export const isRoutineListEvent = (event: ListeningEvent, { chatId, listeningId }: ListeningScope): boolean =>
  LIST_EVENTS.includes(event.kind?.$case) &&
  (listeningEventChatId(event) === chatId || (listeningId !== undefined && listeningEventListeningId(event) === listeningId));

/** The routines that listen along, kept as they are now; nothing until they are known. It keeps the list current for all others. */
export function useListeningRoutines(chatId: ChatId, listeningId: ListeningId): readonly ListeningRoutine[] | null {
  const { loaded, data } = useSnapshot(chatId);
  useEffect(() => {
    if (chatId === null) return;
    const store = getListeningRoutineListStore();
    void store.refresh(chatId, listeningId);
    const hub = getZeluEventHub();
    const invalidate = () => store.invalidate(chatId, listeningId);
    const disposers = new Disposers();
    disposers.add(hub.onSidekick(invalidate));
    disposers.add(hub.onReconnected(invalidate));
    disposers.add(hub.onListening((event) => isRoutineListEvent(event, { chatId, listeningId }) && invalidate()));
    return () => disposers.dispose();
  }, [chatId, listeningId]);
  return useMemo(() => (loaded ? listeningSectionRoutines(data) : null), [loaded, data]);
}

export interface ListeningRoutineListVM {
  readonly status: 'loading' | 'ready' | 'error';
  readonly sections: readonly ListeningRoutineSection[];
  readonly onRetry: () => void;
  readonly onToggleRoutineStatus: (row: ListeningRoutineRow) => void;
}

/** All routines of the session, for the panel that lists them while it is open. */
export function useListeningRoutineList(chatId: ChatId, listeningId: ListeningId, open: boolean): ListeningRoutineListVM {
  const { t } = useTranslation();
  const { loaded, status, data } = useSnapshot(chatId);
  const { trigger: writeStatus } = useZeluMutation(updateSidekickStatus);
  const onRetry = useCallback(() => {
    if (chatId !== null) void getListeningRoutineListStore().refresh(chatId, listeningId);
  }, [chatId, listeningId]);
  useEffect(() => {
    if (open) onRetry();
  }, [open, onRetry]);

  const onToggleRoutineStatus = useCallback(
    async ({ routine }: ListeningRoutineRow) => {
      if (chatId === null) return;
      const next = routine.status === 'paused' ? 'active' : 'paused';
      const scope = { chatId, listeningId };
      const isStored = await changeListeningRoutineStatus(getListeningRoutineListStore(), scope, routine.id, next, writeStatus);
      if (!isStored) notify.error(t('sidekick.toast.statusFailed'));
    },
    [chatId, listeningId, writeStatus, t],
  );
  // The same as long as it says the same, so that the timeline beside it isn't drawn again.
  return useMemo(
    () => ({
      status: loaded ? 'ready' : status === 'error' ? 'error' : 'loading',
      sections: groupListeningRoutineList(data),
      onRetry,
      onToggleRoutineStatus,
    }),
    [loaded, status, data, onRetry, onToggleRoutineStatus],
  );
}

/** Takes the unread mark from a routine whose chat the user opens. */
export function useMarkListeningRoutineRead(chatId: ChatId, listeningId: ListeningId): (routineId: string) => void {
  return useCallback(
    (routineId) => {
      if (chatId !== null) void markListeningRoutineRead(getListeningRoutineListStore(), { chatId, listeningId }, routineId);
    },
    [chatId, listeningId],
  );
}
