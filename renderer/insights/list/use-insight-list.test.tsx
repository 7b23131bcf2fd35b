// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { initReactI18next } from 'react-i18next';
import { afterEach, expect, it, vi } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import { clearZeluQueryCache } from '../../server/query-state.ts';
import { useInsightListViewModel } from './use-insight-list.ts';

const i18n = setupI18n([initReactI18next]);

afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
});

it('shows that it reads again after a failure, and doesn’t wait for the settled ones then', async () => {
  let release = () => {};
  let isFull = true;
  configureZeluServerSdk({
    fetch: async (_, init) => {
      const isActive = String(init?.body).includes('"active"');
      if (isFull) return Response.json({ code: 50_000, message: 'Full' }, { status: 500 });
      if (!isActive) return new Promise<Response>(() => {});
      await new Promise<void>((resolve) => {
        release = resolve;
      });
      return Response.json({ code: 0, data: { items: [] } });
    },
  });
  const { result } = renderHook(() => useInsightListViewModel({ enabled: true, timezone: 'UTC', onOpenRoute: vi.fn() }));
  await vi.waitFor(() => expect(result.current.status).toBe('failed'));
  isFull = false;
  act(() => result.current.retry());
  expect(result.current.status).toBe('loading');
  await vi.waitFor(() => {
    release();
    expect(result.current.status).toBe('ready');
  });
});

it('names the types in a language that is chosen while the list is open', async () => {
  configureZeluServerSdk({ fetch: async () => Response.json({ code: 0, data: { items: [] } }) });
  const { result } = renderHook(() => useInsightListViewModel({ enabled: true, timezone: 'UTC', onOpenRoute: vi.fn() }));
  const labels = () => result.current.tabs.map(({ label }) => label);
  expect(labels()).toContain('Signals');
  await act(() => i18n.changeLanguage('fr'));
  expect(labels()).toContain('Signaux');
  await act(() => i18n.changeLanguage('en'));
});
