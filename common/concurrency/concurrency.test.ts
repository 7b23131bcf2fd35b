import { expect, it, vi } from 'vitest';
import { Disposers } from './disposers.ts';
import { Generation } from './generation.ts';
import { Listeners } from './listeners.ts';
import { SerialQueue, SerialQueues } from './serial-queue.ts';
import { SingleFlight } from './single-flight.ts';
import { Slots } from './slots.ts';

it('runs queued operations in order, also behind a failed one', async () => {
  const queue = new SerialQueue();
  const log: number[] = [];
  const first = queue.run(async () => {
    await Promise.resolve();
    log.push(1);
    throw new Error('no');
  });
  const second = queue.run(() => log.push(2));
  await expect(first).rejects.toThrow('no');
  await second;
  expect(log).toEqual([1, 2]);
});

it('lets only operations of one key wait for each other', async () => {
  const queues = new SerialQueues<string>();
  const log: string[] = [];
  let end = () => {};
  const first = queues.run('a', () => new Promise<void>((resolve) => (end = resolve)));
  const second = queues.run('a', () => log.push('a'));
  await queues.run('b', () => log.push('b'));
  expect(log).toEqual(['b']);
  end();
  await Promise.all([first, second]);
  expect(log).toEqual(['b', 'a']);
});

it('runs no more operations at once than there are slots, also after a failed one', async () => {
  const slots = new Slots(2);
  const log: string[] = [];
  const run = (name: string, work: Promise<unknown>) =>
    slots.run(() => {
      log.push(name);
      return work;
    });
  let end = () => {};
  const runs = [run('long', new Promise<void>((resolve) => (end = resolve))), run('failing', Promise.reject(new Error('no')))];
  const later = [run('third', Promise.resolve()), run('fourth', new Promise(() => {})), run('fifth', Promise.resolve())];
  expect(log).toEqual(['long', 'failing']);
  await expect(runs[1]).rejects.toThrow('no');
  await later[0];
  await Promise.resolve();
  expect(log).toEqual(['long', 'failing', 'third', 'fourth']);
  end();
  await later[2];
  expect(log).toHaveLength(5);
});

it('shares a run while it is pending, and starts a new one afterwards', async () => {
  const flight = new SingleFlight<number>();
  const operation = vi.fn(async () => operation.mock.calls.length);
  expect(await Promise.all([flight.run(operation), flight.run(operation)])).toEqual([1, 1]);
  expect(await flight.run(operation)).toBe(2);
});

it('calls every listener, also behind a failing one and twice where it was added twice', () => {
  const failures: unknown[] = [];
  const listeners = new Listeners<[number]>((failure) => failures.push(failure));
  const listener = vi.fn();
  listeners.add(() => {
    throw new Error('no');
  });
  listeners.add(listener);
  const remove = listeners.add(listener);
  listeners.emit(1);
  remove();
  remove();
  listeners.emit(2);
  expect(listener.mock.calls).toEqual([[1], [1], [2]]);
  expect(failures).toHaveLength(2);
});

it('disposes everything once, and late comers at once', () => {
  const disposers = new Disposers();
  const log: string[] = [];
  disposers.add(() => log.push('first'));
  disposers.add(() => {
    throw new Error('no');
  });
  disposers.add(() => log.push('last'));
  expect(() => disposers.dispose()).toThrow(AggregateError);
  disposers.dispose();
  disposers.add(() => log.push('late'));
  expect(log).toEqual(['last', 'first', 'late']);
});

it('knows which work is current', () => {
  const generation = new Generation();
  const first = generation.next();
  const second = generation.next();
  expect([first(), second()]).toEqual([false, true]);
});
