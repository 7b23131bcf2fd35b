import { beforeAll, expect, it, vi } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import type { ReleaseOperationState, ReleaseSnapshot } from '../../common/release.ts';
import type { Menu, MenuItem } from '../../platform/desktop/api.ts';
import { FakeWindow } from '../../tests/support/fake-desktop.ts';
import { applicationMenus, type MenuOptions } from './application-menu.ts';

beforeAll(() => void setupI18n([], { language: 'en' }));

const build = (options: Partial<MenuOptions> = {}) =>
  applicationMenus({
    system: 'linux',
    hasDevTools: false,
    state: { textEditingFocus: false, signedIn: true },
    openSettings: vi.fn(),
    checkForUpdates: vi.fn(),
    installUpdate: vi.fn(),
    restoreServer: vi.fn(),
    ...options,
  });

const find = (menus: readonly Menu[], label: string) =>
  menus.flatMap(({ items }) => items).find((item) => item?.label === label) as MenuItem;

it.each([
  ['linux', ['File', 'Edit', 'View', 'Window', 'Help'], ['Close Window', '—', 'Quit Zelu']],
  ['darwin', ['Zelu', 'File', 'Edit', 'View', 'Window'], ['New Chat', '—', 'Close Window']],
])('has the menus of %s', (system, labels, fileItems) => {
  const menus = build({ system });
  expect(menus.map(({ label }) => label)).toEqual(labels);
  expect(menus.find(({ label }) => label === 'File')?.items.map((item) => item?.label ?? '—')).toEqual(fileItems);
});

it('offers the software settings to whoever is signed in, and leaves a text field its keys', () => {
  const menus = build({ state: { textEditingFocus: true, signedIn: false } });
  expect(find(menus, 'Open Software Settings…').isEnabled).toBe(false);
  expect(find(menus, 'Toggle Sidebar').keys).toBeUndefined();
  expect(find(build(), 'Toggle Sidebar').keys).toBe('CommandOrControl+B');
});

it('tells the window that it was chosen in', () => {
  const window = new FakeWindow({ path: '/', bridgeScript: '', scriptArguments: [] });
  const menus = build({ system: 'darwin' });
  for (const label of ['New Chat', 'Search', 'Toggle Sidebar']) find(menus, label).click?.(window);
  expect(window.pushes.map(([channel]) => channel)).toEqual(['menu.onNewChat', 'menu.onSearch', 'menu.onToggleSidebar']);
});

it.each([
  [{ hasSavedOverride: false }, 'idle', 'Restore Production Server…', undefined],
  [{ hasSavedOverride: true }, 'idle', 'Restore Production Server…', true],
  [{ hasSavedOverride: true }, 'checking', 'Restore Production Server…', false],
  [{ hasSavedOverride: true, environmentOverrideActive: true }, 'idle', 'Clear Saved Server Override…', true],
])('offers the way back from saved servers: %j while %s', (server, phase, label, isEnabled) => {
  const release = { server, operation: { phase } } as ReleaseSnapshot;
  expect(find(build({ state: { textEditingFocus: false, signedIn: false, release } }), label)?.isEnabled).toBe(isEnabled);
});

it.each<[ReleaseOperationState, string, boolean]>([
  [{ phase: 'idle' }, 'Check for Updates…', true],
  [{ phase: 'checking', source: 'menu' }, 'Checking for Updates…', false],
  [{ phase: 'downloading', version: '2.1.0', percent: 5 }, 'Downloading Update…', false],
  [{ phase: 'downloaded', version: '2.1.0' }, 'Install Update', true],
  [{ phase: 'switching-server', target: 'beta' }, 'Check for Updates…', true],
])('offers during %j: %s', (operation, label, isOffered) => {
  const release = { operation, server: {} } as ReleaseSnapshot;
  for (const system of ['linux', 'darwin']) {
    const item = find(build({ system, state: { textEditingFocus: false, signedIn: false, release } }), label);
    expect([item.isEnabled !== false, item.click !== undefined]).toEqual([isOffered, isOffered]);
  }
});
