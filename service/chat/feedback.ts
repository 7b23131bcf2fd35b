import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { integer, requiredText, text } from '../input.ts';
import type { Insights } from '../insights/insights.ts';
import type { ListeningSessions } from '../listening/sessions.ts';
import type { RoutineOutputs } from '../routines/outputs.ts';
import { migrate, type Store } from '../store.ts';
import type { Chats } from './chats.ts';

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
  `CREATE TABLE output_rating (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    event TEXT NOT NULL,
    output INTEGER NOT NULL REFERENCES routine_output ON DELETE CASCADE,
    kind TEXT NOT NULL,
    reasons TEXT NOT NULL,
    note TEXT,
    UNIQUE (account, event)
  ) STRICT;
  CREATE INDEX output_rating_by_output ON output_rating (output, id)`,
  `CREATE TABLE insight_rating (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    event TEXT NOT NULL,
    insight INTEGER NOT NULL REFERENCES insight ON DELETE CASCADE,
    kind TEXT NOT NULL,
    reasons TEXT NOT NULL,
    note TEXT,
    UNIQUE (account, event)
  ) STRICT;
  CREATE INDEX insight_rating_by_insight ON insight_rating (insight, id)`,
];

const MAX_TARGETS = 50;

const Answer = v.object({ type: v.literal('zelu_answer_turn'), chat_id: integer, message_id: integer });
const RoutineOutput = v.object({
  type: v.literal('routine_output'),
  routine_id: requiredText,
  output_id: requiredText,
  listening_chat_id: integer,
  object_type: requiredText,
});
const RatedInsight = v.object({ type: v.literal('insight'), insight_id: requiredText });
const Target = v.variant('type', [Answer, RoutineOutput, RatedInsight], '"%s" is nothing that can be rated');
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

/** Where the ratings of one thing stand. */
interface Place {
  readonly table: 'answer_rating' | 'output_rating' | 'insight_rating';
  readonly column: 'message' | 'output' | 'insight';
  readonly id: number;
}

/** What users think of the answers they got, of what routines told them, and of insights. Of a thing's ratings, the last one counts. */
export class Feedbacks {
  readonly #store: Store;
  readonly #chats: Chats;
  readonly #listenings: ListeningSessions;
  readonly #outputs: RoutineOutputs;
  readonly #insights: Insights;

  constructor(store: Store, chats: Chats, listenings: ListeningSessions, outputs: RoutineOutputs, insights: Insights) {
    migrate(store, 'feedback', MIGRATIONS);
    this.#store = store;
    this.#chats = chats;
    this.#listenings = listenings;
    this.#outputs = outputs;
    this.#insights = insights;
  }

  /** An event that came before, because its answer got lost, changes nothing. */
  rate(account: number, { client_event_id, target, feedback_kind, reason_codes, note }: Rating): void {
    const place = this.#find(account, target);
    if (!place) throw new ApiFailure(NOT_FOUND, 'there is no such answer');
    const write = this.#store.prepare(
      `INSERT INTO ${place.table} (account, event, ${place.column}, kind, reasons, note) VALUES (?, ?, ?, ?, ?, ?)
       ON CONFLICT (account, event) DO NOTHING`,
    );
    const add = () => write.run(account, client_event_id, place.id, feedback_kind, JSON.stringify(reason_codes), note).changes > 0;
    if (target.type !== 'insight') add();
    else if (feedback_kind === 'negative') this.#insights.putAside(account, place.id, reason_codes, add);
  }

  find(account: number, target: Target): Feedback | undefined {
    const place = this.#find(account, target);
    if (!place) return undefined;
    const row = this.#store
      .prepare<[number], { kind: Feedback['feedback_kind']; reasons: string; note: string | null }>(
        `SELECT kind, reasons, note FROM ${place.table} WHERE ${place.column} = ? ORDER BY id DESC LIMIT 1`,
      )
      .get(place.id);
    return row && { feedback_kind: row.kind, reason_codes: JSON.parse(row.reasons), note: row.note };
  }

  /** Nothing for what isn't there, or isn't the account's. */
  #find(account: number, target: Target): Place | undefined {
    if (target.type === 'zelu_answer_turn') {
      const chat = this.#chats.find(account, target.chat_id);
      const message = chat && this.#chats.messages.find(chat, String(target.message_id));
      return message?.role === 'assistant' ? { table: 'answer_rating', column: 'message', id: target.message_id } : undefined;
    }
    if (target.type === 'insight') {
      const insight = this.#insights.find(account, target.insight_id);
      return insight && { table: 'insight_rating', column: 'insight', id: insight.id };
    }
    const output = this.#outputs.find(account, target.output_id);
    const session = output?.listening ? this.#listenings.find(account, { listeningId: output.listening }) : undefined;
    const isMeant = session?.chat === target.listening_chat_id && String(output?.routine) === target.routine_id;
    // Only what a routine has said can be rated: a suggested to-do is taken or dismissed.
    const canRate =
      target.object_type === 'listening_message' && (output?.type === 'question' || output?.type === 'mention') && output.state === 'told';
    return isMeant && canRate ? { table: 'output_rating', column: 'output', id: output.id } : undefined;
  }
}

export function feedback({ store, chats, listenings, routines, insights, api }: ServiceContext): void {
  const feedbacks = new Feedbacks(store, chats, listenings, routines.outputs, insights);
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
