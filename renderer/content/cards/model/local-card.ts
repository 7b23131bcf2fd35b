import type { JsonRecord } from '../../../../common/loose-values.ts';
import { explicitCardId, getCardId, stableCardFallbackBase } from './card-id.ts';
import { type CardPayload, getCardType, normalizeAgentCardPayload } from './card-payload.ts';

/** A card of the assistant as the pages hold it. */
export interface LocalCard {
  readonly localId: string;
  /** Also names the card's answers and actions on the server. */
  readonly cardId: string;
  readonly messageId: string;
  readonly type?: string;
  readonly payload?: CardPayload;
  readonly raw: JsonRecord;
  /** "dynamic": its content is still to be fetched. */
  readonly status: 'streaming' | 'ready' | 'dynamic' | 'unsupported' | 'error';
  readonly error?: string;
}

/** Equal cards of one message are told apart by their order among each other, so that a card before them changes nothing. */
export function agentCardsToLocal(cards: readonly JsonRecord[] | undefined, messageId: string): LocalCard[] {
  const occurrences = new Map<string, number>();
  return (cards ?? []).map((card, index) => {
    if (explicitCardId(card)) return agentCardToLocal(card, messageId, index);
    const base = stableCardFallbackBase(card);
    const occurrence = occurrences.get(base) ?? 0;
    occurrences.set(base, occurrence + 1);
    return agentCardToLocal(card, messageId, index, occurrence);
  });
}

export function agentCardToLocal(card: JsonRecord, messageId: string, index: number, fallbackOccurrence = 0): LocalCard {
  const payload = normalizeAgentCardPayload(card);
  const cardId = getCardId(card, messageId, index, fallbackOccurrence);
  const type = payload?.type ?? getCardType(card);
  return {
    localId: cardId,
    cardId,
    messageId,
    ...(type && { type }),
    ...(payload && { payload }),
    raw: card,
    status: !payload ? 'unsupported' : payload.dataSource && !payload.props ? 'dynamic' : 'ready',
  };
}
