import { useMemo } from 'react';
import type { CardAppearance } from '../content/cards/card-context.ts';
import { ChatCards } from '../content/cards/chat-cards.tsx';
import type { LocalCard } from '../content/cards/model/local-card.ts';
import { type ShownItem, useListeningItemImpression } from './item-impression.ts';
import { listeningTaskCardId } from './task-card-id.ts';

/** Cards of a timeline differ from its ground by their tone alone. */
export const TIMELINE_CARD = {
  radius: '2xl',
  border: 'none',
  elevation: 'none',
  background: 'var(--zelu-surface)',
} satisfies CardAppearance;

export interface TimelineCardsProps {
  cards: readonly LocalCard[];
  ownerChatId: number | null;
  /** The task or to-do that the cards stand for. That it was seen is reported. */
  shownItem?: ShownItem | undefined;
}

/** The cards of one row. */
export function TimelineCards({ cards, ownerChatId, shownItem }: TimelineCardsProps) {
  const impression = useListeningItemImpression(shownItem);
  const live = useMemo(() => cards.map(asLiveCard), [cards]);
  const [first] = live;
  if (!first) return null;
  return (
    <div ref={impression} data-listening-timeline-card>
      <ChatCards message={{ key: first.messageId, cards: live }} ownerChatId={ownerChatId ?? undefined} appearance={TIMELINE_CARD} />
    </div>
  );
}

/** A task goes on after its card was written, so it is drawn as it is now. */
export function asLiveCard(card: LocalCard): LocalCard {
  const taskId = listeningTaskCardId(card);
  return taskId ? { ...card, status: 'dynamic', payload: { type: 'TaskCard', dataSource: { id_str: taskId } } } : card;
}
