/*
 * Runs scripted clicks on one to-do through CheckWrites and compares the calls it makes with an
 * expected text. The two callbacks hand out promises that the test resolves by hand, so a case
 * decides when a write is answered and when the list has been read.
 */
import { expect, it } from 'vitest';
import { CheckWrites } from './check-writes.ts';

type Step = 'tick' | 'untick' | 'accept' | 'refuse' | 'settle';

/** What happens to one to-do, and what is sent and settled by then. A "*" says that it is still busy. */
it.each<[string, Step[], string]>([
  ['one click', ['tick', 'accept', 'settle'], 'send true, settle true'],
  ['clicks that end where they began', ['tick', 'untick', 'tick', 'accept', 'settle'], 'send true, settle true'],
  ['the last of several clicks', ['tick', 'untick', 'tick', 'untick', 'accept', 'accept', 'settle'], 'send true, send false, settle false'],
  ['a refusal, which ends all that was asked for', ['tick', 'untick', 'refuse', 'settle'], 'send true, give up'],
  ['a click while the list is read', ['tick', 'accept', 'untick', 'settle'], 'send true, settle true, send false *'],
  ['both of them', ['tick', 'accept', 'untick', 'settle', 'accept', 'settle'], 'send true, settle true, send false, settle false'],
])('sends %s', async (_, steps, expected) => {
  const log: string[] = [];
  // Resolvers of the unanswered writes, oldest first. Accepting or refusing takes the front one.
  const writes: ((isAccepted: boolean) => void)[] = [];
  const readings: (() => void)[] = [];
  const checks = new CheckWrites({
    write(id, completed) {
      log.push(`send ${completed}`);
      expect(id).toBe('1');
      return new Promise((resolve) => writes.push(resolve));
    },
    settle(_id, completed, isAccepted) {
      log.push(isAccepted ? `settle ${completed}` : 'give up');
      return new Promise<void>((resolve) => readings.push(resolve));
    },
  });
  const take: Record<Step, () => unknown> = {
    tick: () => checks.submit('1', true),
    untick: () => checks.submit('1', false),
    accept: () => writes.shift()?.(true),
    refuse: () => writes.shift()?.(false),
    settle: () => readings.shift()?.(),
  };
  for (const step of steps) {
    // Not awaited: the promise of submit ends only after later steps have answered the write and
    // the reading, so waiting here would hang.
    void take[step]();
    // A timer runs after the queued promise callbacks, so the next write or reading has been asked
    // for before the next step.
    await new Promise((resolve) => setTimeout(resolve));
  }
  expect(log.join(', ') + (checks.getSnapshot().has('1') ? ' *' : '')).toBe(expected);
});
