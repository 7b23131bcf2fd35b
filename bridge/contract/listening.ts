import type { BridgeResult } from '../../common/bridge-result.ts';
import type { CaptureDiagnostics, CaptureMuteSnapshot, CaptureMuteState, CaptureStatus, InputDevice } from '../../common/capture.ts';
import type { CaptureSelfTestResult } from '../../common/capture-self-test.ts';
import type { ListeningState, ListeningStateDiagnostics } from '../../common/listening.ts';
import type { LevelProbeSample, LevelProbeStart, LevelProbeTarget } from '../level-probe.ts';
import type { Unsubscribe } from '../rows.ts';
import { internal, later, push, request } from '../rows.ts';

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
    subscribeTranscript: later.request(),
    unsubscribeTranscript: later.request<Unsubscribe>('subscriptionId'),
    onTranscriptEvent: later.push(),
    subscribeEffort: later.request(),
    unsubscribeEffort: later.request<Unsubscribe>('subscriptionId'),
    onEffortEvent: later.push(),
    fetchEffort: later.request(),
    updateEffort: later.request(),
    startAudioSegment: later.request<() => void>(),
    stopAudioSegment: later.request<() => void>(),
    retryAudioSegment: later.request<() => void>(),
    getAudioSegmentState: later.request(),
    onAudioSegmentState: later.push(),
    onQuickCaptureNoteRequested: later.push(),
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
