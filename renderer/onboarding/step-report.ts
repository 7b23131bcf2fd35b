import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';

export type StepOutcome = 'completed' | 'error' | 'skipped';

const STEPS: readonly string[] = ['name', 'greeting', 'connectors', 'identity', 'permissions', 'recommendations'];

/** Tells product analytics how far a user gets, and how long each step takes. */
export class StepReport {
  readonly #flowId = crypto.randomUUID();
  #step: string | undefined;
  #shownAt = 0;
  #isOver = false;

  show(phase: string): void {
    this.#step = STEPS.includes(phase) ? phase : undefined;
    this.#shownAt = Date.now();
    this.#isOver = false;
    if (this.#step) trackEvent(ANALYTICS_EVENTS.ONBOARDING_STEP_SHOWN, { flow_id: this.#flowId, step: this.#step });
  }

  /** A step may fail often, and ends once. */
  result(outcome: StepOutcome): void {
    if (!this.#step || this.#isOver) return;
    this.#isOver = outcome !== 'error';
    const elapsed = Math.max(0, Date.now() - this.#shownAt);
    trackEvent(ANALYTICS_EVENTS.ONBOARDING_STEP_RESULT, { flow_id: this.#flowId, step: this.#step, outcome, elapsed_ms: elapsed });
  }

  complete(): void {
    trackEvent(ANALYTICS_EVENTS.ONBOARDING_COMPLETED, { flow_id: this.#flowId });
  }
}
