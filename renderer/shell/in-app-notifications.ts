import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { NotificationBanner } from '../../common/agent-events.ts';
import { MISSED } from '../../common/services/events/push.ts';
import { useChatSidebar } from '../chat/chat-sidebar.ts';
import { AccountStore, useStore } from '../store.ts';
import { parseDeepLink } from '../ui/links/deep-link.ts';
import { followExternalUrl } from '../ui/links/external-links.ts';
import { notify } from '../ui/notices/notify.ts';
import { useDeepLink } from '../workspace/links/deep-link-provider.tsx';
import { parseWorkspaceUrl, workspaceRouteToUrl } from '../workspace/navigation/urls.ts';

const DURATION_MS = 5000;
const TONES = ['success', 'warning', 'error'] as const;

/** What came and isn't shown yet. */
const inbox = new AccountStore<readonly NotificationBanner[]>([]);

/** Takes the account's notifications as soon as there is a page: they may come before the workspace that shows them. */
export function useNotificationInbox(): void {
  useEffect(() => window.zelu?.events.onNotification((banner) => banner && inbox.set([...inbox.getSnapshot(), banner])), []);
}

/** Counts the banners without an id, as long as the page lives. */
let localCount = 0;

/** Shows the account's notifications as notices in the window while that has the focus, until the user is where they lead. */
export function InAppNotificationBridge({ url }: { url: string }): null {
  const { t } = useTranslation();
  const handleDeepLink = useDeepLink();
  const banners = useStore(inbox);
  const { selectedChatId, chatList } = useChatSidebar();
  const routineId = chatList.sessions.find(({ chatId }) => chatId === selectedChatId)?.routine?.id;
  /** The links of the notices that are still there, by their ids. */
  const [shown] = useState(() => new Map<string, string>());

  const follow = (link: string) => (/^https?:\/\//i.test(link) ? void followExternalUrl(link) : handleDeepLink(link));
  const isHere = (link: string): boolean => {
    const target = parseDeepLink(link);
    if (target?.kind === 'route') return url === workspaceRouteToUrl(target.route);
    if (target?.kind === 'detail') return target.detail.type === 'sidekick' && target.detail.id === routineId;
    const page = parseWorkspaceUrl(url)?.detailTarget;
    return target?.kind === 'listening-recap' && page?.routeId === 'recap' && page.listeningChatId === target.chatId;
  };
  const show = (banner: NotificationBanner) => {
    const text = [banner.title.trim(), banner.body.trim()].filter(Boolean).join('：');
    if (!text) return;
    const link = banner.deepLink.trim();
    const id = banner.notificationId ? `notification:server:${banner.notificationId}` : `notification:local:${++localCount}`;
    shown.set(id, link);
    notify.show(text, {
      id,
      tone: TONES.find((tone) => tone === banner.tone) ?? 'default',
      duration: banner.eventType === MISSED && !isHere(link) ? 0 : DURATION_MS,
      onDismiss: () => shown.delete(id),
      action: link ? { label: t('externalLink.open'), onClick: () => follow(link) } : undefined,
    });
  };

  const showAll = useEffectEvent(() => {
    for (const banner of banners) show(banner);
    inbox.set([]);
  });
  useEffect(() => {
    if (banners.length > 0) showAll();
  }, [banners]);

  const dismiss = useEffectEvent((isOver: (link: string) => boolean) => {
    for (const [id, link] of [...shown]) if (isOver(link)) notify.dismiss(id);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the user has gone somewhere else
  useEffect(() => dismiss(isHere), [url, routineId]);
  useEffect(() => () => dismiss(() => true), []);
  return null;
}
