import { expect, it } from 'vitest';
import { FakeDesktop } from '../../tests/support/fake-desktop.ts';
import { localAgentSupported, registerDevicesIpc } from './devices.ts';

it.each([
  ['darwin', 'arm64', '14.0', true],
  ['darwin', 'arm64', '15', true],
  ['darwin', 'arm64', '13.6', false],
  ['darwin', 'arm64', '14.a', false],
  ['darwin', 'x64', '15', false],
  ['win32', 'arm64', '15', false],
])('runs the local agent on %s, %s, %s: %s', (system, processor, version, answer) => {
  expect(localAgentSupported(system, processor, version)).toBe(answer);
});

it('has no devices, and refuses a malformed switch', async () => {
  const desktop = new FakeDesktop();
  registerDevicesIpc(desktop.api, true);
  const state = await desktop.ask('devices.getState');
  expect(state).toMatchObject({ available: false, localSupported: true, devices: [] });
  expect(await desktop.ask('devices.setEnabled', { accountId: 1, enabled: true })).toEqual(state);
  for (const payload of [undefined, { accountId: '1', enabled: true }, { accountId: 1 }]) {
    await expect(desktop.ask('devices.setEnabled', payload)).rejects.toThrow('invalid_device_switch');
  }
});
