import { afterEach, expect, it, vi } from 'vitest';
import { i18n, setupI18n } from '../../common/i18n/i18n.ts';
import { FakeDesktop, type FakeTray } from '../../tests/support/fake-desktop.ts';
import { installTray } from './tray.ts';

afterEach(() => vi.unstubAllEnvs());

function install() {
  setupI18n([], { language: 'en' });
  const desktop = new FakeDesktop();
  const actions = { openMainWindow: vi.fn<() => void>(), openSettings: vi.fn<() => void>(), quit: vi.fn<() => void>() };
  return { actions, control: installTray(desktop.api, actions), tray: desktop.trays[0] as FakeTray };
}

it('opens and quits Zelu from its menu, in the present language', async () => {
  const { actions, control, tray } = install();
  expect([tray.toolTip, ...tray.labels]).toEqual(['Zelu', 'Open Zelu', 'Settings', '—', 'Quit Zelu']);
  for (const label of ['Open Zelu', 'Settings', 'Quit Zelu']) tray.click(label);
  expect(Object.values(actions).map(({ mock }) => mock.calls.length)).toEqual([1, 1, 1]);

  await i18n.changeLanguage('de');
  control.rebuildMenu();
  expect(tray.labels).toEqual([i18n.t('tray.open'), i18n.t('navigation.settings.label'), '—', i18n.t('menu.app.quit')]);
  expect(tray.labels).not.toContain('Open Zelu');
  control.dispose();
  expect(tray.isDisposed).toBe(true);
});

it.each([
  ['win32', 'icon-128.png', true],
  ['linux', 'icon-128.png', false],
  ['darwin', 'trayTemplate.png', false],
])('on %s shows %s, and opens the window at a click: %s', (platform, icon, opens) => {
  vi.stubEnv('ZELU_DEV_PLATFORM', platform);
  const { tray } = install();
  expect([tray.icon.endsWith(`/icons/${icon}`), tray.onClick !== undefined]).toEqual([true, opens]);
});
