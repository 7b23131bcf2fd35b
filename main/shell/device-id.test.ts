import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { getOrCreateDeviceId } from './device-id.ts';

let directory: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-device-'));
});
afterEach(() => rmSync(directory, { recursive: true }));

const VERSION_4 = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

it('creates one identifier for good, in place of what is none', () => {
  writeFileSync(join(directory, 'zelu-device-id'), 'c232ab00-9414-11ec-b3c8-9f68deced846');
  const created = getOrCreateDeviceId(directory);
  expect(created).toMatch(VERSION_4);
  expect(getOrCreateDeviceId(directory)).toBe(created);
});

it('takes over a stored one as it is written', () => {
  const stored = 'C232AB00-9414-41EC-B3C8-9F68DECED846';
  writeFileSync(join(directory, 'zelu-device-id'), `${stored}\n`);
  expect(getOrCreateDeviceId(directory)).toBe(stored);
});
