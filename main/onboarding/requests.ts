import * as v from 'valibot';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { OnboardingError, OnboardingRecommendationStatus } from '../../common/native-enumerations.ts';
import type { OnboardingRefusal } from '../../common/onboarding.ts';
import { ServiceChannelError } from '../../common/service.ts';
import { OnboardingMessageRole, type RecommendOnboardingRoutinesResponse } from '../../common/services/onboarding.ts';
import { PageStreams } from '../bridge/page-streams.ts';
import { nonBlankString } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

/** The steps of the onboarding, each one call of the onboarding service, and the search for routines that may suit the user. */

const INVALID: OnboardingRefusal = { error: OnboardingError.ONBOARDING_ERROR_INVALID_INPUT, message: 'Invalid onboarding request.' };
const UNAVAILABLE: OnboardingRefusal = { error: OnboardingError.ONBOARDING_ERROR_UNAVAILABLE, message: 'Onboarding is unavailable.' };

const MOST_ROUTINES = 3;

/** A text that isn't blank and has at most `limit` characters, where an emoji counts as one. It is sent unchanged. */
const text = (limit: number) =>
  v.pipe(
    nonBlankString,
    v.check((value) => value.length <= 2 * limit && [...value].length <= limit),
  );

const shortText = text(100);
const Session = v.object({ chatId: v.pipe(v.number(), v.safeInteger(), v.minValue(1)), sessionId: nonBlankString });
const Start = v.object({ language: v.string(), timezone: shortText });
const Opening = v.object({ session: Session, requestId: shortText, content: text(6000) });
const Reply = v.object({ text: text(80) });
const Name = v.object({ session: Session, name: text(80) });
const Focus = v.object({ session: Session, text: text(3000) });
const Choice = v.object({
  session: Session,
  requestId: shortText,
  routineIds: v.pipe(
    v.array(text(200)),
    v.minLength(1),
    v.maxLength(MOST_ROUTINES),
    v.check((ids) => new Set(ids).size === ids.length),
  ),
});
const Subscription = v.object({ session: Session, subscriptionId: shortText });

/** Answers any failure of the service as a refusal: the page tells the user and offers to try again. */
function asking<Schema extends v.GenericSchema, A>(schema: Schema, ask: (request: v.InferOutput<Schema>) => Promise<A>) {
  return async (payload: unknown): Promise<A | OnboardingRefusal> => {
    const { success, output } = v.safeParse(schema, payload, { abortEarly: true });
    if (!success) return INVALID;
    try {
      return await ask(output);
    } catch {
      return UNAVAILABLE;
    }
  };
}

/** The search says that it runs until it has found something, or failed. */
function isLast({ error, status }: RecommendOnboardingRoutinesResponse): boolean {
  const { ONBOARDING_RECOMMENDATION_STATUS_READY, ONBOARDING_RECOMMENDATION_STATUS_FAILED } = OnboardingRecommendationStatus;
  if (error !== OnboardingError.ONBOARDING_ERROR_OK) return true;
  return status === ONBOARDING_RECOMMENDATION_STATUS_READY || status === ONBOARDING_RECOMMENDATION_STATUS_FAILED;
}

/** Answers a disposer that ends all searches of the pages. */
export function registerOnboardingIpc(requests: RequestRegistry, { onboarding }: Pick<ZeluClient, 'onboarding'>): Disposer {
  const role = OnboardingMessageRole.ONBOARDING_MESSAGE_ROLE_ASSISTANT;
  requests.handle(
    'onboarding.fetchState',
    asking(v.unknown(), () => onboarding.fetchOnboardingState({})),
  );
  requests.handle('onboarding.start', asking(Start, onboarding.startOnboarding));
  requests.handle(
    'onboarding.saveOpening',
    asking(Opening, (opening) => onboarding.saveOnboardingMessage({ ...opening, role })),
  );
  requests.handle('onboarding.extractName', asking(Reply, onboarding.extractOnboardingName));
  requests.handle('onboarding.submitName', asking(Name, onboarding.submitOnboardingName));
  requests.handle('onboarding.fetchProfileOptions', asking(Session, onboarding.fetchOnboardingProfileOptions));
  requests.handle('onboarding.submitFocus', asking(Focus, onboarding.submitOnboardingFocus));
  requests.handle('onboarding.confirmRoutines', asking(Choice, onboarding.confirmOnboardingRoutines));
  requests.handle('onboarding.finish', asking(Session, onboarding.finishOnboarding));

  const searches = new PageStreams<RecommendOnboardingRoutinesResponse | 'complete'>(
    'onboarding.onRecommendation',
    'onboarding-recommendations',
    { name: shortText, toPush: (item) => (item === 'complete' ? { type: 'complete' } : { type: 'message', value: item }) },
  );
  requests.handle('onboarding.subscribeRoutines', (payload, page) => {
    const { success, output } = v.safeParse(Subscription, payload);
    if (!success) return INVALID;
    const { session, subscriptionId } = output;
    searches.end(page);
    const end = () => searches.unsubscribe({ subscriptionId }, page);
    const answer = searches.subscribe(page, subscriptionId, (callback) =>
      onboarding.recommendOnboardingRoutines(session, (event) => {
        if (event.type === 'failed') {
          const { kind } = event.error;
          return callback({ type: 'failed', error: new ServiceChannelError(kind, UNAVAILABLE.message, event.error) });
        }
        callback({ type: 'message', value: event.type === 'completed' ? 'complete' : event.value });
        if (event.type === 'completed' || isLast(event.value)) end();
      }),
    );
    if (!answer.ok) throw new Error(answer.message);
    return undefined;
  });
  requests.handle('onboarding.unsubscribeRoutines', (subscriptionId, page) => void searches.unsubscribe({ subscriptionId }, page));
  return () => searches.dispose();
}
