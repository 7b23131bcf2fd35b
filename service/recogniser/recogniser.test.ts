import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { Recogniser } from './recogniser.ts';
import { READY } from './recogniser-process.ts';

it.each([
  ['that can not be loaded', "throw new Error('damaged')", 'could not be loaded'],
  ['that dies of what it hears', `process.on('message', () => process.exit(1)); process.send('${READY}')`, 'has ended'],
  ['that hangs', `process.on('message', () => {}); process.send('${READY}')`, 'has ended'],
])('tells a recogniser %s from others', async (_, program, message) => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-recogniser-'));
  onTestFinished(() => rmSync(directory, { recursive: true }));
  writeFileSync(join(directory, 'recogniser.cjs'), program);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const hearing = new Recogniser({ program: join(directory, 'recogniser.cjs') }).open(1);
  const heard = hearing.hear(new Uint8Array(2));
  const patience = setInterval(() => vi.advanceTimersByTime(10_000), 100);
  onTestFinished(() => clearInterval(patience));
  await expect(heard).rejects.toThrow(message);
  await expect(hearing.finish()).rejects.toThrow(message);
});
