import type { OnboardingRefusal, RecommendationPush } from '../../common/onboarding.ts';
import type {
  ConfirmOnboardingRoutinesResponse,
  ExtractOnboardingNameResponse,
  FetchOnboardingProfileOptionsResponse,
  FetchOnboardingStateResponse,
  OnboardingOperationResponse,
  OnboardingSessionRequest,
  StartOnboardingRequest,
  StartOnboardingResponse,
} from '../../common/services/onboarding.ts';
import { push, request } from '../rows.ts';

/** A page may send the whole session that it was given. */
type InSession<Fields> = (
  request: { readonly session: OnboardingSessionRequest } & Fields,
) => OnboardingOperationResponse | OnboardingRefusal;

export const onboarding = {
  /** These answer with the service's own records. */
  onboarding: {
    fetchState: request<() => FetchOnboardingStateResponse | OnboardingRefusal>(),
    start: request<(start: StartOnboardingRequest) => StartOnboardingResponse | OnboardingRefusal>(),
    saveOpening: request<InSession<{ readonly requestId: string; readonly content: string }>>(),
    extractName: request<(reply: { readonly text: string }) => ExtractOnboardingNameResponse | OnboardingRefusal>(),
    submitName: request<InSession<{ readonly name: string }>>(),
    fetchProfileOptions: request<(session: OnboardingSessionRequest) => FetchOnboardingProfileOptionsResponse | OnboardingRefusal>(),
    submitFocus: request<InSession<{ readonly text: string }>>(),
    confirmRoutines:
      request<
        (choice: {
          readonly session: OnboardingSessionRequest;
          readonly requestId: string;
          readonly routineIds: readonly string[];
        }) => ConfirmOnboardingRoutinesResponse | OnboardingRefusal
      >(),
    finish: request<(session: OnboardingSessionRequest) => OnboardingOperationResponse | OnboardingRefusal>(),
    /** Takes the place of the page's earlier subscription. Answers nothing, or the refusal. */
    subscribeRoutines: request<(session: OnboardingSessionRequest, subscriptionId: string) => OnboardingRefusal | undefined>(
      'session',
      'subscriptionId',
    ),
    /** Sends the bare text, unlike the other streams. */
    unsubscribeRoutines: request<(subscriptionId: string) => void>(),
    onRecommendation: push<RecommendationPush>(),
  },
};
