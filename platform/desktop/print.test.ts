import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { printToPdf } from './print.ts';

it('gives up on a Chromium that hangs', async () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-hanging-'));
  const chromium = join(directory, 'chromium');
  writeFileSync(chromium, '#!/bin/sh\nexec sleep 600');
  chmodSync(chromium, 0o755);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    vi.useRealTimers();
    rmSync(directory, { recursive: true });
  });
  let failure: unknown;
  printToPdf(chromium, '<p>Hello</p>')
    .next()
    .catch((reason: unknown) => {
      failure = reason;
    });
  while (!failure) {
    vi.advanceTimersByTime(60_000);
    await new Promise(setImmediate);
  }
  expect(failure).toBeInstanceOf(Error);
});
