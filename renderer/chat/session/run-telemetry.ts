import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import type { MessageRefer } from '../../workspace/chat-records.ts';

/** What product analytics learn of one run. */

interface RunIdentity {
  readonly chatId: number;
  readonly isListening: boolean;
  readonly text: string;
  readonly refer?: MessageRefer;
  readonly isRetry: boolean;
}

const INSIGHT_PAGES = ['insight_detail', 'insight_action'];

function insightIdOf(refer: MessageRefer | undefined): string | undefined {
  const { page = '', snapshot } = refer?.view ?? {};
  const id = INSIGHT_PAGES.includes(page) && (snapshot as { insight_id?: unknown } | null)?.insight_id;
  return typeof id === 'string' ? id : undefined;
}

export class RunTelemetry {
  readonly #startedAt = Date.now();
  readonly #properties;
  #hasResponded = false;

  constructor({ chatId, isListening, text, refer, isRetry }: RunIdentity) {
    const insightId = insightIdOf(refer);
    const identity = { interaction_id: crypto.randomUUID(), ...(insightId && { insight_id: insightId }) };
    this.#properties = { ...identity, source: isListening ? 'listening' : 'main', chat_id: `${chatId}` };
    if (isRetry) trackEvent(ANALYTICS_EVENTS.CHAT_RETRY_STARTED, this.#properties);
    else
      trackEvent(ANALYTICS_EVENTS.MESSAGE_SENT, {
        ...identity,
        source: isListening ? 'listening' : 'main_chat',
        listening_active: isListening,
        char_count: text.length,
        chat_id: chatId,
      });
  }

  responded(): void {
    if (this.#hasResponded) return;
    this.#hasResponded = true;
    const measure = { ttft_ms: Date.now() - this.#startedAt, first_event: 'message_changed' };
    trackEvent(ANALYTICS_EVENTS.AGENT_RESPONSE_RECEIVED, { ...this.#properties, ...measure });
  }

  completed(outcome: 'success' | 'cancelled' | 'error', errorReason?: 'run_error' | 'transport_error'): void {
    const measure = { outcome, total_ms: Date.now() - this.#startedAt, ...(errorReason && { error_reason: errorReason }) };
    trackEvent(ANALYTICS_EVENTS.AGENT_RESPONSE_COMPLETED, { ...this.#properties, ...measure });
  }
}
