import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { HangWatch } from './hang-watch.ts';

let answers: (() => void)[];
let hangs: number;
let watch: HangWatch;

beforeEach(() => {
  vi.useFakeTimers();
  answers = [];
  hangs = 0;
  watch = new HangWatch(
    () => new Promise<void>((resolve) => answers.push(resolve)),
    () => hangs++,
  );
  watch.start();
});
afterEach(() => vi.useRealTimers());

const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000);

it('reports a page once when it has not answered for 30 seconds, and again after it had answered', async () => {
  await seconds(39);
  expect(hangs).toBe(0);
  await seconds(1);
  expect(hangs).toBe(1);
  await seconds(600);
  expect([hangs, answers.length]).toEqual([1, 1]);
  answers[0]?.();
  await seconds(40);
  expect(hangs).toBe(2);
});

it('waits while a dialog is open', async () => {
  await seconds(30);
  watch.isDialogOpen = true;
  await seconds(600);
  watch.isDialogOpen = false;
  await seconds(20);
  expect(hangs).toBe(0);
});

it('expects nothing from a page that has ended', async () => {
  await seconds(30);
  watch.stop();
  await seconds(600);
  watch.start();
  await seconds(30);
  expect(hangs).toBe(0);
});
