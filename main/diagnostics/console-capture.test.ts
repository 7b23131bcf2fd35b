import { afterEach, expect, it, vi } from 'vitest';
import { installConsoleCapture } from './console-capture.ts';
import { plainConsole } from './plain-console.ts';

const before = { ...console };
afterEach(() => {
  Object.assign(console, before);
  vi.restoreAllMocks();
});

it('logs what is printed, and what nobody has caught', () => {
  const printed = (['warn', 'error'] as const).map((name) => vi.spyOn(plainConsole, name).mockImplementation(() => {}));
  const on = vi.spyOn(process, 'on').mockReturnThis();
  const write = vi.fn();
  installConsoleCapture(write);
  installConsoleCapture(write);

  const record = { list: Array(60).fill(0), a: { b: { c: { d: 'deep' } } } };
  console.warn('100%s', record, 7);
  const [[level, line]] = write.mock.calls as [[string, string]];
  expect([level, line.slice(0, 6), line.slice(-2)]).toEqual(['warn', '100%s ', ' 7']);
  expect(line).toContain("{ d: 'deep' }");
  expect(line).toContain('10 more items');

  // The terminal has been closed: an error that nobody catches would be printed there, and fail again for ever.
  for (const output of [process.stdout, process.stderr]) output.emit('error', new Error('EPIPE'));

  for (const [, fail] of on.mock.calls) fail(new Error(' Nobody '));
  expect(write.mock.calls.slice(1)).toEqual([
    ['error', 'uncaught exception', { error: 'Nobody' }],
    ['error', 'unhandled rejection', { reason: 'Nobody' }],
  ]);
  expect(printed.map(({ mock }) => mock.calls.length)).toEqual([1, 2]);
});
