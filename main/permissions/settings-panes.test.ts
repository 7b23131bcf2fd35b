import { afterEach, expect, it, vi } from 'vitest';
import { permissionAt } from '../../platform/desktop/privacy-settings.ts';
import { openSettingsPane, SETTINGS_PANES } from './settings-panes.ts';

afterEach(() => void vi.unstubAllEnvs());

it.each([
  ['darwin', ['microphone', 'systemAudio', 'screenRecording', 'fullDiskAccess']],
  ['win32', ['microphone']],
  ['linux', []],
])('opens on %s the pages for %j, and says that there are no others', async (system, opened) => {
  vi.stubEnv('ZELU_DEV_PLATFORM', system);
  const openExternal = vi.fn(async (_address: string) => {});
  const answers = await Promise.all(Object.values(SETTINGS_PANES).map((pane) => openSettingsPane({ openExternal }, pane)));
  expect(openExternal.mock.calls.map(([address]) => permissionAt(address))).toEqual(opened);
  expect(answers.filter(({ ok }) => ok)).toHaveLength(opened.length);
});

it('tells why the settings did not open', async () => {
  vi.stubEnv('ZELU_DEV_PLATFORM', 'darwin');
  const open = (failure: unknown) => openSettingsPane({ openExternal: () => Promise.reject(failure) }, SETTINGS_PANES.microphone);
  expect([await open(new Error('Not now')), await open({})]).toEqual([
    { ok: false, message: 'Not now' },
    { ok: false, message: 'Could not open settings.' },
  ]);
});
