import { useMemo } from 'react';
import type { JsonRecord } from '../../../../common/loose-values.ts';
import { isGoneError } from '../../../../common/server/errors.ts';
import { isZeluApiError } from '../../../server/query-cache.ts';
import { AgentCard } from '../agent-card.tsx';
import { type CardAppearance, type CardContext, translate } from '../card-context.ts';
import type { LocalCard } from '../model/local-card.ts';

export interface DynamicCardProps {
  card: LocalCard;
  /** The card has been in view for long enough to be worth a request. */
  dwelled: boolean;
  visible: boolean;
  /** The chat that shows the card. */
  chatId?: number | undefined;
  claimPendingListeningRecapRefresh?: ((listeningChatId: number) => boolean) | undefined;
  ctx: CardContext;
  busy?: boolean | undefined;
  appearance?: CardAppearance | undefined;
}

export interface QueriedCardProps extends Pick<DynamicCardProps, 'card' | 'ctx' | 'busy' | 'appearance'> {
  /** The card type that draws the data. */
  type: string;
  /** The fetched data, as the card's properties. */
  props?: JsonRecord | undefined;
  queryError?: unknown;
  /** In place of `props`: the whole card. */
  resolvedCard?: LocalCard | undefined;
}

/** A card with the data that was fetched for it; loading until there is some. */
export function QueriedCard({ card, ctx, busy, appearance, type, props, queryError, resolvedCard }: QueriedCardProps) {
  const drawn = useMemo<LocalCard | undefined>(
    () => resolvedCard ?? (props && { ...card, type, status: 'ready', payload: { ...card.payload, type, props } }),
    [resolvedCard, card, type, props],
  );
  // Without an answer of the server the read is repeated, and the card goes on loading.
  if (isGoneError(queryError) || (!drawn && isZeluApiError(queryError)))
    return <DynamicCardLoadError card={card} ctx={ctx} appearance={appearance} type={type} />;
  return <AgentCard card={drawn ?? card} ctx={ctx} busy={busy} appearance={appearance} />;
}

export function DynamicCardLoadError({ card, ctx, appearance, type }: Pick<QueriedCardProps, 'card' | 'ctx' | 'appearance' | 'type'>) {
  const failed: LocalCard = { ...card, type, status: 'error', error: translate(ctx, 'chat.card.loadError') };
  return <AgentCard card={failed} ctx={ctx} appearance={appearance} />;
}
