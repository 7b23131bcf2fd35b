import { type ReactNode, useContext, useMemo } from 'react';
import { createLogger } from '../../../common/logger.ts';
import { DrawingBoundary } from '../drawing-boundary.tsx';
import { AgentCard, CardFallback } from './agent-card.tsx';
import { type CardAppearance, translate } from './card-context.ts';
import { cardWidth } from './card-width.ts';
import styles from './chat-cards.module.css';
import { DynamicChatCard } from './dynamic/dynamic-chat-card.tsx';
import { ChatCardHostContext } from './host/card-host-context.ts';
import { keepCardFocus } from './kept-card-focus.ts';
import type { LocalCard } from './model/local-card.ts';
import { ignoreSecondPress } from './second-press.ts';
import { useChatCardContext } from './use-card-context.ts';
import { useViewportDwell } from './viewport-dwell.ts';

/** How long a card has to be in view before its content is fetched. */
const CARD_LOAD_DWELL_MS = 300;

const FEED_CARD_APPEARANCE: CardAppearance = { elevation: 'none', background: 'var(--zelu-surface)' };

const logger = createLogger('cards');
const reportUndrawn = (...failure: unknown[]) => logger.error('A card could not be drawn:', ...failure);

/** A notice stands in the place of a card whose content nobody expected. The conversation around it stays. */
const CardBoundary = ({ card, children }: { card: LocalCard; children: ReactNode }) => (
  <DrawingBoundary
    resetKey={card}
    fallback={<CardFallback message={translate({}, 'chat.card.parseError')} appearance={FEED_CARD_APPEARANCE} />}
    onFailure={reportUndrawn}
  >
    {children}
  </DrawingBoundary>
);

/** What the cards need of the message that they belong to. */
export interface CardsOfMessage {
  readonly key: string;
  readonly cards: readonly LocalCard[];
  /** The message stands for a clue of a listening, whose cards may get other ids. */
  readonly isListeningClue?: boolean;
}

export interface ChatCardsProps {
  message: CardsOfMessage;
  /** The chat that the message belongs to, where that isn't the host's. */
  ownerChatId?: number | undefined;
  /** How they look, where they stand in no conversation. */
  appearance?: CardAppearance;
}

/** The cards of one message. */
export const ChatCards = (props: ChatCardsProps) => (props.message.cards.length > 0 ? <CardColumn {...props} /> : null);

function CardColumn({ message: { key, cards, isListeningClue }, ownerChatId, appearance = FEED_CARD_APPEARANCE }: ChatCardsProps) {
  const host = useContext(ChatCardHostContext);
  const shared = useChatCardContext(ownerChatId);
  const ctx = useMemo(() => ({ ...shared, emailAlwaysExpanded: true, standaloneFile: true }), [shared]);
  const { dwelledIds, visibleIds, observe } = useViewportDwell(CARD_LOAD_DWELL_MS);
  return (
    <div className={styles.cards}>
      {cards.map((card, index) => {
        const { cardId, type, status } = card;
        const slotKey = isListeningClue ? `${key}-card-${index}` : cardId;
        const slot = {
          className: styles.card,
          'data-card-type': type,
          'data-card-width': cardWidth(card),
          onFocus: keepCardFocus,
          onClickCapture: ignoreSecondPress,
        };
        const drawn = { card, ctx, appearance, ...host.chromeFor?.(card) };
        if (status !== 'dynamic') {
          return (
            <div key={slotKey} {...slot}>
              <CardBoundary card={card}>
                <AgentCard {...drawn} />
              </CardBoundary>
            </div>
          );
        }
        return (
          <div key={slotKey} {...slot} ref={observe(cardId)} data-visible={visibleIds.has(cardId)}>
            <CardBoundary card={card}>
              <DynamicChatCard
                {...drawn}
                dwelled={dwelledIds.has(cardId)}
                visible={visibleIds.has(cardId)}
                chatId={ownerChatId ?? host.mainChatId}
                claimPendingListeningRecapRefresh={host.claimPendingListeningRecapRefresh}
              />
            </CardBoundary>
          </div>
        );
      })}
    </div>
  );
}
