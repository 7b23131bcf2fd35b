import { useTranslation } from 'react-i18next';
import styles from './chat-cards.module.css';

/** What the cards need of the message that they belong to. */
export interface CardsOfMessage {
  readonly key: string;
  readonly cards: readonly { readonly cardId: string; readonly type?: string }[];
  /** The message stands for a clue of a listening, whose cards may get other ids. */
  readonly isListeningClue?: boolean;
}

/** The cards of one message. So far none can be drawn, and each says so. */
export function ChatCards({ message: { key, cards, isListeningClue } }: { message: CardsOfMessage }) {
  const { t } = useTranslation();
  if (cards.length === 0) return null;
  return (
    <div className={styles.cards}>
      {cards.map(({ cardId, type }, index) => (
        <p key={isListeningClue ? `${key}-card-${index}` : cardId} className={styles.notice} data-card-type={type}>
          {t('chat.card.unsupported')}
        </p>
      ))}
    </div>
  );
}
