import { CAPTURE_MUTE_ACCELERATOR, holdsCapture } from '../../common/capture.ts';
import { type Disposer, Disposers } from '../../common/concurrency/disposers.ts';
import { createLogger } from '../../common/logger.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import type { CaptureSupervisor } from './capture-supervisor.ts';

const logger = createLogger('listening');

type Supervisor = Pick<
  CaptureSupervisor,
  'getCaptureStatus' | 'getCaptureMute' | 'setCaptureMute' | 'onCaptureStatusChanged' | 'onCaptureDiagnosticsChanged'
>;

/** Gives the microphone a key while it is recorded, muted or not. */
export function registerCaptureMuteShortcut(supervisor: Supervisor, desktop: Pick<Desktop, 'registerShortcut'>): Disposer {
  let release: Disposer | undefined;
  const toggle = () => {
    const { microphone } = supervisor.getCaptureMute().state;
    // The supervisor logs a failure itself.
    supervisor.setCaptureMute({ microphone: !microphone }, 'shortcut').catch(() => {});
  };
  const evaluate = () => {
    const isWanted = holdsCapture(supervisor.getCaptureStatus()) && supervisor.getCaptureMute().available.microphone;
    if (isWanted === (release !== undefined)) return;
    release?.();
    release = isWanted ? desktop.registerShortcut(CAPTURE_MUTE_ACCELERATOR, toggle) : undefined;
    if (isWanted && !release) logger.warn(`[listening-capture] mute shortcut unavailable: ${CAPTURE_MUTE_ACCELERATOR} is taken`);
  };
  const disposers = new Disposers();
  disposers.add(() => release?.());
  disposers.add(supervisor.onCaptureStatusChanged(evaluate));
  disposers.add(supervisor.onCaptureDiagnosticsChanged(evaluate));
  evaluate();
  return () => disposers.dispose();
}
