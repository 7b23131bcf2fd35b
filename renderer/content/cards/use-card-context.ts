import { useContext, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { formatChatCardTimestamp } from '../chat-timestamps.ts';
import type { CardContext } from './card-context.ts';
import { getChatCardFormState } from './card-form-state.ts';
import { ChatCardHostContext } from './card-host.ts';

/** The context of cards on a page that provides a host. `ownerChatId` names their chat when it isn't the host's. */
export function useChatCardContext(ownerChatId?: number): CardContext {
  const { i18n } = useTranslation();
  const host = useContext(ChatCardHostContext);
  const { language } = i18n;
  return useMemo<CardContext>(() => {
    const { onAction, mainChatId, chromeFor: _, claimPendingListeningRecapRefresh: __, ...handlers } = host;
    const formStateChatId = ownerChatId ?? mainChatId;
    return {
      ...handlers,
      t: i18n.t as NonNullable<CardContext['t']>,
      formatTimestamp: (value) => formatChatCardTimestamp(value, language),
      ...(onAction && { onAction: (card, action) => onAction(card, action, ownerChatId) }),
      ...(formStateChatId !== undefined && {
        chatId: formStateChatId,
        loadCardFormState: async (cardId) => (await getChatCardFormState(formStateChatId, cardId)) ?? undefined,
      }),
    };
  }, [host, i18n, language, ownerChatId]);
}
