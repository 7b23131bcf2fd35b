import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { forgetProfile, heldProfile, prepareProfile, releaseProfile } from './profile.ts';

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

/** Writes into the profile, and answers what of that is still there. */
function fill(...paths: string[]): () => string[] {
  for (const path of paths) {
    mkdirSync(dirname(join(directory, path)), { recursive: true });
    writeFileSync(join(directory, path), '{}');
  }
  return () => paths.filter((path) => existsSync(join(directory, path)));
}

it('makes an older profile one for an application, without what that had cached, and leaves the rest as it is', () => {
  const left = fill('Default/Preferences', 'Default/Cache/data', 'Default/Sessions/tabs', 'Default/Local Storage/log');
  const file = join(directory, 'Default', 'Preferences');
  writeFileSync(file, JSON.stringify({ browser: { window_placement: {} }, translate_ignored_count_for_language: { ja: 1 } }));
  prepareProfile(directory);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject({
    browser: { window_placement: {} },
    translate: { enabled: false },
  });
  expect(left()).toEqual(['Default/Preferences', 'Default/Local Storage/log']);

  const leftLater = fill('Default/Cache/data', 'Default/Sessions/tabs');
  prepareProfile(directory);
  expect(leftLater()).toEqual(['Default/Cache/data']);
});

it('begins anew after a profile that is to be forgotten, with the crashes of its pages, unless that was taken back', () => {
  const profile = join(directory, 'Chromium');
  const left = fill('Chromium/Default/Local Storage/log', 'Crashes/pending/page.dmp', 'zelu-preference.json');
  prepareProfile(profile);
  forgetProfile(profile)();
  prepareProfile(profile);
  expect(left()).toHaveLength(3);
  forgetProfile(profile);
  // This one hasn't asked for it.
  forgetProfile(profile)();
  prepareProfile(profile);
  expect([left(), readdirSync(directory)]).toEqual([['zelu-preference.json'], ['Chromium', 'zelu-preference.json']]);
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
