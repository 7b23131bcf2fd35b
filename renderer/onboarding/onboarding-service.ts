import type { Disposer } from '../../common/concurrency/disposers.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { OnboardingError } from '../../common/native-enumerations.ts';
import type { OnboardingRefusal, RecommendationPush } from '../../common/onboarding.ts';
import type {
  OnboardingOperationResponse,
  OnboardingProfessionOptions,
  OnboardingSession,
  OnboardingSessionRequest,
} from '../../common/services/onboarding.ts';

/** The steps of the onboarding as the page asks for them. Each call rejects unless the service has answered with success. */

export const LONGEST_ANSWER = 80;

/** Characters, of which some take two code units. */
export const lengthOf = (text: string): number => [...text].length;

const { ONBOARDING_ERROR_OK, ONBOARDING_ERROR_REJECTED } = OnboardingError;

/** The status of a sign-in that is no longer valid. The service has then refused the user, and not the input. */
const UNAUTHORIZED_STATUS = 401;
const REVOKED_TOKEN_CODE = 10004;

type Refused = OnboardingRefusal & Partial<Pick<OnboardingOperationResponse, 'httpStatus' | 'businessCode'>>;

export class OnboardingFailure extends Error {
  /** The service has answered, and refuses this input. */
  readonly isRefusal: boolean;

  constructor({ error, message, httpStatus = 0, businessCode = 0 }: Refused) {
    super(message || i18n.t('common.unknownError'));
    const isSignedOut = httpStatus === UNAUTHORIZED_STATUS || businessCode === REVOKED_TOKEN_CODE;
    const isRejected = httpStatus === 0 ? error === ONBOARDING_ERROR_REJECTED : httpStatus >= 400 && httpStatus < 500;
    this.isRefusal = !isSignedOut && (businessCode !== 0 || isRejected);
  }
}

const malformed = () => new OnboardingFailure({ error: OnboardingError.ONBOARDING_ERROR_INVALID_RESPONSE, message: '' });

function bridge() {
  const onboarding = window.zelu?.onboarding;
  if (!onboarding) throw malformed();
  return onboarding;
}

async function succeed<A extends OnboardingRefusal>(asked: Promise<A | OnboardingRefusal>): Promise<A> {
  const answer = await asked;
  if (answer.error !== ONBOARDING_ERROR_OK) throw new OnboardingFailure(answer);
  return answer as A;
}

export const onboardingService = {
  async isDone(): Promise<boolean> {
    const { state } = await succeed(bridge().fetchState());
    if (state?.status !== 'done' && state?.status !== 'not_started') throw malformed();
    return state.status === 'done';
  },

  /** Answers nothing when there is nothing left to ask. */
  async start(language: string, timezone: string): Promise<OnboardingSession | null> {
    const { session } = await succeed(bridge().start({ language, timezone }));
    if (session?.status === 'closed') return null;
    if (session?.status !== 'active' || session.chatId <= 0 || !session.sessionId.trim()) throw malformed();
    return session;
  },

  async saveOpening(session: OnboardingSessionRequest, requestId: string, content: string): Promise<void> {
    await succeed(bridge().saveOpening({ session, requestId, content }));
  },

  /** The name in a reply, if one can be found there. */
  async extractName(text: string): Promise<string | undefined> {
    const name = await succeed(bridge().extractName({ text })).then(
      (answer) => answer.name.trim(),
      () => '',
    );
    return name && lengthOf(name) <= LONGEST_ANSWER ? name : undefined;
  },

  async submitName(session: OnboardingSessionRequest, name: string): Promise<void> {
    await succeed(bridge().submitName({ session, name: name.trim() }));
    // The account has a new name, which the page gets with the next check of the session.
    window.zelu?.auth.revalidate().catch(() => {});
  },

  async fetchProfessions(session: OnboardingSessionRequest): Promise<OnboardingProfessionOptions> {
    const { professions } = await succeed(bridge().fetchProfileOptions(session));
    if (!professions?.groups.length) throw malformed();
    return professions;
  },

  async submitFocus(session: OnboardingSessionRequest, text: string): Promise<void> {
    await succeed(bridge().submitFocus({ session, text }));
  },

  watchRecommendations,

  /** Answers whether they were taken. */
  async confirmRoutines(session: OnboardingSessionRequest, requestId: string, routineIds: readonly string[]): Promise<boolean> {
    try {
      await succeed(bridge().confirmRoutines({ session, requestId, routineIds: [...routineIds] }));
      return true;
    } catch (failure) {
      if (failure instanceof OnboardingFailure && failure.isRefusal) return false;
      throw failure;
    }
  },

  async finish(session: OnboardingSessionRequest): Promise<void> {
    await succeed(bridge().finish(session));
  },
};

export type OnboardingService = typeof onboardingService;

let watches = 0;

/** Follows the search for routines. The main process ends it with its last word. */
function watchRecommendations(session: OnboardingSessionRequest, onPush: (push: RecommendationPush) => void): Disposer {
  const onboarding = bridge();
  const subscriptionId = `${Date.now()}-${++watches}`;
  let isOver = false;
  const deliver = (push: RecommendationPush) => {
    if (!isOver && push.subscriptionId === subscriptionId) onPush(push);
  };
  const unlisten = onboarding.onRecommendation(deliver);
  const fail = ({ message }: { message: string }) =>
    deliver({ subscriptionId, type: 'failed', message: message || i18n.t('common.unknownError') });
  onboarding.subscribeRoutines(session, subscriptionId).then((refusal) => refusal && fail(refusal), fail);
  return () => {
    isOver = true;
    unlisten();
    onboarding.unsubscribeRoutines(subscriptionId).catch(() => {});
  };
}
