import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { OnboardingPermissionSnapshot } from '../../common/permissions.ts';
import { OnboardingProbeWatch } from './onboarding-watch.ts';

const NOTHING = { accessibility: false, fullDiskAccess: false, screenRecording: false, systemAudio: false, systemAudioSupported: true };

let now: OnboardingPermissionSnapshot;
let pushed: OnboardingPermissionSnapshot[];
const probe = vi.fn(async () => now);
let watch: OnboardingProbeWatch;

beforeEach(() => {
  vi.useFakeTimers();
  probe.mockReset().mockImplementation(async () => now);
  now = NOTHING;
  pushed = [];
  watch = new OnboardingProbeWatch({ probe, push: (snapshot) => pushed.push(snapshot) });
});
afterEach(() => void vi.useRealTimers());

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

it('pushes what changes, and nothing that is known or says nothing new', async () => {
  expect(await watch.watch(1)).toBe(NOTHING);
  await pass(2);
  now = { ...NOTHING, systemAudioSupported: false };
  await pass(1);
  expect(pushed).toEqual([]);
  now = { ...NOTHING, accessibility: true };
  await pass(3);
  expect(pushed).toEqual([now]);
});

it('tells who watches already what a new watch finds changed', async () => {
  await watch.watch(1);
  now = { ...NOTHING, accessibility: true };
  await watch.watch(2);
  await pass(2);
  expect(pushed).toEqual([now]);
});

it('looks as long as any watch of any page is open', async () => {
  await watch.watch(1);
  await watch.watch(1);
  await watch.watch(2);
  for (const page of [1, 2]) watch.unwatch(page);
  probe.mockClear();
  await pass(2);
  expect(probe).toHaveBeenCalledTimes(2);
  watch.unwatch(1);
  await pass(2);
  expect(probe).toHaveBeenCalledTimes(2);
});

it('waits for a slow look, forgets one that comes late, and survives one that fails', async () => {
  await watch.watch(1);
  let answer: (snapshot: OnboardingPermissionSnapshot) => void = () => {};
  probe.mockRejectedValueOnce(new Error('Gone')).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  probe.mockClear();
  await pass(5);
  expect(probe).toHaveBeenCalledTimes(2);
  watch.dispose();
  answer({ ...NOTHING, accessibility: true });
  await pass(2);
  expect([pushed, probe.mock.calls.length]).toEqual([[], 2]);
});

it('keeps no watch whose first look has failed', async () => {
  probe.mockRejectedValueOnce(new Error('Gone'));
  await expect(watch.watch(1)).rejects.toThrow('Gone');
  await pass(2);
  expect(probe).toHaveBeenCalledTimes(1);
});
