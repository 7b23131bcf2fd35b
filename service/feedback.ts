import * as v from 'valibot';
import type { Chats } from './chat/chats.ts';
import type { ServiceContext } from './context.ts';
import { ApiFailure, NOT_FOUND } from './http.ts';
import { integer, requiredText, text } from './input.ts';
import { migrate, type Store } from './store.ts';

const MIGRATIONS = [
  `CREATE TABLE answer_rating (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    event TEXT NOT NULL,
    message INTEGER NOT NULL REFERENCES chat_message ON DELETE CASCADE,
    kind TEXT NOT NULL,
    reasons TEXT NOT NULL,
    note TEXT,
    UNIQUE (account, event)
  ) STRICT;
  CREATE INDEX answer_rating_by_message ON answer_rating (message, id)`,
];

const MAX_TARGETS = 50;

const Target = v.object({ type: v.literal('zelu_answer_turn', '"%s" is no kind of answer'), chat_id: integer, message_id: integer });
type Target = v.InferOutput<typeof Target>;

const Rating = v.object({
  client_event_id: requiredText,
  target: Target,
  feedback_kind: v.picklist(['positive', 'negative'], '"%s" is no kind of feedback'),
  reason_codes: v.nullish(v.array(text), () => []),
  note: v.nullish(text, null),
});
type Rating = v.InferOutput<typeof Rating>;

type Feedback = Pick<Rating, 'feedback_kind' | 'reason_codes' | 'note'>;

/** What users think of the answers they got. Of an answer's ratings, the last one counts. */
export class Feedbacks {
  readonly #store: Store;
  readonly #chats: Chats;

  constructor(store: Store, chats: Chats) {
    migrate(store, 'feedback', MIGRATIONS);
    this.#store = store;
    this.#chats = chats;
  }

  /** An event that came before, because its answer got lost, changes nothing. */
  rate(account: number, { client_event_id, target, feedback_kind, reason_codes, note }: Rating): void {
    if (!this.#isAnswer(account, target)) throw new ApiFailure(NOT_FOUND, 'there is no such answer');
    this.#store
      .prepare(
        `INSERT INTO answer_rating (account, event, message, kind, reasons, note) VALUES (?, ?, ?, ?, ?, ?)
         ON CONFLICT (account, event) DO NOTHING`,
      )
      .run(account, client_event_id, target.message_id, feedback_kind, JSON.stringify(reason_codes), note);
  }

  find(account: number, target: Target): Feedback | undefined {
    if (!this.#isAnswer(account, target)) return undefined;
    const row = this.#store
      .prepare<[number], { kind: Feedback['feedback_kind']; reasons: string; note: string | null }>(
        'SELECT kind, reasons, note FROM answer_rating WHERE message = ? ORDER BY id DESC LIMIT 1',
      )
      .get(target.message_id);
    return row && { feedback_kind: row.kind, reason_codes: JSON.parse(row.reasons), note: row.note };
  }

  #isAnswer(account: number, { chat_id, message_id }: Target): boolean {
    const chat = this.#chats.find(account, chat_id);
    return chat !== undefined && this.#chats.messages.find(chat, String(message_id))?.role === 'assistant';
  }
}

export function feedback({ store, chats, api }: ServiceContext): void {
  const feedbacks = new Feedbacks(store, chats);
  const Targets = v.object({ targets: v.pipe(v.array(Target), v.maxLength(MAX_TARGETS, '"%s" are too many')) });
  api
    .on('POST /feedback/content', Rating, ({ account, body }) => {
      feedbacks.rate(account, body);
      return {};
    })
    .on('POST /feedback/content/current', Targets, ({ account, body }) => ({
      items: body.targets.map((target) => ({ target, feedback: feedbacks.find(account, target) })),
    }));
}
