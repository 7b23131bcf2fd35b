import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DiagnosticLogWriter } from './diagnostic-log.ts';

let directory: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-logs-'));
});
afterEach(() => rmSync(directory, { recursive: true }));

const names = () => readdirSync(directory).sort();
const contents = () => names().map((name) => readFileSync(join(directory, name), 'utf8'));
const fail = (failure: unknown) => {
  throw failure;
};

it('begins a new file with each day, and before one grows too long', () => {
  const writer = new DiagnosticLogWriter(directory, 'zelu-main', fail, 10);
  const today = Date.parse('2025-03-03T23:59:59.999Z');
  const lines = ['ééé\n', 'ab\n', 'c\n', 'far too long\n', 'd\n'];
  for (const line of lines) writer.write(line, today);
  writer.write('e\n', today + 1);
  writer.close();
  expect(contents().sort()).toEqual(['ééé\nab\n', 'c\n', 'far too long\n', 'd\n', 'e\n'].sort());
  expect(names().filter((name) => /^zelu-main-2025-03-03-[0-9a-f-]{36}\.log$/.test(name))).toHaveLength(4);
  expect(names().filter((name) => name.startsWith('zelu-main-2025-03-04-'))).toHaveLength(1);
  expect(statSync(join(directory, names()[0] as string)).mode & 0o777).toBe(0o600);
});

it('writes time, level, message and metadata', async () => {
  const writer = new DiagnosticLogWriter(directory, 'zelu-main', fail);
  writer.log('warn', 'two\nlines', { window: 'main', missing: undefined, code: -3 });
  writer.log('info', 'plain', {});
  await vi.waitFor(() =>
    expect(contents()[0]).toMatch(/^\d{4}-\d\d-\d\dT[\d:]{8}\.\d{3}Z WARN two\nlines \{"window":"main","code":-3\}\n\S{24} INFO plain\n$/),
  );
});

it('falls silent when its file fails, and says so once', () => {
  const failures: unknown[] = [];
  writeFileSync(join(directory, 'file'), '');
  const writer = new DiagnosticLogWriter(join(directory, 'file'), 'zelu-main', (failure) => failures.push(failure));
  writer.log('info', 'one');
  writer.log('info', 'two');
  writer.close();
  expect(failures).toMatchObject([{ code: 'EEXIST' }]);
});
