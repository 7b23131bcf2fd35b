import { beforeEach, expect, it, vi } from 'vitest';
import { i18n, setupI18n } from '../../common/i18n/i18n.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { registerI18nIpc } from './requests.ts';

type Handler = (payload?: unknown) => unknown;

let handlers: Record<string, Handler>;
let followLanguage: ReturnType<typeof registerI18nIpc>;

beforeEach(() => {
  setupI18n([], { language: 'en' });
  handlers = {};
  followLanguage = registerI18nIpc({
    handle: (channel: string, handler: Handler) => (handlers[channel] = handler),
  } as unknown as RequestRegistry);
});

const setLanguage = (language: unknown) => handlers['i18n.setLanguage']?.(language);

it.each([
  ['pt', 'pt-BR'],
  ['zh-TW', 'zh-Hant'],
  [7, 'en'],
])('takes %s for %s', async (payload, language) => {
  expect(await setLanguage(payload)).toEqual({ language });
  expect(handlers['i18n.getLanguage']?.()).toEqual({ language });
});

it('answers once everything has followed, also where something fails', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const followed: string[] = [];
  followLanguage(() => Promise.reject(new Error('No tray')));
  followLanguage(async () => {
    await Promise.resolve();
    followed.push(i18n.t('menu.edit'));
  });
  await setLanguage('de');
  await setLanguage('de');
  expect(followed).toEqual(['Bearbeiten']);
  expect(error).toHaveBeenCalledOnce();
});

it('brings what comes after a change to the new language once', async () => {
  const early = vi.fn();
  followLanguage(early);
  expect(early).not.toHaveBeenCalled();
  await setLanguage('de');
  const late = vi.fn();
  followLanguage(late);
  expect(late).toHaveBeenCalledOnce();
});
