import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, truncateSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { capChromiumLog, limitLogBytes, pruneDiagnosticLogs, RETENTION_MS } from './log-retention.ts';

const now = Date.parse('2025-03-10T05:00:00.000Z');
const uuid = '5f3c1f1e-0000-4000-8000-1234567890ab';
let directory: string;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-logs-'));
});
afterEach(() => rmSync(directory, { recursive: true }));

const write = (name: string, text: string) => writeFileSync(join(directory, name), text);
const read = (name: string) => readFileSync(join(directory, name), 'utf8');
const names = () => readdirSync(directory).sort();

const old = '2025-03-03T05:00:00.000Z INFO old\n  at old\n';
const fresh = '2025-03-03T05:00:00.001Z ERROR fresh\n2025-03-03T04:00:00Z and no level\n';

it('deletes what is older than a week, entry by entry on the last day', async () => {
  const kept = [`chromium-2025-03-02-${uuid}.log`, `zelu-main-2025-03-04-${uuid}.log`, 'notes.txt', 'zelu-main-2025-03-02-own.log'];
  const deleted = ['zelu-main-2025-03-02.log', `chromium-2025-03-03-${uuid}.log`, 'zelu-main.log.1'];
  for (const name of [...kept, ...deleted]) write(name, old);
  write('sdk-2025-03-03.log', `before any entry\n${old}${fresh}${old}${fresh}`);
  write('zelu-renderer.log', fresh.replaceAll('\n', '\r\n'));
  write(`zelu-main-2025-03-03-${uuid}.log`, '');
  mkdirSync(join(directory, 'sdk-2025-03-01.log'));
  symlinkSync(join(directory, 'notes.txt'), join(directory, 'sdk-2025-03-02.log'));

  await pruneDiagnosticLogs(directory, now, kept[0]);
  expect(names()).toEqual([...kept, 'sdk-2025-03-01.log', 'sdk-2025-03-02.log', 'sdk-2025-03-03.log', 'zelu-renderer.log'].sort());
  expect(read('sdk-2025-03-03.log')).toBe(fresh + fresh);
  // Nothing was dropped here, so not even the line ends have changed.
  expect(read('zelu-renderer.log')).toBe(fresh.replaceAll('\n', '\r\n'));
});

it('prunes lines that lie on the border of what is read at once', async () => {
  const long = `2025-03-03T06:00:00.000Z INFO ${'é'.repeat(100_000)}\r\n`;
  write('sdk-2025-03-03.log', old + long + long);
  await pruneDiagnosticLogs(directory, now);
  expect(read('sdk-2025-03-03.log')).toBe((long + long).replaceAll('\r', ''));
});

it.each([
  ['keeps a short one', 5 * 2 ** 20 - 1, now - RETENTION_MS + 1, false],
  ['empties a full one', 5 * 2 ** 20, now, true],
  ['empties an old one', 10, now - RETENTION_MS, true],
])('%s of Chromium’s logs', async (_, size, openedAt, isEmptied) => {
  write('chromium', '');
  truncateSync(join(directory, 'chromium'), size);
  expect(await capChromiumLog(join(directory, 'chromium'), openedAt, now)).toBe(isEmptied);
  expect(read('chromium').length).toBe(isEmptied ? 0 : size);
  expect(await capChromiumLog(join(directory, 'missing'), 0, now)).toBe(false);
});

it('deletes the oldest logs when all together are too long, but none that is being written', async () => {
  const files = ['zelu-main-a', 'zelu-renderer-b', 'zelu-main-c', 'zelu-renderer-d', 'sdk-e'];
  for (const [age, name] of files.entries()) {
    write(name, '0123456789');
    utimesSync(join(directory, name), age, age);
  }
  await limitLogBytes(directory, ['zelu-main-a'], 25);
  expect(names()).toEqual(['sdk-e', 'zelu-main-a', 'zelu-renderer-d']);
});
