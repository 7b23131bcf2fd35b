import * as v from 'valibot';
import { parseCaptureMutePatch } from '../../common/capture.ts';
import type { CaptureSelfTestResult } from '../../common/capture-self-test.ts';
import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import { checked } from '../bridge/answers.ts';
import { optionalString } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { CaptureSupervisor } from './capture-supervisor.ts';
import { runCaptureSelfTest } from './self-test.ts';
import type { ListeningSessionCoordinator } from './session-coordinator.ts';

const Engage = v.object({ trigger: optionalString, meetingOccurrenceId: v.optional(v.unknown()) });

/** The account's session, which any device may record. */
export function registerSessionIpc(requests: RequestRegistry, coordinator: ListeningSessionCoordinator): void {
  requests.handle(
    'listening.engage',
    checked(Engage, 'invalid listening start request', ({ trigger, meetingOccurrenceId }) =>
      coordinator.engage(trigger, meetingOccurrenceId),
    ),
  );
  requests.handle('listening.getState', () => coordinator.state);
  requests.handle('listening.getStateDiagnostics', () => coordinator.getStateDiagnostics());
}

/** What this device itself records. */
export function registerCaptureIpc(requests: RequestRegistry, supervisor: CaptureSupervisor, selfTest = runCaptureSelfTest): void {
  const selfTests = new SingleFlight<CaptureSelfTestResult>();
  requests.handle('listening.start', () => supervisor.start());
  requests.handle('listening.stop', () => supervisor.stop());
  requests.handle(
    'listening.takeOver',
    // The service knows which session there is to take over.
    checked(v.number(), { ok: false, reason: 'invalid-chat-id', message: 'invalid chat id' }, () => supervisor.start('switch_from_watch')),
  );
  requests.handle('listening.getCaptureStatus', () => supervisor.getCaptureStatus());
  requests.handle('listening.getCaptureDiagnostics', () => supervisor.getCaptureDiagnostics());
  requests.handle('listening.getCaptureMute', () => supervisor.getCaptureMute());
  requests.handle('listening.setCaptureMute', (patch) => supervisor.setCaptureMute(parseCaptureMutePatch(patch), 'capsule'));
  requests.handle('listening.setProactiveVariant', (variant) => supervisor.setProactiveVariant(typeof variant === 'string' ? variant : ''));
  requests.handle('listening.startAudioSegment', () => supervisor.startAudioSegment());
  requests.handle('listening.stopAudioSegment', () => supervisor.stopAudioSegment());
  requests.handle('listening.retryAudioSegment', () => supervisor.retryAudioSegment());
  requests.handle('listening.getAudioSegmentState', () => supervisor.getAudioSegmentState());
  requests.handle('listening.runSelfTest', () => selfTests.run(() => selfTest()));
}
