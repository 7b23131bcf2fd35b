import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import type { NotificationBanner } from '../../common/agent-events.ts';
import { MISSED } from '../../common/services/events/push.ts';
import { notify } from '../ui/notices/notify.ts';
import { useLatest } from '../use-latest.ts';
import { useDeepLink } from '../workspace/links/deep-link-provider.tsx';

const DURATION_MS = 5000;
const TONES = ['success', 'warning', 'error'] as const;

/** Counts the banners without an id, as long as the page lives. */
let localCount = 0;

/** Shows the account's notifications as notices in the window while that has the focus. They go when the account changes. */
export function InAppNotificationBridge({ accountId }: { accountId: number }): null {
  const { t } = useTranslation();
  const handleDeepLink = useDeepLink();
  const follow = (link: string) => (/^https?:\/\//i.test(link) ? void window.zelu?.external.openUrl(link) : handleDeepLink(link));
  const latest = useLatest({ t, follow });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another account begins anew
  useEffect(() => {
    const shown = new Set<string>();
    const show = (banner: NotificationBanner | null) => {
      const text = [banner?.title.trim(), banner?.body.trim()].filter(Boolean).join('：');
      if (!banner || !text) return;
      const link = banner.deepLink.trim();
      const id = banner.notificationId ? `notification:server:${banner.notificationId}` : `notification:local:${++localCount}`;
      shown.add(id);
      notify.show(text, {
        id,
        tone: TONES.find((tone) => tone === banner.tone) ?? 'default',
        duration: banner.eventType === MISSED ? 0 : DURATION_MS,
        onDismiss: () => shown.delete(id),
        action: link ? { label: latest.current.t('externalLink.open'), onClick: () => latest.current.follow(link) } : undefined,
      });
    };
    const stop = window.zelu?.events.onNotification(show);
    return () => {
      stop?.();
      for (const id of [...shown]) notify.dismiss(id);
    };
  }, [accountId, latest]);
  return null;
}
