import { enumeration, int32, member, message, type Of, oneOf, plain, string, uint32 } from '../messages.ts';
import { call, type ProxyOf, service, stream } from '../service.ts';

export const DictationPhase = enumeration({
  /** Still on the way to the recogniser. */
  DICTATION_PHASE_UNSPECIFIED: 0,
  DICTATION_PHASE_RECORDING: 1,
  /** No more sound is taken; the last words are still being recognised. */
  DICTATION_PHASE_STOPPING: 2,
});

/** How a session ended. */
export const DictationIssueCode = enumeration({
  DICTATION_ISSUE_CODE_UNSPECIFIED: 0,
  DICTATION_ISSUE_CODE_OK: 1,
  DICTATION_ISSUE_CODE_AUTH_REQUIRED: 2,
  DICTATION_ISSUE_CODE_RECOGNIZER_UNAVAILABLE: 3,
  DICTATION_ISSUE_CODE_RECOGNITION_FAILED: 4,
  DICTATION_ISSUE_CODE_CAPTURE_INTERRUPTED: 5,
  DICTATION_ISSUE_CODE_INTERNAL: 6,
});

export const StartDictationRequest = message('StartDictationRequest', {});

export const StopDictationRequest = message('StopDictationRequest', { sessionId: plain(1, string) });

export const StopDictationResponse = message('StopDictationResponse', {
  /** Not 0 when the session has ended already. */
  error: plain(1, int32),
  message: plain(2, string),
});

export const DictationStarted = message('DictationStarted', {
  /** What `stop` takes. */
  sessionId: plain(1, string),
  audioSource: plain(2, int32),
});

export const DictationPhaseChanged = message('DictationPhaseChanged', { phase: plain(1, DictationPhase) });

/** The whole text of the session at this moment. */
export const DictationTranscriptEvent = message('DictationTranscriptEvent', {
  committedText: plain(1, string),
  /** Follows the committed text, and may still change. */
  partialText: plain(2, string),
});

export const DictationEnded = message('DictationEnded', {
  issueCode: plain(1, DictationIssueCode),
  /** Describes a failure. */
  message: plain(2, string),
});

export const DictationAudioDiscarded = message('DictationAudioDiscarded', { discardedMilliseconds: plain(1, uint32) });

export const DictationEvent = message('DictationEvent', {
  event: oneOf({
    /** Always the first. */
    started: member(1, DictationStarted),
    phaseChanged: member(2, DictationPhaseChanged),
    transcript: member(3, DictationTranscriptEvent),
    /** Always the last. */
    ended: member(4, DictationEnded),
    audioDiscarded: member(5, DictationAudioDiscarded),
  }),
});
export type DictationEvent = Of<typeof DictationEvent>;

export const Dictation = service(8, 'Dictation', {
  /** One session, which lasts as long as the stream. Cancelling it ends the session at once, and nothing more is recognised. */
  start: stream(1, StartDictationRequest, DictationEvent),
  /** Recognises what was said, and then ends the session. */
  stop: call(2, StopDictationRequest, StopDictationResponse),
});

export type DictationProxy = ProxyOf<typeof Dictation>;
