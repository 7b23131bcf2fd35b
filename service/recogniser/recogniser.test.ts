import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { Recogniser } from './recogniser.ts';
import { READY } from './recogniser-process.ts';

it.each([
  ['that can not be loaded', "throw new Error('damaged')", 'could not be loaded'],
  ['that dies of what it hears', `process.on('message', () => process.exit(1)); process.send('${READY}')`, 'has ended'],
])('tells a recogniser %s from others', async (_, program, message) => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-recogniser-'));
  onTestFinished(() => rmSync(directory, { recursive: true }));
  writeFileSync(join(directory, 'recogniser.cjs'), program);
  const hearing = new Recogniser({ program: join(directory, 'recogniser.cjs') }).open(1);
  await expect(hearing.hear(new Uint8Array(2))).rejects.toThrow(message);
  await expect(hearing.finish()).rejects.toThrow(message);
});
