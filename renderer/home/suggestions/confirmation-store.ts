import { Generation } from '../../../common/concurrency/generation.ts';
import type { HomeConfirmRequest, HomeConfirmResult } from '../../../common/home-feed.ts';
import { asRecord, listOf } from '../../../common/loose-values.ts';
import { isApiError, type ZeluApiError } from '../../../common/server/errors.ts';
import type { RoutineDetailPage } from '../../routines/routine-detail-v2.ts';
import { Store } from '../../store.ts';
import { homeFailureReason, STALE_TARGET } from '../feed/failures.ts';
import type { HomeRoutineReview } from '../feed/review.ts';
import type { authorizeHomeRoutine } from './authorize.ts';

type Phase = 'review' | 'loading' | 'confirming' | 'needs-connector' | 'authorizing' | 'authorized' | 'confirmed';

export interface HomeConfirmationValue {
  readonly review: HomeRoutineReview;
  /** What the routine would do. */
  readonly detail: RoutineDetailPage | null;
  readonly phase: Phase;
  readonly error: unknown;
  /** The service has something else by now than what is shown. */
  readonly stale: boolean;
  /** The apps that the routine can't do without, by name. */
  readonly toolkits: readonly string[];
  readonly result: HomeConfirmResult | null;
}

export interface HomeConfirmationServices {
  detail(routineId: string): Promise<RoutineDetailPage>;
  /** Answers the suggestion as it is now. */
  refresh(itemId: string): Promise<HomeRoutineReview | null>;
  /** Answers nothing when the home page was left meanwhile. */
  confirm(request: HomeConfirmRequest): Promise<HomeConfirmResult | null>;
  readonly authorize: typeof authorizeHomeRoutine;
}

const STALE_REASONS = [STALE_TARGET, 'snapshot_expired'];
export const NEEDS_CONNECTOR = 'needs_connector';

/** The apps that a refusal asks for. */
export function requiredToolkits(error: unknown): string[] {
  if (homeFailureReason(error) !== NEEDS_CONNECTOR || !isApiError(error)) return [];
  const data = asRecord((error as ZeluApiError).data);
  const names = listOf(data?.toolkits ?? asRecord(data?.data)?.toolkits);
  return [...new Set(names.filter((name): name is string => typeof name === 'string' && name.trim() !== ''))];
}

const isComplete = ({ sidekick, goalFull }: RoutineDetailPage, { request }: HomeRoutineReview) =>
  sidekick.id === request.suggestion_id && sidekick.status === 'draft' && goalFull.trim() !== '' && sidekick.triggerText?.trim() !== '';

/** Turns on a suggested routine, once its user has read what it does and connected what it needs. */
export class HomeRoutineConfirmationStore extends Store<HomeConfirmationValue> {
  readonly #services: HomeConfirmationServices;
  readonly #generations = new Generation();
  #isActive = false;
  #authorization: AbortController | undefined;

  constructor(review: HomeRoutineReview, services: HomeConfirmationServices) {
    super({ review, detail: null, phase: 'review', error: null, stale: false, toolkits: [], result: null });
    this.#services = services;
  }

  readonly start = (): void => {
    this.#isActive = true;
    if (!this.getSnapshot().detail) void this.reload();
  };

  /** What was loaded stays, for when the user comes back to it. */
  readonly stop = (): void => {
    this.#isActive = false;
    this.#generations.next();
    this.#authorization?.abort();
    const { phase, toolkits } = this.getSnapshot();
    if (phase !== 'confirmed') this.#change({ phase: toolkits.length > 0 ? 'needs-connector' : 'review' });
  };

  readonly reload = async (): Promise<void> => {
    const { review, detail, phase, stale } = this.getSnapshot();
    const isAtRest = phase === 'review' || phase === 'needs-connector';
    if (!this.#isActive || !isAtRest || (detail && !stale)) return;
    const isCurrent = this.#generations.next();
    this.#change({ phase: 'loading', error: null });
    try {
      const fresh = stale ? await this.#services.refresh(review.suggestion.item_id) : review;
      if (!fresh) throw new Error('Routine recommendation is no longer available');
      const rules = await this.#services.detail(fresh.request.suggestion_id);
      if (!isComplete(rules, fresh)) throw new Error('Routine recommendation rules are incomplete');
      if (isCurrent()) this.#change({ review: fresh, detail: rules, phase: 'review', stale: false, toolkits: [] });
    } catch (error) {
      if (isCurrent()) this.#change({ phase: 'review', error });
    }
  };

  readonly confirm = (): Promise<void> => (this.getSnapshot().phase === 'needs-connector' ? this.#authorize() : this.#submit(true));

  /** The user is back from the browser. */
  async returnedToReview(): Promise<void> {
    if (this.getSnapshot().phase !== 'authorized') return;
    this.#change({ phase: 'review' });
    // If the app is still missing, they are asked before the browser opens again.
    await this.#submit(false);
  }

  async #submit(mayAuthorize: boolean): Promise<void> {
    const { review, detail, phase, stale } = this.getSnapshot();
    if (!this.#isActive || !detail || stale || phase !== 'review') return;
    const isCurrent = this.#generations.next();
    this.#change({ phase: 'confirming', error: null });
    try {
      const result = await this.#services.confirm(review.request);
      if (!result) throw new Error('Routine confirmation interrupted');
      if (isCurrent()) this.#change({ phase: 'confirmed', result, toolkits: [] });
    } catch (error) {
      if (!isCurrent()) return;
      const toolkits = requiredToolkits(error);
      const isStale = STALE_REASONS.includes(homeFailureReason(error) ?? '');
      if (toolkits.length === 0) return this.#change({ phase: 'review', error, toolkits, stale: isStale });
      this.#change({ phase: 'needs-connector', toolkits });
      if (mayAuthorize) await this.#authorize();
    }
  }

  async #authorize(): Promise<void> {
    const { phase, toolkits } = this.getSnapshot();
    const [toolkit] = toolkits;
    if (!this.#isActive || phase !== 'needs-connector' || !toolkit) return;
    const authorization = new AbortController();
    const { signal } = authorization;
    this.#authorization = authorization;
    this.#change({ phase: 'authorizing', error: null });
    try {
      const outcome = await this.#services.authorize(toolkit, signal);
      if (signal.aborted) return;
      if (outcome === 'connected') return this.#change({ phase: 'authorized' });
      const error = outcome === 'timed-out' ? new Error('Connector authorization timed out') : null;
      this.#change({ phase: 'needs-connector', error });
    } catch (error) {
      if (!signal.aborted) this.#change({ phase: 'needs-connector', error });
    }
  }

  #change(change: Partial<HomeConfirmationValue>): void {
    this.set({ ...this.getSnapshot(), ...change });
  }
}
