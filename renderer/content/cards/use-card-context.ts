import { useContext, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isEqual } from '../../../common/equal.ts';
import { formatChatCardTimestamp } from '../chat-timestamps.ts';
import type { CardContext } from './card-context.ts';
import { getChatCardFormState } from './card-form-state.ts';
import { ChatCardHostContext } from './host/card-host-context.ts';

/** The last record for as long as a new one holds the same. */
function useUnchanged<T>(record: T): T {
  const [last, setLast] = useState(record);
  if (isEqual(last, record)) return last;
  setLast(record);
  return record;
}

/** The context of cards on a page that provides a host. `ownerChatId` names their chat when it isn't the host's. */
export function useChatCardContext(ownerChatId?: number): CardContext {
  const { i18n } = useTranslation();
  const { chromeFor: _, claimPendingListeningRecapRefresh: __, ...rest } = useContext(ChatCardHostContext);
  // The host is another record whenever a card gets busy. The other cards needn't be drawn again for that.
  const host = useUnchanged(rest);
  const { language } = i18n;
  return useMemo<CardContext>(() => {
    const { onAction, mainChatId, ...handlers } = host;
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
