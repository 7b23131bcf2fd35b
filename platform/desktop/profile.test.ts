import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { heldProfile, prepareProfile, releaseProfile } from './profile.ts';

let directory: string;
let holder: ChildProcess | undefined;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-profile-'));
});
afterEach(() => {
  holder?.kill();
  rmSync(directory, { recursive: true });
});

/** The links of a Chromium that ran under another name of the computer, with the number of this process. */
async function hold(...words: string[]): Promise<void> {
  // Like Chromium, it writes its command line anew, with spaces.
  const code = "process.title = process.argv.slice(1).join(' '); console.log('named'); setInterval(() => {}, 1000)";
  holder = spawn(process.execPath, ['-e', code, '--', ...words], { stdio: ['ignore', 'pipe', 'inherit'] });
  await once(holder.stdout as NodeJS.ReadableStream, 'data');
  symlinkSync(`old-name-${holder.pid}`, join(directory, 'SingletonLock'));
  symlinkSync('/tmp/nowhere/SingletonSocket', join(directory, 'SingletonSocket'));
  symlinkSync('123', join(directory, 'SingletonCookie'));
}

it('keeps a browser from offering translations, also with a profile that is there already, and leaves the rest of that as it is', () => {
  const file = join(directory, 'Default', 'Preferences');
  mkdirSync(join(directory, 'Default'));
  writeFileSync(file, JSON.stringify({ browser: { window_placement: {} }, translate_ignored_count_for_language: { ja: 1 } }));
  prepareProfile(directory);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject({
    browser: { window_placement: {} },
    translate: { enabled: false },
  });
});

it('leaves the profile to a Chromium that lives, and waits for its end', async () => {
  await hold(`--user-data-dir=${directory}`);
  await releaseProfile(directory, 0);
  expect(readdirSync(directory)).toHaveLength(3);
  const released = releaseProfile(directory);
  holder?.kill();
  await released;
  expect(readdirSync(directory)).toEqual([]);
});

it('takes the profile back when another program has got the number of the one that held it', async () => {
  await hold();
  await releaseProfile(directory);
  expect(readdirSync(directory)).toEqual([]);
});

it('waits until its own Chromium holds the profile, not that of another start', async () => {
  await hold('--port=2', `--user-data-dir=${directory}`);
  const isHeldBy = async (word: string) => {
    const start = performance.now();
    await heldProfile(directory, word, 500);
    return performance.now() - start < 400;
  };
  expect([await isHeldBy('--port=1'), await isHeldBy('--port=2')]).toEqual([false, true]);
});
