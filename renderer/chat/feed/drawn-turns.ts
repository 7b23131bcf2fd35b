import { useMemo, useRef } from 'react';
import { shallowEqual } from '../chat-value.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import { chatFeedTurns, type FeedTurn } from './feed-turns.ts';

/** A turn as the page keeps it: the same record as long as nothing in it changes, so that it isn't drawn again. */
export interface DrawnTurn extends FeedTurn {
  /** A message of the user gets new keys on its way to the service. Here it keeps its first. */
  readonly drawKey: string;
}

function isSameTurn({ drawKey: _, messages, ...one }: DrawnTurn, { messages: others, ...other }: FeedTurn): boolean {
  return messages.length === others.length && messages.every((message, index) => message === others[index]) && shallowEqual(one, other);
}

const questionOf = ({ messages: [first] }: FeedTurn) => (first?.role === 'user' ? first : undefined);

export function drawTurns(last: readonly DrawnTurn[], turns: readonly FeedTurn[]): DrawnTurn[] {
  const known = new Map(last.map((turn) => [turn.key, turn]));
  const keys = new Set(turns.map(({ key }) => key));
  /** The question that was on its way at the last drawing, and has left: it is now the newest stored one with the same text. */
  const sent = last.findLast((turn) => questionOf(turn)?.pending && !keys.has(turn.key));
  const text = sent && questionOf(sent)?.text.trim();
  const arrived = sent && turns.findLast((turn) => !known.has(turn.key) && questionOf(turn)?.text.trim() === text);
  const taken = new Set(last.filter((turn) => turn === sent || keys.has(turn.key)).map(({ drawKey }) => drawKey));
  return turns.map((turn) => {
    const before = turn === arrived ? sent : known.get(turn.key);
    if (before) return isSameTurn(before, turn) ? before : { ...turn, drawKey: before.drawKey };
    let drawKey = turn.key;
    while (taken.has(drawKey)) drawKey += '+';
    taken.add(drawKey);
    return { ...turn, drawKey };
  });
}

export function useDrawnTurns(messages: readonly ChatMessageVM[], chatId: number | null | undefined) {
  const last = useRef<readonly DrawnTurn[]>([]);
  return useMemo(() => {
    const { turns, pendingSource } = chatFeedTurns(messages, chatId);
    last.current = drawTurns(last.current, turns);
    return { turns: last.current, pendingSource };
  }, [messages, chatId]);
}
