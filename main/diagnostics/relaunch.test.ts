import { beforeEach, expect, it, vi } from 'vitest';
import { flushMainAnalytics } from '../analytics/analytics.ts';
import { flushDesktopRuntimeAnalyticsForExit } from '../analytics/runtime-sampler.ts';
import { startAnewAfterEnd } from '../shell/launcher.ts';
import { releaseEnding } from './ending.ts';
import { writeMainLog } from './logs.ts';
import { relaunchArgs, safeRelaunchApplication } from './relaunch.ts';

vi.mock('../shell/launcher.ts', () => ({ startAnewAfterEnd: vi.fn(async () => {}) }));
vi.mock('./logs.ts', () => ({ writeMainLog: vi.fn() }));
vi.mock('../analytics/analytics.ts', () => ({ flushMainAnalytics: vi.fn(async () => {}) }));
vi.mock('../analytics/runtime-sampler.ts', () => ({ flushDesktopRuntimeAnalyticsForExit: vi.fn() }));

const exit = vi.fn();
const relaunch = () => safeRelaunchApplication('because', exit);
const logged = () => vi.mocked(writeMainLog).mock.calls.map(([, line]) => line);

beforeEach(() => {
  vi.clearAllMocks();
  releaseEnding();
});

it('keeps the arguments, without other keychains and old links', () => {
  const words = ['--user-data-dir=/a', '--password-store=gnome', 'ZELU://chat/1', '--use-mock-keychain', '--inactive', 'zelu.txt'];
  expect(relaunchArgs(words)).toEqual(['--user-data-dir=/a', 'zelu.txt', '--use-mock-keychain', '--password-store=basic']);
});

it('starts anew once, also when its last report fails', async () => {
  vi.mocked(flushDesktopRuntimeAnalyticsForExit).mockImplementationOnce(() => {
    throw new Error('No report');
  });
  expect(await Promise.all([relaunch(), relaunch()])).toEqual([true, false]);
  expect(exit).toHaveBeenCalledOnce();
  expect(vi.mocked(startAnewAfterEnd).mock.calls).toEqual([[relaunchArgs()]]);
  expect(logged()).toEqual(['relaunching app', 'failed to flush runtime analytics']);
});

it.each([
  ['the launcher has gone', () => vi.mocked(startAnewAfterEnd).mockRejectedValueOnce(new Error('Gone'))],
  ['a later step fails', () => vi.mocked(flushMainAnalytics).mockRejectedValueOnce(new Error('Gone'))],
])('goes on when %s, and neither comes back after a quit nor refuses the next try', async (_, fail) => {
  fail();
  expect(await relaunch()).toBe(false);
  expect(vi.mocked(startAnewAfterEnd).mock.lastCall).toEqual([]);
  expect(writeMainLog).toHaveBeenLastCalledWith('error', 'failed to relaunch app', { reason: 'because', error: 'Gone' });
  expect(await relaunch()).toBe(true);
});
