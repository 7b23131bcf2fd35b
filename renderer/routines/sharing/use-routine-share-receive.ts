import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Generation } from '../../../common/concurrency/generation.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { currentUser } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { sharedRoutineView } from './copy-view.ts';
import type { RoutineShareReceiveSheetProps } from './receive-sheet.tsx';
import { type SharedRoutineApi, type SharedRoutineCopy, SharedRoutineUnavailableError } from './share-clients.ts';
import { requestSharedRoutine, takeSharedRoutineRequest, useSharedRoutineRequest } from './shared-routine-request.ts';

export interface RoutineShareReceiveOptions {
  readonly api: SharedRoutineApi;
  readonly onOpenRoutine: (routineId: string) => void;
  readonly onOpenChat: (chatId: number, routineName: string) => void;
  /** Shows the page again that this belongs to. */
  readonly onReturn: () => void;
}

interface Received {
  /** Of the link that is open. */
  readonly token: string | null;
  readonly state: RoutineShareReceiveSheetProps['state'];
  readonly routine: SharedRoutineCopy | null;
  readonly enabling: boolean;
}

/** Shows the routine to which a link leads, and turns it on. */
export function useRoutineShareReceive({ api, onOpenRoutine, onOpenChat, onReturn }: RoutineShareReceiveOptions) {
  const { t } = useTranslation();
  const [received, setReceived] = useState<Received>({ token: null, state: 'loading', routine: null, enabling: false });
  const [opens] = useState(() => new Generation());
  const isCurrent = useRef<() => boolean>(() => false);
  /** Of a link that was opened while a routine is being turned on. */
  const waiting = useRef<string>(undefined);
  const { token, state, routine, enabling } = received;
  const change = (change: Partial<Received>) => setReceived((received) => ({ ...received, ...change }));

  async function load(token: string): Promise<void> {
    const isWanted = opens.next();
    isCurrent.current = isWanted;
    setReceived({ token, state: 'loading', routine: null, enabling: false });
    try {
      const routine = await api.open(token);
      if (isWanted()) change({ routine, state: 'ready' });
    } catch (failure) {
      if (!isWanted()) return;
      const isGone = failure instanceof SharedRoutineUnavailableError;
      if (!isGone) captureRendererException(failure, { error_origin: 'routine-share-open' });
      change({ state: isGone ? 'unavailable' : 'failed' });
    }
  }

  function close(): void {
    isCurrent.current = opens.next();
    change({ token: null, enabling: false });
  }

  async function enable(token: string, { name }: SharedRoutineCopy): Promise<void> {
    const [isLatest, isSameUser] = [isCurrent.current, currentUser()];
    const isWanted = () => isLatest() && isSameUser();
    change({ enabling: true });
    try {
      const enabled = await api.enable(token);
      if (!isWanted()) return;
      close();
      if (enabled.kind === 'added') onOpenRoutine(enabled.sidekickId);
      else onOpenChat(enabled.chatId, name);
      const next = takeWaiting();
      if (next === undefined) return;
      // The routine's chat covers this page now, and with it its sheets.
      requestSharedRoutine(next);
      onReturn();
    } catch (failure) {
      if (!isWanted()) return;
      change({ enabling: false });
      const next = takeWaiting();
      if (next !== undefined) return load(next);
      if (failure instanceof SharedRoutineUnavailableError) return change({ state: 'unavailable' });
      captureRendererException(failure, { error_origin: 'routine-share-enable' });
      notify.error(t('sidekick.toast.enableFailed'));
    }
  }

  function takeWaiting(): string | undefined {
    const token = waiting.current;
    waiting.current = undefined;
    return token;
  }

  const request = useSharedRoutineRequest();
  const take = useEffectEvent((token: string) => {
    if (enabling) waiting.current = token;
    else void load(token);
  });
  useEffect(() => {
    if (!request) return;
    takeSharedRoutineRequest(request);
    take(request.token);
  }, [request]);

  const addedId = routine?.addedSidekickId ?? null;
  const sheet: RoutineShareReceiveSheetProps = {
    open: token !== null,
    state,
    routine: routine && sharedRoutineView(routine),
    added: addedId !== null,
    enabling,
    controls: {
      onClose: close,
      onRetry: () => void (token && load(token)),
      onView() {
        close();
        if (addedId !== null) onOpenRoutine(addedId);
      },
      onEnable: () => void (token && routine && !enabling && enable(token, routine)),
    },
  };
  return sheet;
}
