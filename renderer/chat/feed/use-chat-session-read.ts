import { useCallback, useEffect, useRef } from 'react';
import { useScreenActive } from '../../ui/transitions/screen-stack.tsx';
import { useLatest } from '../../use-latest.ts';

export interface ChatReadOptions {
  readonly chatId: number | null;
  /** Not known before the chat is in the list. */
  readonly unread: boolean | undefined;
  readonly onMarkRead: (chatId: number) => void;
  readonly enabled?: boolean;
  readonly ready?: boolean;
  /** A chat isn't read by being opened, only by its newest message being in sight. */
  readonly requireLiveEdge?: boolean;
}

/**
 * Tells when the user has read a chat: when they open it, and later when an answer comes while they look at its end.
 * Answers what the feed calls whenever it reaches or leaves that end.
 */
export function useChatSessionRead(options: ChatReadOptions): (isAtLiveEdge: boolean) => void {
  const { chatId, unread, onMarkRead, enabled = true, ready = true, requireLiveEdge = false } = options;
  const isActive = useScreenActive();
  const entry = useRef<{ readonly chatId: number; isResolved: boolean }>(undefined);
  const liveEdge = useRef<{ readonly chatId: number; readonly isAt: boolean }>(undefined);
  const latest = useLatest({ chatId, unread, onMarkRead, enabled, ready, isActive });

  useEffect(() => {
    if (enabled && !isActive) return;
    if (!enabled || chatId === null) {
      entry.current = liveEdge.current = undefined;
      return;
    }
    if (entry.current?.chatId !== chatId) {
      entry.current = { chatId, isResolved: false };
      if (liveEdge.current?.chatId !== chatId) liveEdge.current = undefined;
    }
    if (!ready || unread === undefined) return;
    const isJustEntered = !entry.current.isResolved;
    entry.current.isResolved = true;
    const isAtEdge = liveEdge.current?.isAt ?? !requireLiveEdge;
    if (unread && ((isJustEntered && !requireLiveEdge) || isAtEdge)) onMarkRead(chatId);
  }, [isActive, chatId, unread, onMarkRead, enabled, ready, requireLiveEdge]);

  return useCallback(
    (isAt) => {
      const { chatId, unread, onMarkRead, enabled, ready, isActive } = latest.current;
      if (!isActive || !enabled || chatId === null) return;
      liveEdge.current = { chatId, isAt };
      if (ready && isAt && unread) onMarkRead(chatId);
    },
    [latest],
  );
}
