import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { Recogniser } from './recogniser.ts';

const DEADLY = `
  process.send({ current: undefined });
  process.on('message', ({ sound }) => process.send({ current: sound }, () => process.exit(1)));`;

it.each([
  ['that can not be loaded', "throw new Error('damaged')", 'could not be loaded'],
  ['that hangs while it loads', 'setInterval(() => {}, 1000)', 'could not be loaded'],
  ['that dies of what it hears each time', DEADLY, 'has ended'],
])('tells a recogniser %s from others', async (_, program, message) => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-recogniser-'));
  onTestFinished(() => rmSync(directory, { recursive: true }));
  writeFileSync(join(directory, 'recogniser.cjs'), program);
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const patience = setTimeout(function pass() {
    vi.advanceTimersByTime(500);
    patience.refresh();
  }, 50);
  onTestFinished(() => {
    clearTimeout(patience);
    vi.useRealTimers();
  });
  const hearing = new Recogniser({ program: join(directory, 'recogniser.cjs') }).open(1);
  await expect(hearing.hear(new Uint8Array(2))).rejects.toThrow(message);
  await expect(hearing.finish()).rejects.toThrow(message);
});
