import { useCallback, useEffect, useRef, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { isRecord } from '../../../common/server/answers.ts';
import { zeluAgentSdk } from '../../../common/server/runtime.ts';
import { snapshotChatRefer } from '../../chat/messages/refer.ts';
import type { PendingMessage } from '../../chat/runtime/send-queue.ts';
import type { TargetedMessageOptions } from '../../chat/runtime/use-chat-runtime.ts';
import { type CardSubmission, submitCardAction } from '../../content/cards/actions/submit-card-action.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import type { AskZelu, AskZeluOptions, PendingDraft, PrefillChat } from '../../workspace/ask-zelu.ts';
import type { ChatSession } from '../../workspace/chat-records.ts';
import type { AskPanelTarget } from '../ask/ask-panel-target.ts';

export interface ChatHandoffOptions {
  /** Opens the chat page: on the session, on a new chat, or on what it last showed. */
  readonly openChatPage: (newSession: boolean, session?: ChatSession) => void;
  /** Answers false when it has closed the panel, because the panel already showed what the user asked for. */
  readonly toggleAskPanel: (target: AskPanelTarget | null, ensureOpen: boolean) => boolean;
}

/**
 * Hands messages and drafts over from anywhere in the workspace: a message to the chat, which opens for it, and a draft to
 * the chat or the ask panel. Their conversations then take them.
 */
export function useDeepLinkChatHandoff(options: ChatHandoffOptions) {
  const latest = useLatest(options);
  const nonce = useRef(0);
  const [pendingChatMessage, setPending] = useState<PendingMessage>();
  const draftNonce = useRef(0);
  const [pendingChatDraft, setPendingDraft] = useState<PendingDraft>();
  const isThere = useRef(false);
  useEffect(() => {
    isThere.current = true;
    return () => {
      isThere.current = false;
    };
  }, []);

  const sendChatMessage = useCallback(
    async (text: string, { chatId, ...message }: TargetedMessageOptions = {}) => {
      const chat = chatId === undefined ? undefined : await findChat(chatId);
      // The user has signed out meanwhile.
      if (!isThere.current) return;
      if (chat === null) return void notify.error(i18n.t('chat.card.actionError'));
      const session = chat?.session;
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
  const runCardAction = useCallback(
    async (action: CardSubmission) => {
      try {
        await submitCardAction(action, { onSendMessage: sendChatMessage });
      } catch {
        if (isThere.current) notify.error(i18n.t('chat.card.actionError'), { id: 'card-action' });
      }
    },
    [sendChatMessage],
  );
  const stageDraft = useCallback(
    ({ refer, ...draft }: Omit<PendingDraft, 'nonce'>) =>
      setPendingDraft({ ...draft, ...(refer && { refer: snapshotChatRefer(refer) }), nonce: ++draftNonce.current }),
    [],
  );
  const prefillChatDraft = useCallback(
    (session: ChatSession | undefined, ...[text, draft]: Parameters<PrefillChat>) => {
      latest.current.openChatPage(false, session);
      stageDraft({ ...draft, text });
    },
    [latest, stageDraft],
  );
  const askZelu = useCallback<AskZelu>(
    (text, { session, sessionRequest, ensureOpen = false, onPresented, home, ...draft } = {}) => {
      const target = askPanelTarget({ session, sessionRequest, home, onPresented });
      const isOpen = latest.current.toggleAskPanel(target, ensureOpen || draft.sendImmediately === true);
      if (isOpen) stageDraft({ ...draft, text });
    },
    [latest, stageDraft],
  );
  return { pendingChatMessage, pendingChatDraft, sendChatMessage, sendChatMessageFromTarget, runCardAction, prefillChatDraft, askZelu };
}

type AskedChat = Pick<AskZeluOptions, 'session' | 'sessionRequest' | 'home' | 'onPresented'>;

/** The chat that the panel is to show; null for the one that it showed last on this page. */
function askPanelTarget({ session, sessionRequest, home, onPresented }: AskedChat): AskPanelTarget | null {
  const context = { ...(home && { home }), ...(onPresented && { onPresented }) };
  if (session) return { kind: 'session', session, ...context };
  const request = sessionRequest ?? (home && { chatType: 'main_chat' as const });
  return request ? { kind: 'create', request: { ...request }, ...context } : null;
}

/** The chat with its title; null for one that the user doesn't have. */
export async function findChat(chatId: number): Promise<{ readonly session: ChatSession; readonly title: string } | null> {
  if (!Number.isSafeInteger(chatId) || chatId <= 0) return null;
  try {
    const chat: unknown = await zeluAgentSdk.chat.detail({ chat_id: chatId, msg_include: false });
    if (!isRecord(chat) || chat.chat_id !== chatId || typeof chat.chat_type !== 'string' || !chat.chat_type) return null;
    return { session: { chatId, chatType: chat.chat_type }, title: typeof chat.title === 'string' ? chat.title : '' };
  } catch {
    return null;
  }
}
