import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Hearing } from '../recogniser/hearing.ts';
import { KeptHearings } from './kept-hearings.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function prepare(finish: () => Promise<unknown> = async () => {}) {
  const opened: { hasEnded: boolean; finish: typeof finish; close: ReturnType<typeof vi.fn> }[] = [];
  const open = () => {
    const hearing = { hasEnded: false, finish, close: vi.fn() };
    opened.push(hearing);
    return hearing as unknown as Hearing;
  };
  return { opened, hearings: new KeptHearings({ open }) };
}

it('goes on with the last recogniser, unless that has died meanwhile', async () => {
  const { opened, hearings } = prepare();
  await hearings.giveBack(1, hearings.take(1));
  const kept = hearings.take(1);
  expect(opened).toHaveLength(1);
  await hearings.giveBack(1, kept);
  opened[0]!.hasEnded = true;
  expect(hearings.take(1)).not.toBe(kept);
});

it('ends one that hangs', async () => {
  const { opened, hearings } = prepare(() => new Promise(() => {}));
  void hearings.giveBack(1, hearings.take(1));
  await vi.advanceTimersByTimeAsync(15_000);
  expect(opened[0]!.close).toHaveBeenCalled();
});
