// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CalendarPermission } from '../../../common/permissions.ts';
import { startI18n } from '../../i18n/language.ts';
import { getActiveAlert } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useDeviceCalendar } from './use-device-calendar.ts';

startI18n();

const permissions = {
  getCalendar: vi.fn<() => Promise<CalendarPermission>>(),
  requestCalendar: vi.fn<() => Promise<CalendarPermission>>(),
  disconnectCalendar: vi.fn<() => Promise<CalendarPermission>>(),
};

beforeEach(() => {
  vi.stubGlobal('zelu', { permissions });
  permissions.getCalendar.mockReset().mockResolvedValue('notConnected');
  permissions.requestCalendar.mockReset().mockResolvedValue('connected');
  vi.spyOn(notify, 'error');
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const open = async () => (await act(async () => renderHook(() => useDeviceCalendar(true)))).result;
const focus = () => act(async () => window.dispatchEvent(new Event('focus')));

it('shows nothing where the computer has no calendar, or nobody can say how it stands', async () => {
  permissions.getCalendar.mockResolvedValue('unsupported');
  expect((await open()).current).toBeUndefined();
  permissions.getCalendar.mockRejectedValue(new Error('away'));
  expect((await open()).current).toBeUndefined();
});

it('isn’t told the old state by a reading that ends after a change', async () => {
  const result = await open();
  let answer = (_: CalendarPermission) => {};
  permissions.getCalendar.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  await focus();
  await act(async () => result.current?.onConnect());
  await act(async () => answer('notConnected'));
  expect(result.current).toMatchObject({ status: 'connected', requesting: false });
});

it('changes one thing at a time, and stays as it was when that fails', async () => {
  const result = await open();
  let fail = (_: Error) => {};
  permissions.requestCalendar.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
  await act(async () => result.current?.onConnect());
  await focus();
  await act(async () => {
    result.current?.onConnect();
    result.current?.onDisconnect();
  });
  expect([permissions.getCalendar, permissions.requestCalendar].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  expect([result.current?.requesting, getActiveAlert()]).toEqual([true, null]);
  await act(async () => fail(new Error('refused')));
  expect(result.current).toMatchObject({ status: 'notConnected', requesting: false });
  expect(notify.error).toHaveBeenCalledWith('Could not connect Apple Calendar.');
});
