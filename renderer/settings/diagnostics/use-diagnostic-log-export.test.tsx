// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useDiagnosticLogExport } from './use-diagnostic-log-export.ts';

startI18n();
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const failed = (description: string) => ['Could not export logs.', { description }];

it.each<[string, (() => Promise<unknown>) | undefined, unknown[][], unknown[][]]>([
  ['a written archive', async () => ({ ok: true, path: '/logs.zip' }), [['Logs exported']], []],
  ['a closed save dialog', async () => ({ ok: false, reason: 'cancelled', message: 'Export cancelled.' }), [], []],
  ['a failure', async () => ({ ok: false, reason: 'export-failed', message: 'The disk is full' }), [], [failed('The disk is full')]],
  ['a request without answer', () => Promise.reject(new Error('Gone')), [], [failed('Gone')]],
  ['a page outside the application', undefined, [], [failed('Diagnostics are only available in the desktop app.')]],
])('tells the user of %s', async (_, exportLogs, successes, errors) => {
  vi.stubGlobal('zelu', exportLogs && { diagnostics: { exportLogs } });
  const [success, error] = [vi.spyOn(notify, 'success'), vi.spyOn(notify, 'error')];
  const { result } = renderHook(useDiagnosticLogExport);
  await act(() => result.current.exportLogs());
  expect([success.mock.calls, error.mock.calls]).toEqual([successes, errors]);
  expect(result.current.exporting).toBe(false);
});
