import { useMemo, useRef } from 'react';
import { shallowEqual } from '../chat-value.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import { chatFeedTurns, type FeedTurn } from './feed-turns.ts';

/** A turn as the page keeps it: the same record as long as nothing in it changes, so that it isn't drawn again. */
export interface DrawnTurn extends FeedTurn {
  /** A message of the user gets new keys on its way to the service. Here it keeps its first. */
  readonly drawKey: string;
}

/** Turns that are laid out together, or not at all while they are out of sight. A turn stays in its chapter. */
export interface Chapter {
  readonly key: string;
  readonly turns: readonly DrawnTurn[];
}

/** About as many as come with a page of older messages. */
const CHAPTER_LENGTH = 30;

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

export function drawChapters(last: readonly Chapter[], turns: readonly DrawnTurn[]): Chapter[] {
  const known = new Map(last.flatMap(({ key, turns }) => turns.map(({ drawKey }) => [drawKey, key])));
  const chapters: { readonly key: string; readonly turns: DrawnTurn[] }[] = [];
  for (const turn of turns) {
    const current = chapters.at(-1);
    const key = known.get(turn.drawKey) ?? (current && current.turns.length < CHAPTER_LENGTH ? current.key : turn.drawKey);
    // No chapter begins twice, even if its turns have changed their order.
    if (current && (current.key === key || chapters.some((chapter) => chapter.key === key))) current.turns.push(turn);
    else chapters.push({ key, turns: [turn] });
  }
  return chapters;
}

export function useDrawnTurns(messages: readonly ChatMessageVM[], chatId: number | null | undefined) {
  const last = useRef<readonly Chapter[]>([]);
  return useMemo(() => {
    const { turns: found, pendingSource } = chatFeedTurns(messages, chatId);
    const turns = drawTurns(
      last.current.flatMap(({ turns }) => turns),
      found,
    );
    last.current = drawChapters(last.current, turns);
    return { turns, chapters: last.current, pendingSource };
  }, [messages, chatId]);
}
