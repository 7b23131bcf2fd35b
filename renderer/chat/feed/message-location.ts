import { useCallback, useLayoutEffect, useRef } from 'react';
import { useLatest } from '../../use-latest.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import type { SessionView } from '../session/session-view.ts';
import { chatMessageHasBody } from './feed-turns.ts';

/** Asks the feed to bring one message into view. */
export interface MessageLocation {
  /** Another key asks anew, also for the same message. */
  readonly key: string;
  readonly messageId?: string;
  readonly onUnavailable: () => void;
}

export interface ChatMessageLocationOptions {
  readonly state: SessionView;
  readonly location: MessageLocation | undefined;
  readonly onLoadOlder: (() => void) | undefined;
  readonly scrollToMessage: (messageId: string) => boolean;
}

/** The part of the message that shows something, else its first part. */
export function locatedMessage(messages: readonly ChatMessageVM[], id: string | undefined): ChatMessageVM | undefined {
  const parts = id ? messages.filter(({ msgId }) => msgId === id || msgId.startsWith(`${id}:`)) : [];
  return parts.find(chatMessageHasBody) ?? parts[0];
}

/**
 * Brings a message into view, after loading as much of the history as that takes. Answers what ends this:
 * from then on the user scrolls.
 */
export function useChatMessageLocation(options: ChatMessageLocationOptions): () => void {
  const { state, location, onLoadOlder } = options;
  const latest = useLatest(options);
  const completedKey = useRef<string>(undefined);
  const releasedKey = useRef<string>(undefined);
  /** The view of the chat for which older messages were last asked for. */
  const askedFor = useRef<{ readonly key: string; readonly state: SessionView }>(undefined);

  useLayoutEffect(() => {
    if (!location || completedKey.current === location.key) return;
    if (!state.hydrated || state.status === 'loading' || state.error) return;
    const { key, messageId } = location;
    let frame = 0;
    const locate = () => {
      if (document.hidden || completedKey.current === key) return;
      const target = locatedMessage(state.messages, messageId);
      if (target) {
        if (releasedKey.current === key || latest.current.scrollToMessage(target.msgId)) completedKey.current = key;
        return;
      }
      if (messageId && state.older === 'loading') return;
      if (messageId && state.older === 'available' && onLoadOlder) {
        if (askedFor.current?.key === key && askedFor.current.state === state) return;
        askedFor.current = { key, state };
        onLoadOlder();
        return;
      }
      completedKey.current = key;
      location.onUnavailable();
    };
    const schedule = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(locate);
    };
    schedule();
    document.addEventListener('visibilitychange', schedule);
    return () => {
      cancelAnimationFrame(frame);
      document.removeEventListener('visibilitychange', schedule);
    };
  }, [state, location, onLoadOlder, latest]);

  return useCallback(() => {
    const key = latest.current.location?.key;
    if (key !== completedKey.current) releasedKey.current = key;
  }, [latest]);
}
