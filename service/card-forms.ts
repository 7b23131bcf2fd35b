import * as v from 'valibot';
import type { ServiceContext } from './context.ts';
import { ApiFailure, NOT_FOUND } from './http.ts';
import { integer, text } from './input.ts';
import { migrate } from './store.ts';

const MIGRATIONS = [
  `CREATE TABLE card_form (
    account INTEGER NOT NULL,
    chat INTEGER NOT NULL REFERENCES chat ON DELETE CASCADE,
    card TEXT NOT NULL,
    form TEXT NOT NULL,
    PRIMARY KEY (chat, card)
  ) STRICT`,
];

const MAX_CARDS = 50;

const StateRequest = v.object({ chat_id: integer, card_ids: v.pipe(v.array(text), v.maxLength(MAX_CARDS, '"%s" are too many')) });

/** What users have answered in the forms of cards. */
export function cardForms({ store, chats, agent }: ServiceContext): void {
  migrate(store, 'card forms', MIGRATIONS);
  agent.on('POST /agent/card-form-state', StateRequest, ({ account, body: { chat_id, card_ids } }) => {
    if (!chats.find(account, chat_id)) throw new ApiFailure(NOT_FOUND, 'there is no such chat');
    const find = store.prepare<[number, string], { form: string }>('SELECT form FROM card_form WHERE chat = ? AND card = ?');
    const states = card_ids.flatMap((card) => {
      const row = find.get(chat_id, card);
      return row ? [[card, { form: JSON.parse(row.form) }]] : [];
    });
    return Object.fromEntries(states);
  });
}
