/*
 * Registers the handlers that take a new user through name, role and recommended routines to the
 * end of the conversation. They take the account from the caller's access token, and the steps of
 * a conversation are refused once its session is no longer current. Progress is kept in
 * `onboardings`; the only state held here is the map of recommendations in the making, which lets
 * several requests of one account share one result. Switches in `control` can skip the
 * conversation or force delays, failures and refusals.
 */
import { OnboardingError, OnboardingRecommendationStatus } from '../../common/native-enumerations.ts';
import {
  ConfirmOnboardingRoutinesResponse,
  ExtractOnboardingNameResponse,
  FetchOnboardingProfileOptionsResponse,
  FetchOnboardingStateResponse,
  Onboarding,
  OnboardingMessageRole,
  OnboardingOperationResponse,
  type OnboardingSessionRequest,
  RecommendOnboardingRoutinesResponse,
  ResetOnboardingResponse,
  StartOnboardingResponse,
} from '../../common/services/onboarding.ts';
import { sleep } from '../../common/time.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { say } from '../i18n/texts.ts';
import { ROUTINE_TEMPLATES } from '../routines/templates.ts';
import { nameIn } from './names.ts';
import type { Progress } from './onboardings.ts';
import { offeredRoles, recommendRoutines } from './roles.ts';

const { ONBOARDING_ERROR_OK: OK, ONBOARDING_ERROR_REJECTED: REJECTED } = OnboardingError;
const {
  ONBOARDING_RECOMMENDATION_STATUS_PENDING: PENDING,
  ONBOARDING_RECOMMENDATION_STATUS_READY: READY,
  ONBOARDING_RECOMMENDATION_STATUS_FAILED: FAILED,
} = OnboardingRecommendationStatus;

/**
 * A function rather than a constant, so that `say` is asked for the text at each refusal.
 */
const ended = () => ({ error: REJECTED, message: say('onboarding.ended') });
const HOLD_CHECK_MS = 100;

/** The first minutes of a new user. */
export function onboarding({ onboardings, broker, routines, native, api, control, accountOf, aboutYou }: ServiceContext): void {
  /** The recommendations that are being worked out, by account. They go on when the page that asked is gone. */
  const generations = new Map<number, Promise<RecommendOnboardingRoutinesResponse>>();

  /** Does a step of the conversation that it names, and nothing for one that has ended. */
  const step = (session: OnboardingSessionRequest | undefined, { accessToken }: Caller, run: (progress: Progress) => void) => {
    // The session is looked up under the caller's own account, so `run` gets a progress only if
    // the two belong together.
    const progress = onboardings.current(accountOf(accessToken), session);
    if (!progress) return OnboardingOperationResponse.create(ended());
    run(progress);
    return OnboardingOperationResponse.create({ error: OK });
  };

  // Only the account is taken from the progress. The role is read after the waiting, so a change
  // made meanwhile still counts.
  const generate = async ({ account }: Progress) => {
    while (control.get('holdRecommendations')) await sleep(HOLD_CHECK_MS);
    // The request itself succeeded, so `error` stays OK; the failure shows in `status` and
    // `errorCode` alone.
    if (control.take('failRecommendations'))
      return RecommendOnboardingRoutinesResponse.create({ error: OK, status: FAILED, errorCode: 'generation_failed' });
    // Somebody who has begun anew meanwhile may have named another role.
    const recommendations = recommendRoutines(onboardings.find(account)?.role ?? '');
    return RecommendOnboardingRoutinesResponse.create({ error: OK, status: READY, recommendations });
  };

  native.add(Onboarding, {
    fetchOnboardingState(_, { accessToken }) {
      const account = accountOf(accessToken);
      // Skipping has to come before the lookup below, so that this same answer is made from the
      // progress as it stands afterwards.
      if (control.get('onboarded') === true) onboardings.skip(account);
      const progress = onboardings.find(account);
      // No progress and an unfinished one both read as "not_started"; a chat id tells of a
      // conversation that already has a chat.
      const state = { status: progress?.is_done ? 'done' : 'not_started', ...(progress?.chat && { chatId: progress.chat }) };
      return FetchOnboardingStateResponse.create({ error: OK, state });
    },
    startOnboarding: (_, { accessToken }) =>
      StartOnboardingResponse.create({ error: OK, session: onboardings.start(accountOf(accessToken)) }),
    saveOnboardingMessage: ({ session, requestId, role, content }, caller) =>
      step(session, caller, (progress) => {
        const isUser = role === OnboardingMessageRole.ONBOARDING_MESSAGE_ROLE_USER;
        onboardings.say(progress, isUser ? 'user' : 'assistant', content, requestId);
      }),
    extractOnboardingName: ({ text }) => ExtractOnboardingNameResponse.create({ error: OK, name: nameIn(text) }),
    submitOnboardingName({ session, name }, caller) {
      // This comes before the session is looked at, so a forced refusal is also the answer to a
      // session that has ended.
      if (control.take('refuseName'))
        return OnboardingOperationResponse.create({ error: REJECTED, message: 'Please choose another name.' });
      return step(session, caller, (progress) => onboardings.setName(progress, name.trim()));
    },
    fetchOnboardingProfileOptions({ chatId, sessionId }, { accessToken }) {
      const progress = onboardings.current(accountOf(accessToken), { chatId, sessionId });
      return FetchOnboardingProfileOptionsResponse.create(progress ? { error: OK, professions: offeredRoles() } : ended());
    },
    submitOnboardingFocus: ({ session, text }, caller) =>
      step(session, caller, (progress) => {
        // The role is kept twice: in the progress, where `generate` reads it, and with what is
        // known about the account.
        onboardings.setRole(progress, text.trim());
        aboutYou.learnRole(progress.account, text.trim());
      }),
    // Answers in a stream: PENDING at once, then READY or FAILED, then the end. A session that has
    // ended gets one refusal and the end.
    recommendOnboardingRoutines(session, emit, { accessToken }, end) {
      const account = accountOf(accessToken);
      const progress = onboardings.current(account, session);
      // Turns false when the page goes. The generation runs on, but its result is no longer
      // emitted to this stream.
      let isOpen = true;
      const tell = (answer: RecommendOnboardingRoutinesResponse) => {
        if (!isOpen) return;
        emit(answer);
        end();
      };
      if (progress) {
        // A second request while one is running joins it instead of starting another. `finally`
        // runs its callback later, even if the generation is done at once, so the entry is set
        // below before it is deleted. After that, a new request begins a new generation, also when
        // the last one has failed.
        const generation = generations.get(account) ?? generate(progress).finally(() => generations.delete(account));
        generations.set(account, generation);
        emit(RecommendOnboardingRoutinesResponse.create({ error: OK, status: PENDING }));
        void generation.then(tell);
      } else tell(RecommendOnboardingRoutinesResponse.create(ended()));
      // Handed back to be called when the stream is closed; it stops only the telling, not the
      // work.
      return () => {
        isOpen = false;
      };
    },
    confirmOnboardingRoutines({ session, requestId, routineIds }, { accessToken }) {
      const account = accountOf(accessToken);
      if (!onboardings.current(account, session)) return ConfirmOnboardingRoutinesResponse.create(ended());
      const refusal = { error: REJECTED, message: 'These routines can’t be turned on now.', httpStatus: 200, businessCode: REJECTED };
      // Only ids of known templates pass. One unknown id refuses the whole list before any routine
      // is enabled, while an empty list passes and enables nothing.
      const isOffered = (id: string) => ROUTINE_TEMPLATES.some(({ templateId }) => templateId === id);
      if (control.take('refuseRoutines') || !routineIds.every(isOffered)) return ConfirmOnboardingRoutinesResponse.create(refusal);
      // All routines are enabled within one commit. Each gets a request id of its own that is the
      // same when the request is repeated: request "r1" with templates "a" and "b" gives "r1:a"
      // and "r1:b".
      const made = broker.commit(() =>
        routineIds.map((templateId) => routines.enable(account, { templateId, enableRequestId: `${requestId}:${templateId}` })),
      );
      // The answer has room for one id, so it names the first routine; for an empty list the id is
      // undefined.
      return ConfirmOnboardingRoutinesResponse.create({ error: OK, routineId: made[0]?.id });
    },
    finishOnboarding: (session, { accessToken }) =>
      OnboardingOperationResponse.create(onboardings.finish(accountOf(accessToken), session) ? { error: OK } : ended()),
    resetOnboarding(_, { accessToken }) {
      const old = onboardings.reset(accountOf(accessToken));
      // `reset` tells whether there was anything to reset, and the old chat is named only if the
      // conversation had one.
      return ResetOnboardingResponse.create({ error: OK, reset: old !== undefined, ...(old?.chat && { oldChatId: old.chat }) });
    },
  });

  // The same reset without a caller's token: the account comes from the body, converted to a
  // number, and the answer is only whether there was something to reset.
  api.onPrivate('POST /control/reset-onboarding', ({ body: { account } }) => onboardings.reset(Number(account)) !== undefined);
}
