import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { installLaunchAtLoginSync } from './launch-at-login.ts';
import { PreferenceStore } from './preference-store.ts';

afterEach(() => vi.unstubAllEnvs());

it.each([
  ['darwin', true, true],
  ['win32', true, true],
  ['linux', true, false],
  ['darwin', false, false],
])('on %s, packaged: %s, the system follows the preference: %s', async (platform, packaged, follows) => {
  vi.stubEnv('ZELU_DEV_PLATFORM', platform);
  const directory = mkdtempSync(join(tmpdir(), 'zelu-login-'));
  try {
    const preferences = await PreferenceStore.load(directory);
    const item = { opensAtLogin: true };
    installLaunchAtLoginSync(preferences, packaged, item);
    expect(item.opensAtLogin).toBe(!follows);
    item.opensAtLogin = false;
    await preferences.update({ launchAtLogin: true });
    expect(item.opensAtLogin).toBe(follows);
  } finally {
    rmSync(directory, { recursive: true });
  }
});
