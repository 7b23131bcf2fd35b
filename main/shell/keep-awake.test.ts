import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { FakeDesktop } from '../../tests/support/fake-desktop.ts';
import { type FollowLanguage, registerI18nIpc } from '../i18n/requests.ts';
import { registerKeepAwakeIpc } from './keep-awake.ts';

let desktop: FakeDesktop;
let guardScreen: string[];
let followLanguage: FollowLanguage;
let dispose: () => void;
beforeEach(() => {
  setupI18n([], { language: 'en' });
  desktop = new FakeDesktop();
  guardScreen = [];
  followLanguage = registerI18nIpc(desktop.api);
  dispose = registerKeepAwakeIpc(desktop.api, desktop.api, followLanguage, (enabled, text = '') =>
    guardScreen.push(enabled ? text : 'off'),
  );
});
afterEach(() => {
  dispose();
  vi.restoreAllMocks();
});

const set = (enabled: unknown) => desktop.ask('keepAwake.setEnabled', enabled);

it('holds the display awake once, however often it is switched on', async () => {
  expect(await desktop.ask('keepAwake.getEnabled')).toBe(false);
  expect([await set(true), await set(true), desktop.sleepBlockers]).toEqual([true, true, 1]);
  expect(await desktop.ask('keepAwake.getEnabled')).toBe(true);
  expect([await set(false), await set(false), desktop.sleepBlockers]).toEqual([false, false, 0]);
  expect(desktop.pushes.map(([, enabled]) => enabled)).toEqual([true, true, false, false]);
  expect(guardScreen).toEqual(['Your screen is locked, but Zelu may still use it', 'off']);
});

it('refuses what is neither on nor off', async () => {
  await expect(set('yes')).rejects.toThrow(new Error('invalid_keep_awake_state'));
  expect(desktop.pushes).toEqual([]);
});

it('shows the guard text in the new language, but only while it is on', async () => {
  await desktop.ask('i18n.setLanguage', 'de');
  expect(guardScreen).toEqual([]);
  await set(true);
  await desktop.ask('i18n.setLanguage', 'en');
  expect(guardScreen).toHaveLength(2);
  expect(guardScreen[1]).toBe('Your screen is locked, but Zelu may still use it');
});

it('works without a guard screen and lets the display sleep when it is disposed of', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  dispose();
  dispose = registerKeepAwakeIpc(desktop.api, desktop.api, followLanguage, () => {
    throw new Error('no such screen');
  });
  expect([await set(true), desktop.sleepBlockers]).toEqual([true, 1]);
  dispose();
  expect(desktop.sleepBlockers).toBe(0);
});
