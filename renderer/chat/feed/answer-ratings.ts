import { useEffect, useMemo, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { Store, useStore } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import { chatMessageHasBody, chatServerMessageId } from './feed-turns.ts';

/** What the user thinks of answers. The service keeps it; the page shows a new rating before it has arrived there. */

export const NEGATIVE_FEEDBACK_REASONS = ['inaccurate', 'not_relevant', 'wrong_context', 'wrong_topic', 'other'] as const;
export type NegativeFeedbackReason = (typeof NEGATIVE_FEEDBACK_REASONS)[number];

export interface AnswerTurnTarget {
  readonly type: 'zelu_answer_turn';
  readonly chat_id: number;
  readonly message_id: number;
}

interface Rating {
  readonly feedback_kind: 'positive' | 'negative';
  readonly reason_codes: readonly string[];
  readonly note: string | null;
}

export interface AnswerFeedback {
  readonly target: AnswerTurnTarget;
  readonly reaction?: 'up' | 'down';
  readonly reasons: readonly string[];
  /** On its way to the service. */
  readonly submitting: boolean;
}

export interface FeedbackApi {
  current(targets: readonly AnswerTurnTarget[]): Promise<unknown>;
  content(request: object): Promise<unknown>;
}

const MAX_CURRENT_TARGETS = 50;

const isId = (id: number | null | undefined): id is number => Number.isSafeInteger(id) && Number(id) > 0;

/** What is rated with this message; nothing for what is no finished answer. */
export function answerTurnTarget(message: ChatMessageVM, mainChatId: number | null | undefined): AnswerTurnTarget | undefined {
  const { role, pending, isStreaming, isError } = message;
  if (role !== 'assistant' || pending || isStreaming || isError || !chatMessageHasBody(message)) return undefined;
  const messageId = Number(chatServerMessageId(message));
  return isId(messageId) && isId(mainChatId) ? { type: 'zelu_answer_turn', chat_id: mainChatId, message_id: messageId } : undefined;
}

const targetKey = ({ chat_id, message_id }: AnswerTurnTarget) => `${chat_id}:${message_id}`;

const isSameRating = (one: Rating | undefined, other: Rating) => JSON.stringify(one) === JSON.stringify(other);

const clean = (note: string | null | undefined) => note?.trim() || null;

interface CurrentRatings {
  readonly items: readonly { readonly target: AnswerTurnTarget; readonly feedback?: Rating | null }[];
}

/** The ratings of the answers of one feed. */
export class AnswerRatings {
  /** Grows with every change. */
  readonly version = new Store(0);
  readonly #api: FeedbackApi;
  readonly #ratings = new Map<string, Rating>();
  /** Those whose rating is known, or asked for. */
  readonly #requested = new Set<string>();
  /** Those that the user rated here: what the service still answers about them is older. */
  readonly #rated = new Set<string>();
  readonly #submitting = new Set<string>();
  readonly #failures = new Map<string, { readonly rating: Rating; readonly eventId: string }>();
  /** An answer has the same record until its rating changes, so that nothing else is drawn again. */
  readonly #records = new Map<string, AnswerFeedback>();

  constructor(api: FeedbackApi) {
    this.#api = api;
  }

  /** Reads the ratings of those that are new. */
  request(targets: readonly AnswerTurnTarget[]): void {
    const fresh = [...new Map(targets.map((target) => [targetKey(target), target]))].filter(([key]) => !this.#requested.has(key));
    for (const [key] of fresh) this.#requested.add(key);
    for (let start = 0; start < fresh.length; start += MAX_CURRENT_TARGETS)
      void this.#read(fresh.slice(start, start + MAX_CURRENT_TARGETS));
  }

  async #read(targets: readonly (readonly [string, AnswerTurnTarget])[]): Promise<void> {
    try {
      const { items } = (await this.#api.current(targets.map(([, target]) => target))) as CurrentRatings;
      const changed = items.flatMap(({ target, feedback }) => {
        const key = targetKey(target);
        if (target.type !== 'zelu_answer_turn' || !feedback || this.#rated.has(key)) return [];
        const { feedback_kind, reason_codes, note } = feedback;
        this.#ratings.set(key, { feedback_kind, reason_codes: reason_codes ?? [], note: note ?? null });
        return [key];
      });
      this.#announce(changed);
    } catch {
      // They are asked for again with the next ones.
      for (const [key] of targets) if (!this.#rated.has(key)) this.#requested.delete(key);
    }
  }

  recordOf(target: AnswerTurnTarget): AnswerFeedback {
    const key = targetKey(target);
    let record = this.#records.get(key);
    if (!record) {
      const rating = this.#ratings.get(key);
      record = {
        target,
        ...(rating && { reaction: rating.feedback_kind === 'positive' ? 'up' : 'down' }),
        reasons: rating?.reason_codes ?? [],
        submitting: this.#submitting.has(key),
      };
      this.#records.set(key, record);
    }
    return record;
  }

  readonly submitPositive = (target: AnswerTurnTarget): Promise<void> =>
    this.#submit(target, { feedback_kind: 'positive', reason_codes: [], note: null });

  readonly submitNegative = (target: AnswerTurnTarget, reasons: readonly string[], note?: string | null): Promise<void> =>
    this.#submit(target, { feedback_kind: 'negative', reason_codes: [...reasons], note: clean(note) });

  async #submit(target: AnswerTurnTarget, rating: Rating): Promise<void> {
    const key = targetKey(target);
    const last = this.#ratings.get(key);
    if (this.#submitting.has(key) || isSameRating(last, rating)) return;
    const { feedback_kind, reason_codes, note } = rating;
    trackEvent(ANALYTICS_EVENTS.ZELU_CARD_FEEDBACK_CLICKED, {
      card_type: null,
      card_id: null,
      turn_id: `${target.message_id}`,
      phase: 'submitted',
      reason_codes: reason_codes[0] ?? null,
      reason_count: reason_codes.length,
    });
    const failure = this.#failures.get(key);
    // So that the service counts it once, should the first attempt have arrived after all.
    const eventId = failure && isSameRating(failure.rating, rating) ? failure.eventId : crypto.randomUUID();
    this.#rated.add(key);
    this.#requested.add(key);
    this.#submitting.add(key);
    this.#ratings.set(key, rating);
    this.#announce([key]);
    try {
      await this.#api.content({
        client_event_id: eventId,
        target,
        feedback_kind,
        source_surface: 'answer_feedback_bar',
        ...(feedback_kind === 'negative' && { reason_codes, note }),
      });
      this.#failures.delete(key);
    } catch {
      this.#failures.set(key, { rating, eventId });
      if (last) this.#ratings.set(key, last);
      else this.#ratings.delete(key);
      notify.error(i18n.t('chat.action.feedbackFailed'), { id: `chat-feedback-failed-${key}` });
    }
    this.#submitting.delete(key);
    this.#announce([key]);
  }

  #announce(keys: readonly string[]): void {
    for (const key of keys) this.#records.delete(key);
    if (keys.length > 0) this.version.set(this.version.getSnapshot() + 1);
  }
}

export function useChatFeedback(
  messages: readonly ChatMessageVM[],
  mainChatId: number | null | undefined,
  api: FeedbackApi = zeluServerSdk.feedback,
) {
  const [ratings] = useState(() => new AnswerRatings(api));
  useStore(ratings.version);
  const targets = useMemo(() => messages.flatMap((message) => answerTurnTarget(message, mainChatId) ?? []), [messages, mainChatId]);
  useEffect(() => ratings.request(targets), [ratings, targets]);
  return {
    forMessage: (message: ChatMessageVM): AnswerFeedback | undefined => {
      const target = answerTurnTarget(message, mainChatId);
      return target && ratings.recordOf(target);
    },
    submitPositive: ratings.submitPositive,
    submitNegative: ratings.submitNegative,
  };
}
