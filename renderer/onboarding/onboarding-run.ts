import type { Disposer } from '../../common/concurrency/disposers.ts';
import { describeError } from '../../common/describe-error.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { createLogger } from '../../common/logger.ts';
import { OnboardingError, OnboardingRecommendationStatus } from '../../common/native-enumerations.ts';
import type { RecommendationPush } from '../../common/onboarding.ts';
import type { OnboardingProfessionOptions, OnboardingRoutineRecommendations, OnboardingSession } from '../../common/services/onboarding.ts';
import { sleep } from '../../common/time.ts';
import { currentTimezone } from '../server/auth-state.tsx';
import { Store } from '../store.ts';
import { notify } from '../ui/notices/notify.ts';
import { LONGEST_ANSWER, lengthOf, OnboardingFailure, type OnboardingService, onboardingService } from './onboarding-service.ts';
import { MOST_ROUTINES } from './routine-choice.ts';
import { StepReport } from './step-report.ts';

export type OnboardingPhase =
  /** The service is asked whether this user is to be onboarded, and then for a conversation. */
  | 'checking'
  | 'starting'
  | 'name'
  | 'greeting'
  | 'connectors'
  | 'identity'
  | 'recommendations'
  | 'permissions'
  /** The conversation was held earlier. This computer may still lack permissions. */
  | 'local-permissions'
  | 'done';

export interface OnboardingState {
  readonly phase: OnboardingPhase;
  /** The name field. */
  readonly name: string;
  /** The reply that was sent. */
  readonly submittedName: string | null;
  /** What Zelu calls the user. */
  readonly displayName: string | null;
  readonly professions: OnboardingProfessionOptions | null;
  readonly submittedProfession: string | null;
  readonly recommendations: OnboardingRoutineRecommendations | null;
  readonly recommendationStatus: 'loading' | 'ready' | 'failed';
  /** The choice of routines was sent, and can't change any more. */
  readonly submissionStarted: boolean;
  /** Something that the user has asked for is on its way. */
  readonly busy: boolean;
  readonly error: string | null;
}

export const initialOnboardingState: OnboardingState = {
  phase: 'checking',
  name: '',
  submittedName: null,
  displayName: null,
  professions: null,
  submittedProfession: null,
  recommendations: null,
  recommendationStatus: 'loading',
  submissionStarted: false,
  busy: false,
  error: null,
};

const ENTRY_RETRY_MS = 3000;

const logger = createLogger('onboarding');

/**
 * One user's way through the onboarding. The service keeps how far they are; a new start of the application begins
 * a new run. After its end a run asks for nothing more, and nothing that arrives changes it.
 */
export class OnboardingRun extends Store<OnboardingState> {
  readonly #service: OnboardingService;
  readonly #steps = new StepReport();
  #isOver = false;
  #hasEntryFailed = false;
  #session: OnboardingSession | null = null;
  /** Each message has an id of its own, by which the service recognises one that is sent again. */
  #opening: { readonly requestId: string; readonly content: string; saved: boolean } | undefined;
  #choice: { readonly requestId: string; readonly routineIds: readonly string[]; taken?: boolean } | undefined;
  #found: { readonly reply: string; readonly name: string } | undefined;
  #unwatch: Disposer | undefined;

  constructor(service: OnboardingService = onboardingService) {
    super(initialOnboardingState);
    this.#service = service;
  }

  start(): void {
    this.#enter().catch((failure) => {
      if (this.#isOver) return;
      logger.warn('Nobody knows whether the user is to be onboarded; the next start asks again:', failure);
      this.#change({ phase: 'done' });
    });
  }

  end(): void {
    this.#isOver = true;
    this.#unwatch?.();
  }

  async #enter(): Promise<void> {
    const isDone = await this.#insist(() => this.#service.isDone());
    if (!isDone) {
      this.#change({ phase: 'starting' });
      this.#session = await this.#insist(() => this.#service.start(i18n.language || 'en', currentTimezone()));
    }
    this.#change({ phase: this.#session ? 'name' : 'local-permissions' });
  }

  /** Tries a second time after a failure, but not a third: the user wants to get to work. */
  async #insist<T>(ask: () => Promise<T>): Promise<T> {
    try {
      return await this.#goingOn(ask());
    } catch (failure) {
      if (this.#isOver || this.#hasEntryFailed) throw failure;
      this.#hasEntryFailed = true;
      await this.#goingOn(sleep(ENTRY_RETRY_MS));
      return this.#insist(ask);
    }
  }

  // What the user does

  readonly changeName = (name: string): void => {
    if (!this.getSnapshot().busy) this.#change({ name, error: null });
  };

  /** Sends the name, or once more the reply that couldn't be sent. */
  readonly submitName = (): void => {
    const { phase, name, submittedName } = this.getSnapshot();
    const reply = submittedName ?? name.trim();
    if (phase !== 'name' || !reply || lengthOf(reply) > LONGEST_ANSWER) return;
    this.#run(
      async (session) => {
        await this.#saveOpening(session);
        const displayName = await this.#nameIn(reply);
        await this.#service.submitName(session, displayName);
        return { phase: 'greeting', displayName };
      },
      // Another name may be taken.
      { during: { submittedName: reply }, refused: { submittedName: null, name: reply } },
    );
  };

  async #saveOpening(session: OnboardingSession): Promise<void> {
    this.#opening ??= { requestId: crypto.randomUUID(), content: i18n.t('onboarding.name.title'), saved: false };
    const { requestId, content, saved } = this.#opening;
    if (saved) return;
    await this.#goingOn(this.#service.saveOpening(session, requestId, content));
    this.#opening.saved = true;
  }

  async #nameIn(reply: string): Promise<string> {
    if (this.#found?.reply === reply) return this.#found.name;
    const name = await this.#goingOn(this.#service.extractName(reply));
    if (name !== undefined) this.#found = { reply, name };
    return name ?? reply;
  }

  readonly showConnectors = (): void => {
    if (this.getSnapshot().phase !== 'greeting') return;
    this.#steps.result('completed');
    this.#change({ phase: 'connectors' });
  };

  readonly askForRole = (): void => {
    if (this.getSnapshot().phase !== 'connectors') return;
    this.#run(async (session) => ({ professions: await this.#service.fetchProfessions(session), phase: 'identity' }));
  };

  readonly submitRole = (role: string): void => {
    if (this.getSnapshot().phase !== 'identity') return;
    this.#run(async (session) => {
      await this.#service.submitFocus(session, role);
      return { submittedProfession: role, phase: 'recommendations' };
    });
  };

  readonly retryRecommendations = (): void => {
    const { phase, recommendationStatus, busy } = this.getSnapshot();
    if (phase !== 'recommendations' || recommendationStatus !== 'failed' || busy) return;
    this.#change({ recommendationStatus: 'loading', recommendations: null, error: null });
    this.#watchRecommendations();
  };

  /** Only the first choice counts; every later call sends it again. */
  readonly submitRoutines = (routineIds: readonly string[]): void => {
    const { phase, recommendationStatus, recommendations, busy } = this.getSnapshot();
    if (phase !== 'recommendations' || recommendationStatus !== 'ready' || busy) return;
    const offered = recommendations?.routines.map(({ routineId }) => routineId) ?? [];
    const isChoice = new Set(routineIds).size === routineIds.length && routineIds.every((id) => offered.includes(id));
    if (!isChoice || routineIds.length === 0 || routineIds.length > MOST_ROUTINES) return;
    this.#choice ??= { requestId: crypto.randomUUID(), routineIds: [...routineIds] };
    const choice = this.#choice;
    this.#run(
      async (session) => {
        choice.taken ??= await this.#goingOn(this.#service.confirmRoutines(session, choice.requestId, choice.routineIds));
        await this.#goingOn(this.#service.finish(session));
        if (!choice.taken) notify.warning(i18n.t('onboarding.chat.routineRejected'));
        return { phase: 'permissions' };
      },
      { during: { submissionStarted: true } },
    );
  };

  /** Goes on without routines when none could be found. */
  readonly openZelu = (): void => {
    const { phase, recommendationStatus } = this.getSnapshot();
    if (phase !== 'recommendations' || recommendationStatus !== 'failed') return;
    this.#run(async (session) => {
      await this.#service.finish(session);
      return { phase: 'permissions' };
    });
  };

  readonly completePermissions = (outcome: 'completed' | 'skipped' = 'completed'): void => {
    if (this.getSnapshot().phase !== 'permissions') return;
    this.#steps.result(outcome);
    this.#steps.complete();
    this.#change({ phase: 'done' });
  };

  // What comes of it

  #watchRecommendations(): void {
    this.#unwatch?.();
    if (this.#session) this.#unwatch = this.#service.watchRecommendations(this.#session, (push) => this.#take(push));
  }

  #take(push: RecommendationPush): void {
    const { ONBOARDING_RECOMMENDATION_STATUS_READY, ONBOARDING_RECOMMENDATION_STATUS_FAILED } = OnboardingRecommendationStatus;
    if (push.type !== 'message') return this.#failRecommendations(push.type === 'failed' ? push.message : '');
    const { error, message, status, recommendations } = push.value;
    if (error !== OnboardingError.ONBOARDING_ERROR_OK || status === ONBOARDING_RECOMMENDATION_STATUS_FAILED)
      return this.#failRecommendations(message);
    if (status !== ONBOARDING_RECOMMENDATION_STATUS_READY) return;
    if (!recommendations?.routines.length) return this.#failRecommendations('');
    this.#change({ recommendations, recommendationStatus: 'ready', error: null });
  }

  #failRecommendations(message: string): void {
    this.#steps.result('error');
    this.#change({ recommendationStatus: 'failed', error: message || i18n.t('onboarding.routines.loadError') });
  }

  /** Runs one step at a time. After a failure, the user stays at the step and is told. */
  async #run(
    operation: (session: OnboardingSession) => Promise<Partial<OnboardingState>>,
    { during, refused }: { readonly during?: Partial<OnboardingState>; readonly refused?: Partial<OnboardingState> } = {},
  ): Promise<void> {
    if (!this.#session || this.getSnapshot().busy) return;
    this.#change({ ...during, busy: true, error: null });
    try {
      const change = await this.#goingOn(operation(this.#session));
      this.#steps.result('completed');
      this.#change({ ...change, busy: false });
    } catch (failure) {
      if (this.#isOver) return;
      this.#steps.result('error');
      const isRefusal = failure instanceof OnboardingFailure && failure.isRefusal;
      this.#change({ ...(isRefusal ? refused : undefined), busy: false, error: describeError(failure, i18n.t('common.unknownError')) });
    }
  }

  /** Rejects when the run has ended meanwhile, so that nothing follows for a user who has gone. */
  async #goingOn<T>(waited: Promise<T>): Promise<T> {
    const value = await waited;
    if (this.#isOver) throw new Error('The onboarding has ended');
    return value;
  }

  #change(change: Partial<OnboardingState>): void {
    if (this.#isOver) return;
    const { phase } = this.getSnapshot();
    this.set({ ...this.getSnapshot(), ...change });
    if (!change.phase || change.phase === phase) return;
    this.#steps.show(change.phase);
    if (change.phase === 'recommendations') this.#watchRecommendations();
  }
}
