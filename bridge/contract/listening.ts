import type { LevelProbeSample, LevelProbeStart, LevelProbeTarget } from '../level-probe.ts';
import type { Unsubscribe } from '../rows.ts';
import { later } from '../rows.ts';

export const listening = {
  listening: {
    /** Starts a session, recovers this device's own or takes over another device's. */
    engage: later.request('trigger', 'meetingOccurrenceId'),
    start: later.request(),
    takeOver: later.request(),
    stop: later.request<() => void>(),
    getState: later.request(),
    onState: later.push(),
    getCaptureStatus: later.request(),
    onCaptureStatus: later.push(),
    getCaptureMute: later.request(),
    setCaptureMute: later.request(),
    onCaptureMute: later.push(),
    getCaptureDiagnostics: later.request(),
    onCaptureDiagnostics: later.push(),
    getStateDiagnostics: later.request(),
    onStateDiagnostics: later.push(),
    setProactiveVariant: later.request(),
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
    runSelfTest: later.request(),
  },
  audioDevices: {
    listInputDevices: later.request(),
    getSelected: later.request(),
    setSelected: later.request(),
    startLevelProbe: later.request<(uid?: string | null, target?: LevelProbeTarget) => LevelProbeStart>('uid', 'target'),
    /** Will be `internal`: the bridge script asks this by itself when a page's last listener leaves. */
    stopLevelProbe: later.request<() => void>(),
    onLevelProbe: later.push<LevelProbeSample>(),
  },
};
