import { createContext } from 'react';
import type { CardAction, CardContext } from '../card-context.ts';
import type { LocalCard } from '../model/local-card.ts';

/** Carries out what the user does on the cards of one chat. `CardHost` provides it. */
export interface ChatCardHost
  extends Omit<CardContext, 't' | 'formatTimestamp' | 'onAction' | 'loadCardFormState' | 'emailAlwaysExpanded' | 'standaloneFile'> {
  /** The chat whose cards these are. */
  readonly mainChatId?: number | undefined;
  /** `ownerChatId` names the chat of a card that was taken over from another one. */
  onAction?(card: LocalCard, action: CardAction, ownerChatId?: number): unknown;
  /** What a card is drawn with while one of its actions runs. */
  chromeFor?(card: LocalCard): { readonly busy?: true };
  /** Answers true once for each listening that has ended: its recap card then reads at once, in view or not. */
  claimPendingListeningRecapRefresh?(listeningChatId: number): boolean;
}

export const ChatCardHostContext = createContext<ChatCardHost>({});
