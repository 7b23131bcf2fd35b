import * as v from 'valibot';
import type { LevelProbeStart } from '../../common/level-probe.ts';
import { rejectForUser } from '../../platform/write-failure.ts';
import type { PageBroadcast, RequestRegistry } from '../bridge/requests.ts';
import type { LevelProbe } from './level-probe.ts';
import { type SelectedInputDevice, toSelectableUid } from './selected-input-device.ts';
import { enumerateInputDevices } from './sound-readings.ts';

export interface AudioDevicesOptions {
  readonly choice: SelectedInputDevice;
  readonly probe: LevelProbe;
  readonly pages: PageBroadcast;
  readonly isCaptureBusy: () => boolean;
}

const Probe = v.fallback(
  v.object({
    uid: v.optional(v.unknown()),
    target: v.fallback(v.picklist(['microphone', 'system-audio']), 'microphone'),
  }),
  { target: 'microphone' },
);

/** Lets the settings choose a microphone, and see whether it hears anything. */
export function registerAudioDevicesIpc(requests: RequestRegistry, { choice, probe, pages, isCaptureBusy }: AudioDevicesOptions): void {
  requests.handle('audioDevices.listInputDevices', () => enumerateInputDevices());
  requests.handle('audioDevices.getSelected', () => choice.getSelectedInputDeviceUid());
  requests.handle('audioDevices.setSelected', (uid) => choice.setSelectedInputDevice(toSelectableUid(uid)).catch(rejectForUser));
  requests.handle('audioDevices.startLevelProbe', (payload): LevelProbeStart => {
    if (isCaptureBusy()) return { ok: false, reason: 'recording' };
    const { uid, target } = v.parse(Probe, payload);
    const hasStarted = probe.start(toSelectableUid(uid), target, (sample) => pages.broadcast('audioDevices.onLevelProbe', sample));
    return hasStarted ? { ok: true } : { ok: false, reason: 'unsupported' };
  });
  requests.handle('audioDevices.stopLevelProbe', () => probe.stop());
}
