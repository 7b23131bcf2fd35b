import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { type AutoUpdatePreflightContext, defaultUpdaterCacheDirectory, evaluateAutoUpdatePreflight } from './preflight.ts';

let directory: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-preflight-'));
  writeFileSync(join(directory, 'file'), '');
});
afterEach(() => rmSync(directory, { recursive: true }));

const evaluate = (context: Partial<AutoUpdatePreflightContext>) =>
  evaluateAutoUpdatePreflight({
    platform: 'linux',
    isPackaged: true,
    appPath: join(directory, 'builds', 'one'),
    isBundle: false,
    installDirectory: join(directory, 'builds'),
    cacheDirectory: join(directory, 'cache', 'below'),
    minimumFreeBytes: 1,
    ...context,
  });

it.each([
  ['/private/var/AppTranslocation/1/Zelu.app', 'mac_app_translocated'],
  ['/Volumes/AppTranslocation/Zelu.app', 'mac_app_translocated'],
  ['/Volumes/Zelu/Zelu.app', 'mac_running_from_dmg'],
  ['/Applications Beta/Zelu.app', 'mac_not_in_applications'],
  ['/Users/ada/Applications/Zelu.app', 'mac_not_in_applications'],
  ['/Applications/../tmp/Zelu.app', 'mac_not_in_applications'],
  ['/Applications/Zelu.app', undefined],
])('on a Mac, %s is blocked by %s', async (appPath, reason) => {
  const result = await evaluate({ platform: 'darwin', isBundle: true, appPath });
  expect(result.status === 'blocked' ? result.reason : undefined).toBe(reason);
  expect(await evaluate({ appPath })).toEqual({ status: 'eligible' });
});

it('makes the folders that it needs, and leaves nothing in them', async () => {
  expect(await evaluate({})).toEqual({ status: 'eligible' });
  expect(readdirSync(join(directory, 'cache', 'below'))).toEqual([]);
});

it.each<[string, Partial<AutoUpdatePreflightContext>, string]>([
  ['installDirectory', {}, 'install_location_unwritable'],
  ['cacheDirectory', {}, 'update_cache_unwritable'],
  // Windows asks the user for the right to write there.
  ['installDirectory', { platform: 'win32' }, 'preflight_error'],
])('names %s when nothing can be written there', async (name, context, reason) => {
  const path = join(directory, 'file', 'below');
  expect(await evaluate({ ...context, [name]: path })).toMatchObject({ reason, path, freeBytes: null });
});

it('asks for room', async () => {
  const result = await evaluate({ minimumFreeBytes: Number.MAX_SAFE_INTEGER });
  expect(result).toMatchObject({ reason: 'install_location_low_space', path: join(directory, 'builds') });
  if (result.status === 'blocked') expect(result.detail).toBe(`Only ${result.freeBytes} bytes are available.`);
});

it.each([
  ['darwin', {}, '/home/ada/Library/Caches'],
  ['win32', { LOCALAPPDATA: 'D:\\Local' }, 'D:\\Local'],
  ['linux', { XDG_CACHE_HOME: '/cache' }, '/cache'],
  ['linux', {}, '/home/ada/.cache'],
])('keeps downloads on %s with %j in %s', (system, env, expected) => {
  expect(defaultUpdaterCacheDirectory(system, env, '/home/ada')).toBe(expected);
});
