import type { BridgeResult, StreamPushOf } from '../../common/bridge-result.ts';
import type {
  AudioSegmentState,
  CaptureDiagnostics,
  CaptureMuteSnapshot,
  CaptureMuteState,
  CaptureStatus,
  InputDevice,
} from '../../common/capture.ts';
import type { CaptureSelfTestResult } from '../../common/capture-self-test.ts';
import type { LevelProbeSample, LevelProbeStart, LevelProbeTarget } from '../../common/level-probe.ts';
import type { EffortAnswer, EffortState, ListeningState, ListeningStateDiagnostics, TranscriptDrafts } from '../../common/listening.ts';
import type { UpdateListeningEffortRequest } from '../../common/services/listening.ts';
import type { Subscribe, Unsubscribe } from '../rows.ts';
import { internal, push, request } from '../rows.ts';

export const listening = {
  listening: {
    /** Starts a session, recovers this device's own or takes over another device's. */
    engage: request<(trigger?: string, meetingOccurrenceId?: string) => BridgeResult>('trigger', 'meetingOccurrenceId'),
    start: request<() => BridgeResult>(),
    /** Moves another device's session here. */
    takeOver: request<(chatId: number) => BridgeResult>(),
    /** Rejects while this device still records. */
    stop: request<() => void>(),
    getState: request<() => ListeningState>(),
    onState: push<ListeningState>(),
    getCaptureStatus: request<() => CaptureStatus>(),
    onCaptureStatus: push<CaptureStatus>(),
    getCaptureMute: request<() => CaptureMuteSnapshot>(),
    setCaptureMute: request<(patch: Partial<CaptureMuteState>) => CaptureMuteSnapshot>(),
    onCaptureMute: push<CaptureMuteSnapshot>(),
    getCaptureDiagnostics: request<() => CaptureDiagnostics>(),
    /** Ten times a second while this device records. */
    onCaptureDiagnostics: push<CaptureDiagnostics>(),
    getStateDiagnostics: request<() => ListeningStateDiagnostics>(),
    onStateDiagnostics: push<ListeningStateDiagnostics>(),
    /** "treatment", "control" or empty: whether the assistant speaks up by itself. */
    setProactiveVariant: request<(variant: string) => void>(),
    subscribeTranscript: request<Subscribe>(),
    unsubscribeTranscript: request<Unsubscribe>('subscriptionId'),
    onTranscriptEvent: push<StreamPushOf<{ readonly type: 'partial'; readonly drafts: TranscriptDrafts }>>(),
    subscribeEffort: request<Subscribe>(),
    unsubscribeEffort: request<Unsubscribe>('subscriptionId'),
    onEffortEvent: push<StreamPushOf<{ readonly type: 'state'; readonly state: EffortState }>>(),
    /** Without a `listeningId`, of what new sessions begin with. */
    fetchEffort: request<(listening?: { listeningId?: string }) => EffortAnswer>(),
    /** Also changes what new sessions begin with. What isn't named stays as it is. */
    updateEffort: request<(change: Partial<UpdateListeningEffortRequest>) => EffortAnswer>(),
    /** Takes a clip out of what this device records. It is saved once it has ended. */
    startAudioSegment: request<() => void>(),
    stopAudioSegment: request<() => void>(),
    /** Saves the clip that couldn't be saved. */
    retryAudioSegment: request<() => void>(),
    getAudioSegmentState: request<() => AudioSegmentState>(),
    onAudioSegmentState: push<AudioSegmentState>(),
    /** The user wants to write a note, and has asked for it in the pill. */
    onQuickCaptureNoteRequested: push(),
    runSelfTest: request<() => CaptureSelfTestResult>(),
  },
  audioDevices: {
    /** Empty where nothing can be recorded. */
    listInputDevices: request<() => InputDevice[]>(),
    /** Null is the system's default. */
    getSelected: request<() => string | null>(),
    /** Counts from the next recording on. Rejects when the choice can't be stored. */
    setSelected: request<(uid: string | null) => void>(),
    startLevelProbe: request<(uid?: string | null, target?: LevelProbeTarget) => LevelProbeStart>('uid', 'target'),
    /** The bridge script asks this by itself when a page's last listener leaves. */
    stopLevelProbe: internal.request<() => void>(),
    /** Ten times a second while a probe runs, and once at its end. */
    onLevelProbe: push<LevelProbeSample>(),
  },
};
