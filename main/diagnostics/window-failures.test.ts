import { setImmediate as nextTurn } from 'node:timers/promises';
import { beforeEach, expect, it, vi } from 'vitest';
import type { WindowEvents } from '../../platform/desktop/api.ts';
import { FakeDesktop, type FakeWindow } from '../../tests/support/fake-desktop.ts';
import { reportRendererFailure } from '../analytics/analytics.ts';
import { releaseEnding } from './ending.ts';
import { writeMainLog, writeRendererLog } from './logs.ts';
import { attachWindowDiagnosticLogging, installMainWindowFailureQuit } from './window-failures.ts';

vi.mock('./logs.ts', () => ({ writeMainLog: vi.fn(), writeRendererLog: vi.fn() }));
vi.mock('../analytics/analytics.ts', () => ({ flushMainAnalytics: async () => {}, reportRendererFailure: vi.fn() }));

const quit = vi.fn();
let window: FakeWindow;
let isNeeded: boolean;

beforeEach(() => {
  vi.clearAllMocks();
  releaseEnding();
  window = new FakeDesktop().openWindow({ path: '/', bridgeScript: '', scriptArguments: [] });
  attachWindowDiagnosticLogging(window, 'main');
  isNeeded = false;
  installMainWindowFailureQuit({ window, quit, isNeeded: () => isNeeded });
});

const refused = { errorCode: -102, errorDescription: 'ERR_CONNECTION_REFUSED', validatedUrl: 'http://app/' };

it.each<[keyof WindowEvents, object | undefined, string, string | undefined, boolean]>([
  ['did-fail-load', refused, 'main frame failed to load', 'main-frame-load-failed', true],
  ['did-fail-load', { ...refused, errorCode: -3 }, 'main frame failed to load', undefined, false],
  ['render-process-gone', { reason: 'crashed', exitCode: 11 }, 'renderer process gone', 'render-process-gone', true],
  ['render-process-gone', { reason: 'clean-exit', exitCode: 0 }, 'renderer process gone', undefined, true],
  ['unresponsive', undefined, 'window became unresponsive', 'window-unresponsive', true],
])('tells of "%s" %o and quits where nothing works any more', async (event, details, line, report, quits) => {
  window.emit(event as 'did-fail-load', details as typeof refused);
  expect(writeRendererLog).toHaveBeenCalledExactlyOnceWith('error', line, { ...details, window: 'main' });
  expect(vi.mocked(reportRendererFailure).mock.calls.map(([reason]) => reason)).toEqual(report ? [report] : []);
  expect(writeMainLog).toHaveBeenCalledTimes(quits ? 1 : 0);
  await nextTurn();
  expect(quit).toHaveBeenCalledTimes(quits ? 1 : 0);
});

it('quits once, however many failures follow', async () => {
  window.emit('unresponsive');
  window.emit('render-process-gone', { reason: 'killed', exitCode: 9 });
  await nextTurn();
  expect(quit).toHaveBeenCalledOnce();
  expect(writeMainLog).toHaveBeenCalledOnce();
  expect(writeRendererLog).toHaveBeenCalledTimes(2);
});

it.each<[string, keyof WindowEvents, string[]]>([
  ['has crashed', 'render-process-gone', ['reload']],
  ['hangs', 'unresponsive', ['end', 'reload']],
])('loads a page that %s anew while Zelu is needed, but not again and again', async (_, event, expected) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  isNeeded = true;
  const steps: string[] = [];
  const end = { reason: 'crashed', exitCode: 11 };
  window.reload = () => void steps.push('reload');
  window.endPage = () => {
    steps.push('end');
    window.emit('render-process-gone', end);
  };
  const fail = () => window.emit(event as 'render-process-gone', end);
  fail();
  vi.advanceTimersByTime(60_000);
  fail();
  expect(steps).toEqual([...expected, ...expected]);
  vi.advanceTimersByTime(59_000);
  fail();
  await nextTurn();
  expect([steps.length, quit.mock.calls.length]).toEqual([2 * expected.length, 1]);
  vi.useRealTimers();
});

it('names the document within a page that has written to the console', () => {
  const message = { level: 'info', message: 'Hello', line: 3, sourceId: 'about:srcdoc' } as const;
  window.emit('console-message', message);
  window.emit('console-message', { ...message, frameUrl: 'about:srcdoc' });
  const line = ['info', 'Hello', { line: 3, sourceId: 'about:srcdoc', window: 'main' }];
  expect(vi.mocked(writeRendererLog).mock.calls).toEqual([
    line,
    line,
    ['debug', 'console frame', { frameUrl: 'about:srcdoc', window: 'main' }],
  ]);
});
