import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import type { PresenceState } from '../../ui/transitions/presence.ts';
import type { ChatSession } from '../../workspace/chat-records.ts';
import type { AskPanelTarget } from './ask-panel-target.ts';

export interface AskPanelSessionOptions {
  readonly state: PresenceState;
  readonly target: AskPanelTarget | null;
  readonly onSessionBound: (session: ChatSession) => void;
}

/**
 * Shows the wanted chat in the panel's conversation, and tells which chat a new one has become. A conversation that was begun
 * here goes on, also when the panel was closed before its chat was created.
 */
export function useAskPanelSession({ state, target, onSessionBound }: AskPanelSessionOptions): void {
  const { chat } = useChatRuntimeView();
  const { selectedChatId, freshSession, selectSession } = chat;
  const [firstTarget] = useState(target);
  const firstSession = firstTarget?.kind === 'session' ? firstTarget.session : undefined;
  useLayoutEffect(() => {
    if (firstSession) selectSession(firstSession.chatId, firstSession.chatType);
  }, [firstSession, selectSession]);

  const isSettled = firstSession === undefined || selectedChatId === firstSession.chatId;
  const wasSettled = useRef(false);
  const boundChatId = target?.kind === 'session' ? target.session.chatId : null;
  const chatType = firstTarget?.kind === 'create' ? firstTarget.request.chatType : 'main_chat';
  useEffect(() => {
    wasSettled.current ||= isSettled;
    if (!wasSettled.current || freshSession || selectedChatId === null || selectedChatId === boundChatId) return;
    onSessionBound({ chatId: selectedChatId, chatType });
  }, [isSettled, freshSession, selectedChatId, boundChatId, chatType, onSessionBound]);

  const onPresented = target?.onPresented;
  const isPresented = isSettled && state === 'visible' && (freshSession || chat.state.hydrated);
  useEffect(() => {
    if (!isPresented || !onPresented) return;
    const frame = requestAnimationFrame(onPresented);
    return () => cancelAnimationFrame(frame);
  }, [isPresented, onPresented]);
}
