import type { Card, CardForm } from '../../chat/reply.ts';
import type { Sources } from '../searches/searches.ts';

/** What the assistant asks in cards, and what it does with the answers. */

export interface CardAnswer {
  readonly account: number;
  /** As it was shown. It holds what the question is about. */
  readonly card: Card;
  readonly form: CardForm;
  /** In seconds. */
  readonly now: number;
}

/** Tells in the chat what was wrong with an answer. The card stays open for another one. */
export interface Refusal {
  readonly refusal: string;
}

/** Answers nothing where what came of it is told already. */
export type CarryOut = () => string | Refusal | undefined;

export interface CardQuestion {
  /** The action of the button that answers it. */
  readonly action: string;
  /**
   * Reads what it needs, and answers what then carries the answer out and says what came of it. That runs in one
   * write with the answer itself: both are kept, or neither.
   */
  answer(answer: CardAnswer, sources: Sources): CarryOut | Promise<CarryOut>;
}

/** The option that was chosen in a field, with what was written into it. */
export function chosen(value: CardForm[string] | undefined): { readonly id: string; readonly text: string } {
  const [first = ''] = Array.isArray(value) ? value : [value];
  return typeof first === 'string' ? { id: first, text: '' } : { id: first.id, text: first.text ?? '' };
}

/** A card that asks can lie far back in its chat. */
export const LAST_MESSAGES = 100;

/** Changes cards of a chat where they stand, such as those whose question is answered. */
export function changeCards(account: number, chatId: number, { chats, conversations }: Sources, change: (card: Card) => Card): void {
  const chat = chats.find(account, chatId);
  if (!chat) return;
  for (const message of chats.messages.recent(chat, LAST_MESSAGES)) {
    const cardsJson = message.cardsJson.map((json) => {
      const card: Card = JSON.parse(json);
      const changed = change(card);
      return changed === card ? json : JSON.stringify(changed);
    });
    if (cardsJson.some((json, at) => json !== message.cardsJson[at])) conversations.change(chat, { ...message, cardsJson });
  }
}
