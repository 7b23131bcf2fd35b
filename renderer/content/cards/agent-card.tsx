import CircleAlert from 'lucide-react/icons/circle-alert';
import { memo } from 'react';
import { lookUp } from '../../../common/loose-values.ts';
import { Card } from '../../ui/surfaces/card.tsx';
import { SkeletonLine } from '../../ui/surfaces/skeleton.tsx';
import styles from './agent-card.module.css';
import { type CardAppearance, type CardContext, translate } from './card-context.ts';
import { SEMANTIC_CARD_RENDERERS } from './card-renderers.ts';
import { GENERIC_CARD_PAYLOAD_TYPE } from './card-width.ts';
import { CardInner } from './frame/card-frame.tsx';
import { GenericCardRenderer } from './generic-card.tsx';
import type { CardPayload } from './model/card-payload.ts';
import type { LocalCard } from './model/local-card.ts';

const EMPTY_CONTEXT: CardContext = {};

/** A dynamic card whose data hasn't come yet names only what it is about. */
const hasContent = (payload: CardPayload | undefined) =>
  Boolean(payload && (payload.props || payload.components || payload.cta || payload.form));

export interface AgentCardProps {
  card: LocalCard;
  ctx?: CardContext;
  busy?: boolean | undefined;
  appearance?: CardAppearance | undefined;
}

/** Draws any card of the assistant, or says why it can't be drawn. */
export const AgentCard = memo(function AgentCard({ card, ctx = EMPTY_CONTEXT, busy = false, appearance }: AgentCardProps) {
  const { status, error, payload, type } = card;
  if (status === 'error') return <CardFallback message={error || translate(ctx, 'chat.card.parseError')} appearance={appearance} />;
  if (!hasContent(payload) && (status === 'streaming' || status === 'dynamic')) return <CardSkeleton appearance={appearance} />;
  const cardType = payload?.type ?? type ?? '';
  const shared = { card, ctx, busy, appearance };
  if (cardType === GENERIC_CARD_PAYLOAD_TYPE && hasContent(payload)) return <GenericCardRenderer {...shared} />;
  const Renderer = lookUp(SEMANTIC_CARD_RENDERERS, cardType);
  if (!Renderer || !payload?.props) return <CardFallback message={translate(ctx, 'chat.card.unsupported')} appearance={appearance} />;
  return <Renderer {...shared} props={payload.props} />;
});

/** As high as a card with one to-do, which is what mostly follows. */
export const CardSkeleton = ({ appearance }: { appearance?: CardAppearance | undefined }) => (
  <Card {...appearance} data-card-state="loading" aria-hidden>
    <CardInner>
      <SkeletonLine width="40%" height={13} radius="md" />
      <SkeletonLine width="72%" height={16} radius="md" />
      <SkeletonLine width="100%" height={14} radius="md" />
    </CardInner>
  </Card>
);

/** A notice in the place of a card. */
export const CardFallback = ({ message, appearance }: { message: string; appearance?: CardAppearance | undefined }) => (
  <Card {...appearance} data-card-state="fallback" role="status" className={styles.fallback}>
    <CircleAlert size={14} strokeWidth={2.2} aria-hidden />
    {message}
  </Card>
);
