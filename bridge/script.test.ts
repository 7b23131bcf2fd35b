// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { encodeZeluPreloadState, type ZeluPreloadState } from '../common/preload-state.ts';
import type { ThemePreference } from '../common/theme.ts';
import { createZeluApi } from './api.ts';
import { withManagedLevelProbe } from './level-probe.ts';
import { withThemeMark } from './theme.ts';

const root = document.documentElement;
const listeners = new Map<string, (value: unknown) => void>();
const push = (channel: string, value: unknown) => listeners.get(channel)?.(value);

const state = (platform: string, theme: string) =>
  ({
    app: {
      name: 'Zelu',
      platform,
      version: '1.0.0',
      edition: 'dev',
      buildInfo: { version: '1.0.0', commitHash: 'c', status: 'clean' },
      hasGraphicsCard: true,
    },
    appearance: { theme },
    config: { apiBaseUrl: '', agentApiBaseUrl: '', deviceId: '', storageScopeId: '' },
    debugBridge: { enabled: false },
    capabilities: { platform, capabilities: [] },
  }) as unknown as ZeluPreloadState;

async function runScript(platform: string, theme: string, address = '/', scheme = theme): Promise<void> {
  history.replaceState(null, '', address);
  vi.stubGlobal('matchMedia', (query: string) => ({ matches: query === `(prefers-color-scheme: ${scheme})` }));
  vi.stubGlobal('processArguments', [encodeZeluPreloadState(state(platform, theme))]);
  vi.stubGlobal('pagePort', { listen: (channel: string, listener: (value: unknown) => void) => listeners.set(channel, listener) });
  vi.resetModules();
  // The script defines `window.zelu` for good, so each run gets a window of its own to define it on.
  vi.stubGlobal('window', {});
  await import('./script.ts');
}

beforeEach(() => {
  listeners.clear();
  for (const name of root.getAttributeNames()) root.removeAttribute(name);
});

it('marks the document with the theme, now and whenever it changes', async () => {
  await runScript('linux', 'dark');
  const mark = () => [root.getAttribute('data-zelu-theme'), root.style.getPropertyValue('color-scheme')];
  expect(mark()).toEqual(['dark', 'dark']);
  push('appearance.onChanged', 'light');
  expect(mark()).toEqual(['light', 'light']);
  for (const nonsense of [7, 'night', null]) push('appearance.onChanged', nonsense);
  expect(mark()).toEqual(['light', 'light']);
  push('appearance.onChanged', 'system');
  expect(mark()).toEqual([null, '']);
  push('appearance.onChanged', '深色');
  expect(mark()).toEqual(['dark', 'dark']);
});

it.each([
  ['dark', 'dark', 'dark'],
  ['dark', 'light', null],
  ['light', 'dark', null],
  ['system', 'dark', null],
])('starts in the present colours: window created in %s, now %s', async (theme, scheme, mark) => {
  await runScript('linux', theme, '/', scheme);
  expect(root.getAttribute('data-zelu-theme')).toBe(mark);
});

it.each([
  ['/', true],
  ['/?floating=0', true],
  ['/?floating=1', false],
])('tells the main window by its address: %s', async (address, isMain) => {
  await runScript('linux', 'dark', address);
  expect(root.hasAttribute('data-zelu-main-window-splash')).toBe(isMain);
});

it.each([
  ['darwin', true],
  ['win32', false],
])('marks full screen on macOS only: %s', async (platform, marks) => {
  await runScript(platform, 'system');
  push('window.onFullScreenChanged', true);
  expect(root.hasAttribute('data-macos-fullscreen')).toBe(marks);
  push('window.onFullScreenChanged', false);
  expect(root.hasAttribute('data-macos-fullscreen')).toBe(false);
});

it('shows the theme that was asked for last, whichever answer comes last', async () => {
  const answers: (() => void)[] = [];
  const { setTheme } = withThemeMark({
    setTheme: (theme: ThemePreference) => new Promise<ThemePreference>((resolve) => answers.push(() => resolve(theme))),
  });
  const both = Promise.all([setTheme('dark'), setTheme('light')]);
  for (const answer of answers.reverse()) answer();
  expect(await both).toEqual(['dark', 'light']);
  expect(root.getAttribute('data-zelu-theme')).toBe('light');
});

it('offers what the main process answers, and sends arguments as the handlers read them', async () => {
  const sent: unknown[] = [];
  const port = { request: async (...request: unknown[]) => void sent.push(request), notice: () => {}, listen: () => () => {} };
  const zelu = createZeluApi(port, state('linux', 'dark'));
  expect(zelu.app.name).toBe('Zelu');
  expect([Object.isFrozen(zelu), Object.isFrozen(zelu.appearance), 'stopLevelProbe' in (zelu.audioDevices ?? {})]).toEqual([
    true,
    true,
    false,
  ]);
  await zelu.preferences.update({ launchAtLogin: true });
  await zelu.devices.setEnabled(7, false);
  expect(sent).toEqual([
    ['preferences.update', { launchAtLogin: true }],
    ['devices.setEnabled', { accountId: 7, enabled: false }],
  ]);
});

it('stops a running level probe with its last listener', async () => {
  const request = vi.fn(async () => {});
  const heard: ((sample: never) => void)[] = [];
  const listen = (listener: (sample: never) => void) => {
    heard.push(listener);
    return () => {};
  };
  const { startLevelProbe, onLevelProbe } = withManagedLevelProbe(
    { startLevelProbe: async () => ({ ok: true }), onLevelProbe: listen },
    { request },
  );
  const removers = [onLevelProbe(() => {}), onLevelProbe(() => {})];
  await startLevelProbe(null);
  removers[0]?.();
  removers[0]?.();
  expect(request).not.toHaveBeenCalled();
  removers[1]?.();
  expect(request.mock.calls).toEqual([['audioDevices.stopLevelProbe']]);

  const remove = onLevelProbe(() => {});
  await startLevelProbe(null);
  heard.at(-1)?.({ kind: 'stopped', target: 'microphone' } as never);
  remove();
  expect(request.mock.calls).toEqual([['audioDevices.stopLevelProbe']]);
});
