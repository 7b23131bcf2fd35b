import ExternalLink from 'lucide-react/icons/external-link';
import Link from 'lucide-react/icons/link';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ANALYTICS_EVENTS, captureRendererException, trackEvent } from '../../analytics/analytics.ts';
import { createShareLink } from '../../server/share-links.ts';
import { currentUser } from '../../store.ts';
import { writeClipboardText } from '../../ui/clipboard.ts';
import { openShareLinkExternally } from '../../ui/links/external-links.ts';
import type { ActionCommand } from '../../ui/menus/action-menu.tsx';
import { notify } from '../../ui/notices/notify.ts';
import type { RecapShell } from '../cards/recap-data.ts';
import type { TrackRecapAction } from './use-recap-analytics.ts';

/** What becomes of a share takes the place of what became of the last one. */
const NOTICE = { id: 'recap-share' };

export interface RecapShareMenuOptions {
  readonly listeningChatId: number | null;
  /** That of an episode; without it, the recap of the whole session is shared. */
  readonly recapId?: string | undefined;
  /** Null while it isn't known. */
  readonly shellStatus: RecapShell['status'] | null;
  readonly trackRecapAction: TrackRecapAction;
}

export interface RecapShareMenu {
  /** Empty where there is nothing to share. */
  readonly items: ActionCommand[];
  readonly disabled: boolean;
}

/** Gives others a link to the recap: one that is copied, or opened in the browser. */
export function useRecapShareMenu({ listeningChatId, recapId, shellStatus, trackRecapAction }: RecapShareMenuOptions): RecapShareMenu {
  const { t } = useTranslation();
  const [sharing, setSharing] = useState(false);
  // Refuses a second share at once, not only when the menu has been drawn anew.
  const isSharing = useRef(false);
  if (listeningChatId === null) return { items: [], disabled: true };

  const share = async (deliver: (url: string) => Promise<void>) => {
    if (isSharing.current) return;
    isSharing.current = true;
    setSharing(true);
    trackRecapAction({ action: 'share' });
    const isSameUser = currentUser();
    try {
      const url = await createShareLink({ type: 'listening_recap', chat_id: listeningChatId, ...(recapId && { recap_id: recapId }) });
      // After another user has signed in, the link must not get into their clipboard.
      if (!isSameUser()) return;
      await deliver(url);
      trackEvent(ANALYTICS_EVENTS.LISTENING_RECAP_SHARED, { chat_id: String(listeningChatId) });
    } catch (failure) {
      captureRendererException(failure, { error_origin: 'recap-share' });
      if (isSameUser()) notify.error(t('recap.share.failed'), NOTICE);
    } finally {
      isSharing.current = false;
      setSharing(false);
    }
  };
  const copy = async (url: string) => {
    await writeClipboardText(url);
    notify.success(t('recap.share.copied'), NOTICE);
  };
  return {
    disabled: sharing || (shellStatus !== null && shellStatus !== 'ready'),
    items: [
      { key: 'copy-share-link', label: t('recap.action.copyShareLink'), icon: Link, onSelect: () => share(copy) },
      {
        key: 'open-share-link',
        label: t('recap.action.openShareLink'),
        icon: ExternalLink,
        onSelect: () => share(openShareLinkExternally),
      },
    ],
  };
}
