import { zeluServerSdk } from '../../../common/server/runtime.ts';
import type { CardFormValues } from './card-context.ts';

/** What the user has already answered in the forms of cards. A chat draws many cards at once, so they are asked for together. */

interface Caller {
  resolve(form: CardFormValues | null): void;
  reject(failure: unknown): void;
}

/** The callers of each card, in the order in which the cards were first asked for. */
type Batch = Map<string, Caller[]>;

const CARD_FORM_STATE_BATCH_WINDOW_MS = 50;
const MAX_CARD_IDS_PER_REQUEST = 50;

const pendingBatches = new Map<number, Batch>();

/** Null when the service holds no answers for the card. */
export function getChatCardFormState(chatId: number, cardId: string): Promise<CardFormValues | null> {
  let batch = pendingBatches.get(chatId);
  if (!batch) {
    batch = new Map();
    pendingBatches.set(chatId, batch);
    setTimeout(flush, CARD_FORM_STATE_BATCH_WINDOW_MS, chatId, batch);
  }
  const callers = batch.get(cardId) ?? [];
  batch.set(cardId, callers);
  return new Promise((resolve, reject) => callers.push({ resolve, reject }));
}

function flush(chatId: number, batch: Batch): void {
  pendingBatches.delete(chatId);
  const cards = [...batch];
  for (let start = 0; start < cards.length; start += MAX_CARD_IDS_PER_REQUEST) {
    void load(chatId, cards.slice(start, start + MAX_CARD_IDS_PER_REQUEST));
  }
}

async function load(chatId: number, cards: readonly [string, Caller[]][]): Promise<void> {
  try {
    const states = await zeluServerSdk.card.formState({ chat_id: chatId, card_ids: cards.map(([cardId]) => cardId) });
    for (const [cardId, callers] of cards) {
      const state = states[cardId] as { form?: CardFormValues } | undefined;
      for (const { resolve } of callers) resolve(state?.form ?? null);
    }
  } catch (failure) {
    for (const [, callers] of cards) for (const { reject } of callers) reject(failure);
  }
}
