import { useCallback, useEffect, useRef, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { isRecord } from '../../../common/server/answers.ts';
import { zeluAgentSdk } from '../../../common/server/runtime.ts';
import type { PendingMessage } from '../../chat/runtime/send-queue.ts';
import type { TargetedMessageOptions } from '../../chat/runtime/use-chat-runtime.ts';
import { useLatest } from '../../server/query-state.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { ChatSession } from '../history/reducer.ts';

export interface ChatHandoffOptions {
  /** Opens the chat page: on the session, on a new chat, or on what it last showed. */
  readonly openChatPage: (newSession: boolean, session?: ChatSession) => void;
}

/** Sends messages from anywhere in the workspace: it opens the chat, whose conversation then takes the message over. */
export function useDeepLinkChatHandoff(options: ChatHandoffOptions) {
  const latest = useLatest(options);
  const nonce = useRef(0);
  const [pendingChatMessage, setPending] = useState<PendingMessage>();
  const isThere = useRef(false);
  useEffect(() => {
    isThere.current = true;
    return () => {
      isThere.current = false;
    };
  }, []);

  const sendChatMessage = useCallback(
    async (text: string, { chatId, ...message }: TargetedMessageOptions = {}) => {
      const session = chatId === undefined ? undefined : await findSession(chatId);
      // The user has signed out meanwhile.
      if (!isThere.current) return;
      if (session === null) return void notify.error(i18n.t('chat.card.actionError'));
      latest.current.openChatPage(message.newSession === true, session);
      setPending({ ...message, ...(session && { newSession: false }), text, nonce: ++nonce.current });
    },
    [latest],
  );

  const sendChatMessageFromTarget = useCallback(
    (text: string, hiddenText?: string, chatId?: number) =>
      void sendChatMessage(text, { ...(hiddenText !== undefined && { hiddenText }), ...(chatId !== undefined && { chatId }) }),
    [sendChatMessage],
  );
  return { pendingChatMessage, sendChatMessage, sendChatMessageFromTarget };
}

/** Null for a chat that the user doesn't have. */
async function findSession(chatId: number): Promise<ChatSession | null> {
  if (!Number.isSafeInteger(chatId) || chatId <= 0) return null;
  try {
    const chat: unknown = await zeluAgentSdk.chat.detail({ chat_id: chatId, msg_include: false });
    if (!isRecord(chat) || chat.chat_id !== chatId || typeof chat.chat_type !== 'string' || !chat.chat_type) return null;
    return { chatId, chatType: chat.chat_type };
  } catch {
    return null;
  }
}
