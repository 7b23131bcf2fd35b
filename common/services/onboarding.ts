import { bool, enumeration, int32, int64, message, type Of, optional, plain, repeated, string } from '../messages.ts';
import { OnboardingError, OnboardingRecommendationStatus } from '../native-enumerations.ts';
import { call, service, stream } from '../service.ts';

export const OnboardingMessageRole = enumeration({
  ONBOARDING_MESSAGE_ROLE_UNSPECIFIED: 0,
  ONBOARDING_MESSAGE_ROLE_ASSISTANT: 1,
  ONBOARDING_MESSAGE_ROLE_USER: 2,
});

/** How each answer begins. Success is 1; no outcome is a failure. */
const head = {
  error: plain(1, OnboardingError),
  /** Says to the user why it failed. */
  message: plain(2, string),
  /** Given only where the server has answered. */
  httpStatus: optional(3, int32),
  businessCode: optional(4, int32),
};

/** The conversation that a step belongs to. */
export const OnboardingSessionRequest = message('OnboardingSessionRequest', { chatId: plain(1, int64), sessionId: plain(2, string) });
export type OnboardingSessionRequest = Of<typeof OnboardingSessionRequest>;

export const FetchOnboardingStateRequest = message('FetchOnboardingStateRequest', {});
export const OnboardingState = message('OnboardingState', {
  /** "not_started" or "done". */
  status: plain(1, string),
  chatId: optional(2, int64),
  variant: optional(3, string),
  deliveredAt: optional(4, int64),
});
export type OnboardingState = Of<typeof OnboardingState>;
export const FetchOnboardingStateResponse = message('FetchOnboardingStateResponse', { ...head, state: optional(5, OnboardingState) });
export type FetchOnboardingStateResponse = Of<typeof FetchOnboardingStateResponse>;

export const StartOnboardingRequest = message('StartOnboardingRequest', { language: plain(1, string), timezone: plain(2, string) });
export type StartOnboardingRequest = Of<typeof StartOnboardingRequest>;
export const OnboardingSession = message('OnboardingSession', {
  chatId: plain(1, int64),
  sessionId: plain(2, string),
  /** "active", or "closed" when nothing is left to ask. */
  status: plain(3, string),
});
export type OnboardingSession = Of<typeof OnboardingSession>;
export const StartOnboardingResponse = message('StartOnboardingResponse', { ...head, session: optional(5, OnboardingSession) });
export type StartOnboardingResponse = Of<typeof StartOnboardingResponse>;

export const OnboardingOperationResponse = message('OnboardingOperationResponse', head);
export type OnboardingOperationResponse = Of<typeof OnboardingOperationResponse>;

export const SaveOnboardingMessageRequest = message('SaveOnboardingMessageRequest', {
  session: optional(1, OnboardingSessionRequest),
  /** Names this one message: saved again with it, it stands there once. */
  requestId: plain(2, string),
  role: plain(3, OnboardingMessageRole),
  content: plain(4, string),
});
export type SaveOnboardingMessageRequest = Of<typeof SaveOnboardingMessageRequest>;

export const ExtractOnboardingNameRequest = message('ExtractOnboardingNameRequest', { text: plain(1, string) });
export const ExtractOnboardingNameResponse = message('ExtractOnboardingNameResponse', { ...head, name: plain(5, string) });
export type ExtractOnboardingNameResponse = Of<typeof ExtractOnboardingNameResponse>;

export const SubmitOnboardingNameRequest = message('SubmitOnboardingNameRequest', {
  session: optional(1, OnboardingSessionRequest),
  name: plain(2, string),
});
export type SubmitOnboardingNameRequest = Of<typeof SubmitOnboardingNameRequest>;

export const SubmitOnboardingFocusRequest = message('SubmitOnboardingFocusRequest', {
  session: optional(1, OnboardingSessionRequest),
  text: plain(2, string),
});
export type SubmitOnboardingFocusRequest = Of<typeof SubmitOnboardingFocusRequest>;

/** Takes the place of what was chosen before. */
export const SubmitOnboardingInterestsRequest = message('SubmitOnboardingInterestsRequest', {
  session: optional(1, OnboardingSessionRequest),
  interestIds: repeated(2, string),
});
export type SubmitOnboardingInterestsRequest = Of<typeof SubmitOnboardingInterestsRequest>;

export const OnboardingProfessionGroup = message('OnboardingProfessionGroup', {
  id: plain(1, string),
  label: plain(2, string),
  options: repeated(3, string),
});
export const OnboardingProfessionOptions = message('OnboardingProfessionOptions', {
  language: plain(2, string),
  title: plain(3, string),
  subtitle: plain(4, string),
  allowCustomInput: plain(5, bool),
  groups: repeated(6, OnboardingProfessionGroup),
});
export type OnboardingProfessionOptions = Of<typeof OnboardingProfessionOptions>;
export const OnboardingInterestOption = message('OnboardingInterestOption', { id: plain(1, string), label: plain(2, string) });
export const OnboardingInterestOptions = message('OnboardingInterestOptions', {
  language: plain(1, string),
  title: plain(2, string),
  options: repeated(3, OnboardingInterestOption),
});
export const FetchOnboardingProfileOptionsResponse = message('FetchOnboardingProfileOptionsResponse', {
  ...head,
  professions: optional(5, OnboardingProfessionOptions),
  interests: optional(6, OnboardingInterestOptions),
});
export type FetchOnboardingProfileOptionsResponse = Of<typeof FetchOnboardingProfileOptionsResponse>;

export const OnboardingRoutineRecommendation = message('OnboardingRoutineRecommendation', {
  routineId: plain(1, string),
  title: plain(2, string),
  goal: plain(3, string),
  prompt: plain(4, string),
  cron: plain(5, string),
  timezone: plain(6, string),
  /** When it runs, in words. */
  whenText: plain(7, string),
  sources: repeated(8, string),
  icon: plain(9, string),
  iconUrl: plain(10, string),
});
export type OnboardingRoutineRecommendation = Of<typeof OnboardingRoutineRecommendation>;
export const OnboardingRoutineRecommendations = message('OnboardingRoutineRecommendations', {
  /** Introduces them, in Markdown. */
  text: plain(1, string),
  routines: repeated(2, OnboardingRoutineRecommendation),
});
export type OnboardingRoutineRecommendations = Of<typeof OnboardingRoutineRecommendations>;
export const RecommendOnboardingRoutinesResponse = message('RecommendOnboardingRoutinesResponse', {
  ...head,
  recommendations: optional(5, OnboardingRoutineRecommendations),
  status: plain(6, OnboardingRecommendationStatus),
  errorCode: plain(7, string),
});
export type RecommendOnboardingRoutinesResponse = Of<typeof RecommendOnboardingRoutinesResponse>;

export const ConfirmOnboardingRoutinesRequest = message('ConfirmOnboardingRoutinesRequest', {
  session: optional(1, OnboardingSessionRequest),
  /** Names this one choice: confirmed again with it, it makes no routine twice. */
  requestId: plain(2, string),
  routineIds: repeated(3, string),
});
export type ConfirmOnboardingRoutinesRequest = Of<typeof ConfirmOnboardingRoutinesRequest>;
export const ConfirmOnboardingRoutinesResponse = message('ConfirmOnboardingRoutinesResponse', { ...head, routineId: plain(5, string) });
export type ConfirmOnboardingRoutinesResponse = Of<typeof ConfirmOnboardingRoutinesResponse>;

export const ResetOnboardingRequest = message('ResetOnboardingRequest', {});
export const ResetOnboardingResponse = message('ResetOnboardingResponse', {
  ...head,
  reset: plain(5, bool),
  oldChatId: optional(6, int64),
});
export type ResetOnboardingResponse = Of<typeof ResetOnboardingResponse>;

/** The first conversation with a new user. Outcomes other than OK come in the answers. */
export const Onboarding = service(23, 'Onboarding', {
  fetchOnboardingState: call(1, FetchOnboardingStateRequest, FetchOnboardingStateResponse),
  startOnboarding: call(2, StartOnboardingRequest, StartOnboardingResponse),
  saveOnboardingMessage: call(3, SaveOnboardingMessageRequest, OnboardingOperationResponse),
  submitOnboardingName: call(4, SubmitOnboardingNameRequest, OnboardingOperationResponse),
  submitOnboardingFocus: call(5, SubmitOnboardingFocusRequest, OnboardingOperationResponse),
  recommendOnboardingRoutines: stream(6, OnboardingSessionRequest, RecommendOnboardingRoutinesResponse),
  confirmOnboardingRoutines: call(7, ConfirmOnboardingRoutinesRequest, ConfirmOnboardingRoutinesResponse),
  finishOnboarding: call(8, OnboardingSessionRequest, OnboardingOperationResponse),
  resetOnboarding: call(9, ResetOnboardingRequest, ResetOnboardingResponse),
  fetchOnboardingProfileOptions: call(10, OnboardingSessionRequest, FetchOnboardingProfileOptionsResponse),
  submitOnboardingInterests: call(11, SubmitOnboardingInterestsRequest, OnboardingOperationResponse),
  extractOnboardingName: call(12, ExtractOnboardingNameRequest, ExtractOnboardingNameResponse),
});
