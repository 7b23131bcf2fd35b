import { useEffect, useId, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useChatRuntimeObject } from '../../chat/runtime/chat-runtime.ts';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { HomeContext } from '../../workspace/ask-zelu.ts';

/**
 * When a message about an item of the home page wasn't taken, the item may have changed since. A notice says so and offers
 * to read it again.
 */
export function useHomeReferenceRecovery(home: HomeContext | undefined): void {
  const { t } = useTranslation();
  const runtime = useChatRuntimeObject();
  const { chat, composer } = useChatRuntimeView();
  const noticeId = `home-reference-${useId()}`;
  const { pageReference } = composer;
  const { selectedChatId } = chat;
  const hasFailed = chat.state.status === 'error';
  const refreshReference = home?.refreshReference;
  const isHandled = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is said about one chat or account is over with it
  useEffect(() => {
    if (!hasFailed) isHandled.current = false;
    if (!hasFailed || isHandled.current || !refreshReference || !pageReference?.refer.home_content) return;
    isHandled.current = true;
    let isOver = false;
    let isRefreshing = false;

    const offer = (description: string) =>
      notify.error(t('home.chat.sendNotAccepted'), {
        id: noticeId,
        description,
        action: { label: t('home.chat.refreshReference'), onClick: refresh },
      });
    async function refresh() {
      if (isRefreshing || isOver || !refreshReference || !pageReference) return;
      isRefreshing = true;
      notify.loading(t('home.chat.refreshingReference'), { id: noticeId });
      const reference = await refreshReference().catch(() => null);
      isRefreshing = false;
      if (isOver) return;
      if (reference === null) return void offer(t('home.chat.referenceRefreshFailed'));
      if (!reference) return void offer(t('home.chat.referenceUnavailable'));
      notify.dismiss(noticeId);
      if (runtime.composer.replacePageReference(pageReference, reference))
        notify.success(t('home.chat.referenceUpdated'), { id: `${noticeId}-updated` });
    }
    offer(t('home.chat.referenceRecoveryHint'));
    return () => {
      isOver = true;
      notify.dismiss(noticeId);
    };
  }, [hasFailed, refreshReference, pageReference, selectedChatId, runtime, runtime.accountId, noticeId, t]);
}
