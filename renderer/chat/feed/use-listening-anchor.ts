import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { requestListeningOverlay } from '../../listening/overlay-requests.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useScreenActive } from '../../ui/transitions/screen-stack.tsx';
import { useLatest } from '../../use-latest.ts';
import type { OpenRoute } from './sent-message-reference.tsx';

/** The listening that is recorded now. */
export interface ActiveListening {
  readonly chat_id: number;
  readonly listening_id?: number;
}

/** Only the service knows in which chat an older listening was recorded. */
async function resolveListeningChat(listeningId: string): Promise<number | undefined> {
  const recap = window.zelu?.recap as { resolveListeningChat?: (listeningId: string) => Promise<unknown> } | undefined;
  const chatId = Number(await recap?.resolveListeningChat?.(listeningId));
  return Number.isSafeInteger(chatId) && chatId > 0 ? chatId : undefined;
}

/** Leads to a listening: to the running one where it is shown, else to its recap. */
export function useListeningAnchor(
  active: ActiveListening | undefined,
  listeningId: string | undefined,
  chatId: number | undefined,
  onOpenRoute: OpenRoute | undefined,
) {
  const { t } = useTranslation();
  const [opening, setOpening] = useState(false);
  const isOpening = useRef(false);
  const isScreenActive = useScreenActive();
  // Looking up the chat can take long. These are read afterwards.
  const latest = useLatest({ active, isScreenActive });
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);

  const live =
    active !== undefined &&
    (chatId === active.chat_id || (listeningId !== undefined && listeningId === `${active.listening_id ?? active.chat_id}`));
  const isWatched = () => isMounted.current && latest.current.isScreenActive;

  const open = async () => {
    if (isOpening.current || !onOpenRoute) return;
    isOpening.current = true;
    setOpening(true);
    try {
      const known = live ? active.chat_id : chatId;
      const listeningChatId = known ?? (listeningId === undefined ? undefined : await resolveListeningChat(listeningId));
      if (!isWatched()) return;
      if (listeningChatId === undefined) throw new Error('Nobody knows the chat of this listening');
      const isLiveNow = latest.current.active?.chat_id === listeningChatId;
      if (!(isLiveNow && requestListeningOverlay(listeningChatId)))
        onOpenRoute({ routeId: 'recap', listeningChatId, source: 'zelu_panel' });
    } catch {
      if (isWatched()) notify.error(t('chat.routine.listeningOpenFailed'));
    } finally {
      isOpening.current = false;
      if (isMounted.current) setOpening(false);
    }
  };
  const canOpen = onOpenRoute !== undefined && (chatId !== undefined || listeningId !== undefined);
  return { live, open: canOpen ? open : undefined, opening };
}
