// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { i18n } from '../../common/i18n/i18n.ts';
import { startI18n } from '../i18n/language.ts';
import { AuthStateProvider } from '../server/auth-state.tsx';
import { loadScreensAhead } from '../workspace/page-state/on-demand.tsx';
import { SettingsModal } from './settings-modal.tsx';
import type { SettingsSectionRequest } from './settings-page.tsx';

const user = { id: 7, nickname: 'Mara', email: 'mara@zelu.example', avatar: null };
const appearance = { getTheme: vi.fn(async () => 'light'), setTheme: vi.fn(async (theme: string) => theme) };
const onClose = vi.fn();
const server = { page: {}, loading: false, error: null, writeQueries: { userQuery: {}, devicesQuery: {} } };
vi.mock('./use-settings-server-data.ts', () => ({ useSettingsServerData: () => server }));

beforeAll(async () => {
  Element.prototype.scrollIntoView = () => {};
  startI18n();
  await loadScreensAhead(async () => {});
});
beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  vi.stubGlobal('zelu', {
    app: { platform: 'linux' },
    appearance,
    auth: { onStateChanged: () => {}, getAccessToken: async () => '' },
    config: { agentApiBaseUrl: 'http://agent.test' },
    i18n: { setLanguage: async () => {} },
  });
});
afterEach(() => {
  cleanup();
  localStorage.clear();
});

const dialog = (requestedSection: SettingsSectionRequest) => (
  <AuthStateProvider skipInitialRevalidate initialAuthState={{ isValidating: false, isLoading: false, userinfo: user as never }}>
    <SettingsModal open onClose={onClose} requestedSection={requestedSection} />
  </AuthStateProvider>
);
const open = async () => act(async () => render(dialog({ id: 'general', sequence: 1 })));
const title = () => screen.getByRole('heading', { level: 2 }).textContent;

it('shows the section that was asked for, also when it is asked for again', async () => {
  const { rerender } = await open();
  expect(title()).toBe('General');
  await act(async () => rerender(dialog({ id: 'account', sequence: 2 })));
  expect(title()).toBe('Account');
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'General' })));
  await act(async () => rerender(dialog({ id: 'account', sequence: 2 })));
  expect(title()).toBe('General');
  await act(async () => rerender(dialog({ id: 'account', sequence: 3 })));
  expect(title()).toBe('Account');
  await act(async () => fireEvent.keyDown(document.body, { key: 'Escape' }));
  expect(onClose).toHaveBeenCalledOnce();
});

it('shows a chosen theme at once and has it kept', async () => {
  await open();
  const isChosen = (name: string) => screen.getByRole('radio', { name }).getAttribute('aria-checked');
  expect(isChosen('Light')).toBe('true');
  fireEvent.click(screen.getByRole('radio', { name: 'Dark' }));
  expect([isChosen('Dark'), document.documentElement.dataset.zeluTheme, appearance.setTheme.mock.calls]).toEqual([
    'true',
    'dark',
    [['dark']],
  ]);
});

it('shows the chosen language, and leaves it for another or that of the system at once', async () => {
  localStorage.setItem('zelu.uiLanguageChoice', 'de');
  await open();
  const choose = async (from: string, to: string) => {
    fireEvent.keyDown(screen.getByRole('button', { name: new RegExp(from) }), { key: 'Enter' });
    await act(async () => fireEvent.click(screen.getByRole('menuitemradio', { name: to })));
  };
  await choose('Deutsch', 'English');
  expect([i18n.language, localStorage.getItem('zelu.uiLanguageChoice')]).toEqual(['en', 'en']);
  fireEvent.keyDown(screen.getByRole('button', { name: /English/ }), { key: 'Enter' });
  await act(async () => fireEvent.click(screen.getByRole('menuitemradio', { name: 'Follow system' })));
  expect([i18n.language, localStorage.getItem('zelu.uiLanguageChoice')]).toEqual(['en', null]);
});
