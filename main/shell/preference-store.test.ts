import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DEFAULT_ZELU_PREFERENCES, type ZeluPreferences } from '../../common/preferences.ts';
import { PreferenceStore } from './preference-store.ts';

let directory: string;
let path: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-preferences-'));
  path = join(directory, 'zelu-preference.json');
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  rmSync(directory, { recursive: true });
  vi.restoreAllMocks();
});

const load = () => PreferenceStore.load(directory);
const inFile = () => JSON.parse(readFileSync(path, 'utf8'));

it('begins with the defaults, and writes all of them with the first change', async () => {
  const store = await load();
  expect(store.get()).toEqual(DEFAULT_ZELU_PREFERENCES);
  expect(readdirSync(directory)).toEqual([]);
  await store.update({ keepRunningOnClose: false });
  expect(inFile()).toEqual({ ...DEFAULT_ZELU_PREFERENCES, keepRunningOnClose: false });
  expect((await load()).get().keepRunningOnClose).toBe(false);
});

it.each<[string, unknown, Partial<ZeluPreferences>]>([
  ['wrong types and values', { sdkLogLevel: 'loud', launchAtLogin: 'yes', mobileDownloadDismissedUserIds: 3, other: 1 }, {}],
  ['no record at all', 'text', {}],
  ['both capture sources off', { captureMicrophoneEnabled: false, captureSystemAudioEnabled: false }, {}],
  [
    'account ids twice or impossible',
    { listeningGuideCompletedUserIds: [3, 3, -1, 2.5, '4', 5] },
    { listeningGuideCompletedUserIds: [3, 5] },
  ],
  ['a known log level', { sdkLogLevel: 'trace' }, { sdkLogLevel: 'trace' }],
])('sanitises %s, from a page and from the file', async (_, value, changed) => {
  const expected = { ...DEFAULT_ZELU_PREFERENCES, ...changed };
  expect(await (await load()).update(value)).toEqual(expected);
  writeFileSync(path, JSON.stringify(typeof value === 'object' ? value : {}));
  expect((await load()).get()).toEqual(expected);
});

it('loses no change when several windows patch at once, and no account ever', async () => {
  const store = await load();
  const seen: ZeluPreferences[] = [];
  store.subscribe((preferences) => seen.push(preferences));
  await Promise.all([
    store.update({ captureMicrophoneEnabled: false, mobileDownloadDismissedUserIds: [1] }),
    store.update({ mobileDownloadDismissedUserIds: [2] }),
    store.setServerOverride('beta'),
    store.update({ mobileDownloadDismissedUserIds: [], captureSystemAudioEnabled: false }),
  ]);
  expect(seen).toHaveLength(4);
  const { captureMicrophoneEnabled, captureSystemAudioEnabled, mobileDownloadDismissedUserIds } = store.get();
  expect([captureMicrophoneEnabled, captureSystemAudioEnabled, mobileDownloadDismissedUserIds]).toEqual([true, true, [1, 2]]);
  expect(inFile()).toEqual({ ...store.get(), serverOverride: 'beta' });
});

it('keeps the choice of servers out of the reach of pages', async () => {
  const store = await load();
  await store.setServerOverride({ type: 'custom', apiBaseUrl: 'https://a.test/x', agentApiBaseUrl: 'https://b.test' });
  await store.setWebViewBaseUrlOverride('http://localhost:3000');
  await store.update({ serverOverride: null, webViewBaseUrlOverride: null });
  await expect(store.setWebViewBaseUrlOverride('http://a.test')).rejects.toThrow('WebView URL must use HTTPS');

  const again = await load();
  expect(again.serverOverride).toEqual({ type: 'custom', apiBaseUrl: 'https://a.test/x/', agentApiBaseUrl: 'https://b.test/' });
  expect(again.webViewBaseUrlOverride).toBe('http://localhost:3000/');
  await again.setServerOverride(null);
  await again.setWebViewBaseUrlOverride(null);
  expect(inFile()).toEqual(DEFAULT_ZELU_PREFERENCES);
});

it('ignores stored servers that can not be used', async () => {
  const serverOverride = { type: 'custom', apiBaseUrl: 'https://a.test/?q=1', agentApiBaseUrl: 'https://b.test' };
  writeFileSync(path, JSON.stringify({ serverOverride, webViewBaseUrlOverride: 'http://a.test', launchAtLogin: true }));
  const store = await load();
  expect([store.serverOverride, store.webViewBaseUrlOverride, store.get().launchAtLogin]).toEqual([null, null, true]);
});

it.each(['{"keepRunningOnClose":fal', '[]', 'null'])('keeps a file that holds %s, and says so', async (text) => {
  writeFileSync(path, text);
  const store = await load();
  expect(store.get()).toEqual(DEFAULT_ZELU_PREFERENCES);
  expect(console.warn).toHaveBeenCalledOnce();
  expect(readFileSync(path, 'utf8')).toBe(text);
  await store.update({});
  await store.update({});
  expect(readFileSync(join(directory, 'zelu-preference.damaged.json'), 'utf8')).toBe(text);
  expect(inFile()).toEqual(DEFAULT_ZELU_PREFERENCES);
});

it('stays as it was when the file can not be written, and goes on afterwards', async () => {
  const store = await load();
  const listener = vi.fn();
  store.subscribe(listener);
  rmSync(directory, { recursive: true });
  await expect(store.update({ launchAtLogin: true })).rejects.toThrow('ENOENT');
  expect([store.get().launchAtLogin, listener.mock.calls.length]).toEqual([false, 0]);
  mkdirSync(directory);
  expect((await store.update({ launchAtLogin: true })).launchAtLogin).toBe(true);
});

it('answers a saved change although a follower fails, and tells the others', async () => {
  const store = await load();
  const other = vi.fn();
  store.subscribe(() => {
    throw new Error('window closing');
  });
  store.subscribe(other);
  expect((await store.update({ launchAtLogin: true })).launchAtLogin).toBe(true);
  expect(other).toHaveBeenCalledOnce();
});
