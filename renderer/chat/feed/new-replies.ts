import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { useScreenActive } from '../../ui/transitions/screen-stack.tsx';
import type { ChatMessageVM } from '../messages/message.ts';
import { chatMessageHasBody, chatServerMessageId, type FeedTurn } from './feed-turns.ts';

export interface ReplyPosition {
  readonly key: string;
  readonly isReply: boolean;
}

/** Of each message of the feed; null where it is none that counts. */
const positions = new WeakMap<ChatMessageVM, ReplyPosition | null>();

function positionOf(message: ChatMessageVM): ReplyPosition | null {
  let position = positions.get(message);
  if (position === undefined) {
    const id = chatServerMessageId(message);
    const isReply = message.role !== 'user';
    const isLeftOut = id === undefined || message.isError || (isReply && !chatMessageHasBody(message));
    position = isLeftOut ? null : { key: `${message.role}:${id}`, isReply };
    positions.set(message, position);
  }
  return position;
}

/** The stored messages that can be seen, each once. */
export function replyPositions(turns: readonly FeedTurn[]): ReplyPosition[] {
  const found = new Map<string, ReplyPosition>();
  for (const { messages } of turns) {
    for (const message of messages) {
      const position = positionOf(message);
      if (position && !found.has(position.key)) found.set(position.key, position);
    }
  }
  return [...found.values()];
}

/** How many replies stand behind the newest that was known. Another history has none that are new. */
export function countNewReplies(last: readonly ReplyPosition[], next: readonly ReplyPosition[]): number {
  const known = new Set(last.map(({ key }) => key));
  const newest = next.findLastIndex(({ key }) => known.has(key));
  if (newest < 0 && last.length > 0) return 0;
  return next.slice(newest + 1).filter(({ isReply }) => isReply).length;
}

/** Counts what arrives below while the user reads further up. */
export function useChatNewReplies(turns: readonly FeedTurn[], hydrated: boolean, atLiveEdge: boolean) {
  const isActive = useScreenActive();
  const last = useRef<readonly FeedTurn[]>(undefined);
  const [count, setCount] = useState(0);
  const isCounting = isActive && hydrated && !atLiveEdge;
  useLayoutEffect(() => {
    const known = last.current;
    last.current = hydrated ? turns : undefined;
    if (!isCounting) setCount(0);
    else if (known && known !== turns) setCount((count) => count + countNewReplies(replyPositions(known), replyPositions(turns)));
  }, [turns, hydrated, isCounting]);
  return { count: isCounting ? count : 0, dismiss: useCallback(() => setCount(0), []) };
}
