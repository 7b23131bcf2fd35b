import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { appEdition } from './identity.ts';
import { remoteDebuggingSwitches, shouldLaunchInactive, updateFeedUrl } from './launch-settings.ts';

const directory = mkdtempSync(join(tmpdir(), 'zelu-packaged-'));
afterAll(() => rmSync(directory, { recursive: true }));

it.each([
  [true, ' dev \n', 'dev'],
  [true, 'Dev', 'production'],
  [true, '', 'production'],
  [false, 'production', 'dev'],
])('packaged %s with the edition file %j is the edition %s', (packaged, text, edition) => {
  writeFileSync(join(directory, 'app-edition.txt'), text);
  expect(appEdition(packaged, directory)).toBe(edition);
});

it('takes the update address of the launch before the packaged one, and refuses what is no address', () => {
  expect(updateFeedUrl({}, directory)).toBeUndefined();
  writeFileSync(join(directory, 'update-feed-url.txt'), 'https://updates.zelu.example/\n');
  expect(updateFeedUrl({ ZELU_UPDATE_FEED_URL: ' ' }, directory)).toBe('https://updates.zelu.example/');
  expect(updateFeedUrl({ ZELU_UPDATE_FEED_URL: 'https://other.example/' }, directory)).toBe('https://other.example/');
  expect(() => updateFeedUrl({ ZELU_UPDATE_FEED_URL: 'foo' }, directory)).toThrow(
    'ZELU_UPDATE_FEED_URL is set but is not a valid URL: "foo"',
  );
});

it('opens a debugging port in development only, and only on this machine', () => {
  const local = '--remote-debugging-address=127.0.0.1';
  expect(remoteDebuggingSwitches({}, false)).toEqual(['--remote-debugging-port=9222', local]);
  expect(remoteDebuggingSwitches({ ZELU_DEV_REMOTE_DEBUG_PORT: '9333' }, false)).toEqual(['--remote-debugging-port=9333', local]);
  expect(remoteDebuggingSwitches({ ZELU_DEV_REMOTE_DEBUG_PORT: 'off' }, false)).toEqual([]);
  expect(remoteDebuggingSwitches({ ZELU_DEV_REMOTE_DEBUG_PORT: '9333' }, true)).toEqual([]);
});

it('switches only on "1"', () => {
  expect([shouldLaunchInactive({ ZELU_LAUNCH_INACTIVE: 'true' }), shouldLaunchInactive({ ZELU_LAUNCH_INACTIVE: '1' })]).toEqual([
    false,
    true,
  ]);
});
