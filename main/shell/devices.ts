import * as v from 'valibot';
import type { DevicesState } from '../../common/devices-state.ts';
import { architecture, platform, systemVersion } from '../../platform/desktop/system.ts';
import { checked } from '../bridge/answers.ts';
import type { RequestRegistry } from '../bridge/requests.ts';

/** Whether the local agent can run on this computer: macOS 14 or later on Apple silicon. */
export function localAgentSupported(system: string = platform(), processor = architecture(), version = systemVersion()): boolean {
  return system === 'darwin' && processor === 'arm64' && /^\d+(\.\d+)*$/.test(version) && Number.parseInt(version, 10) >= 14;
}

const DeviceSwitch = v.object({ accountId: v.number(), enabled: v.boolean() });

/** Answers what the pages ask about the user's devices: this version has none, and says so. */
export function registerDevicesIpc(requests: RequestRegistry, localSupported: boolean): void {
  const state: DevicesState = {
    available: false,
    localSupported,
    localUid: null,
    runtimePhase: 'unsupported',
    devices: [],
    loading: false,
    saving: false,
    error: null,
  };
  requests.handle('devices.getState', () => state);
  requests.handle('devices.refresh', () => state);
  requests.handle(
    'devices.setEnabled',
    checked(DeviceSwitch, new Error('invalid_device_switch'), () => state),
  );
}
