import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { releaseProfile } from './profile.ts';

let directory: string;
let holder: ChildProcess;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-profile-'));
});
afterEach(() => {
  holder.kill();
  rmSync(directory, { recursive: true });
});

/** The links of a Chromium that ran under another name of the computer, with the number of this process. */
async function hold(...words: string[]): Promise<void> {
  holder = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)', '--', ...words]);
  await once(holder, 'spawn');
  symlinkSync(`old-name-${holder.pid}`, join(directory, 'SingletonLock'));
  symlinkSync('/tmp/nowhere/SingletonSocket', join(directory, 'SingletonSocket'));
  symlinkSync('123', join(directory, 'SingletonCookie'));
}

it('leaves the profile to a Chromium that lives, and waits for its end', async () => {
  await hold(`--user-data-dir=${directory}`);
  await releaseProfile(directory, 0);
  expect(readdirSync(directory)).toHaveLength(3);
  const released = releaseProfile(directory);
  holder.kill();
  await released;
  expect(readdirSync(directory)).toEqual([]);
});

it('takes the profile back when another program has got the number of the one that held it', async () => {
  await hold();
  await releaseProfile(directory);
  expect(readdirSync(directory)).toEqual([]);
});
