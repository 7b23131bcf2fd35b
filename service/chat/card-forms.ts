import * as v from 'valibot';
import { isRecord } from '../../common/server/answers.ts';
import { ERROR_INVALID_FIELD } from '../../common/server/errors.ts';
import type { ChatMessage } from '../../common/services/chat/chat.ts';
import { CARD_QUESTIONS } from '../assistant/abilities.ts';
import type { CarryOut } from '../assistant/orders/card-questions.ts';
import type { Sources } from '../assistant/searches/searches.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { integer, requiredText, text } from '../input.ts';
import { migrate } from '../store.ts';
import type { Chat } from './chats.ts';
import type { CardForm } from './reply.ts';

const MIGRATIONS = [
  `CREATE TABLE card_form (
    account INTEGER NOT NULL,
    chat INTEGER NOT NULL REFERENCES chat ON DELETE CASCADE,
    card TEXT NOT NULL,
    form TEXT NOT NULL,
    PRIMARY KEY (chat, card)
  ) STRICT`,
  // The message that says what came of it. Until an answer is accepted, the form is "null".
  'ALTER TABLE card_form ADD COLUMN result INTEGER',
];

type CardFormsContext = Sources & Pick<ServiceContext, 'store' | 'broker' | 'conversations'>;

const NO_FORM = 'null';
const MAX_CARDS = 50;

const StateRequest = v.object({ chat_id: integer, card_ids: v.pipe(v.array(text), v.maxLength(MAX_CARDS, '"%s" are too many')) });

const Choice = v.union([text, v.object({ id: text, text: v.optional(text) })]);
const FormRequest = v.object({
  chat_id: integer,
  card_id: requiredText,
  button: requiredText,
  form: v.record(text, v.union([Choice, v.array(Choice)]), '"%s" is no form'),
});

const ACTION_FIELDS = new Set(['action', 'actionPath', 'path']);

/** All that can be pressed on a card, wherever in it that stands. */
const actionsOf = (value: unknown): unknown[] =>
  Array.isArray(value)
    ? value.flatMap(actionsOf)
    : isRecord(value)
      ? Object.entries(value).flatMap(([name, field]) => (ACTION_FIELDS.has(name) && typeof field === 'string' ? field : actionsOf(field)))
      : [];

/** When the card's form ends, in seconds. */
function expiryOf({ payload, form, slots }: Readonly<Record<string, unknown>>): number {
  if (isRecord(payload) && typeof payload.type === 'string') return expiryOf(payload);
  const { expiresAt } = (form ?? (isRecord(slots) ? slots.form : undefined) ?? {}) as { expiresAt?: unknown };
  return typeof expiresAt === 'number' && expiresAt > 0 ? expiresAt : Number.POSITIVE_INFINITY;
}

interface Row {
  readonly form: string;
  readonly result: number | null;
}

/** What users have answered in the forms of cards. */
export class CardForms {
  readonly #context: CardFormsContext;

  constructor(context: CardFormsContext) {
    migrate(context.store, 'card forms', MIGRATIONS);
    this.#context = context;
  }

  /** Takes the answer to a card that the user has in a chat, and carries it out. */
  async answer(account: number, { chat_id, card_id, button, form }: v.InferOutput<typeof FormRequest>): Promise<void> {
    const { chats, conversations } = this.#context;
    const card = chats.messages.findCard(this.#findChat(account, chat_id), card_id);
    if (!card) throw new ApiFailure(NOT_FOUND, 'there is no such card');
    if (!actionsOf(card).includes(button)) throw new ApiFailure(ERROR_INVALID_FIELD, 'the card has no such button');
    const now = Math.floor(Date.now() / 1000);
    if (expiryOf(card) <= now) throw new ApiFailure(ERROR_INVALID_FIELD, 'the card has expired');
    const question = CARD_QUESTIONS.find(({ action }) => action === button);
    const carryOut = await question?.answer({ account, card, form, now }, this.#context);
    // It may have been deleted meanwhile.
    const chat = this.#findChat(account, chat_id);
    const { result, isRefused } = this.#keep(chat, card_id, form, carryOut);
    if (result) conversations.show(chat, result);
    if (isRefused) throw new ApiFailure(ERROR_INVALID_FIELD, 'the answer can’t be carried out');
  }

  /** The answers to those of the cards that have one. */
  states(account: number, chat: number, cards: readonly string[]): Readonly<Record<string, { readonly form: CardForm }>> {
    this.#findChat(account, chat);
    const find = this.#context.store.prepare<[number, string], { form: string }>('SELECT form FROM card_form WHERE chat = ? AND card = ?');
    const states = cards.flatMap((card) => {
      const row = find.get(chat, card);
      return row && row.form !== NO_FORM ? [[card, { form: JSON.parse(row.form) }]] : [];
    });
    return Object.fromEntries(states);
  }

  #findChat(account: number, id: number): Chat {
    const chat = this.#context.chats.find(account, id);
    if (!chat) throw new ApiFailure(NOT_FOUND, 'there is no such chat');
    return chat;
  }

  /**
   * Says in the chat what came of an answer, and keeps it unless it was refused. Another answer to the same card changes
   * what was said.
   */
  #keep(chat: Chat, card: string, form: CardForm, carryOut: CarryOut | undefined): { result: ChatMessage | undefined; isRefused: boolean } {
    const { store, broker, chats } = this.#context;
    const find = store.prepare<[number, string], Row>('SELECT form, result FROM card_form WHERE chat = ? AND card = ?');
    const write = store.prepare('INSERT OR REPLACE INTO card_form (account, chat, card, form, result) VALUES (?, ?, ?, ?, ?)');
    return broker.commit(() => {
      const outcome = carryOut?.();
      const isRefused = typeof outcome === 'object';
      const text = isRefused ? outcome.refusal : outcome;
      const last = find.get(chat.id, card);
      const old = chats.messages.find(chat, String(last?.result ?? ''));
      const result = text === undefined ? old : old ? { ...old, text } : chats.messages.say(chat, { text });
      if (old && result) chats.messages.change(result);
      const formJson = isRefused ? (last?.form ?? NO_FORM) : JSON.stringify(form);
      write.run(chat.account, chat.id, card, formJson, result?.id ?? null);
      if (!isRefused) broker.emit(chat.account, 'card', 'formSubmitted', card, { chatId: String(chat.id), cardId: card, formJson });
      return { result, isRefused };
    });
  }
}

export function cardForms(context: ServiceContext): void {
  const forms = new CardForms(context);
  context.agent
    .on('POST /agent/card-form', FormRequest, async ({ account, body }) => {
      await forms.answer(account, body);
      return {};
    })
    .on('POST /agent/card-form-state', StateRequest, ({ account, body }) => forms.states(account, body.chat_id, body.card_ids));
}
