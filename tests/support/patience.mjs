import { Socket } from 'node:net';
import { basename } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

/** Loaded into Zelu's processes of Node where `SHORT_PATIENCE` says so. */

const isPatience = (milliseconds) => milliseconds >= 5000 && milliseconds <= 10_000;
const shorten = (milliseconds) => (isPatience(milliseconds) ? milliseconds / 20 : milliseconds);
const { setTimeout, setInterval, clearInterval } = globalThis;

/** The launcher waits only for those that hang. */
function shortenLauncher() {
  globalThis.setTimeout = (run, delay, ...values) => setTimeout(run, shorten(delay), ...values);
  const { setTimeout: limit } = Socket.prototype;
  Socket.prototype.setTimeout = function (delay, ...values) {
    return limit.call(this, shorten(delay), ...values);
  };
}

/** The main process asks its pages again and again, and a busy one may take a while: a minute passes only when a page hangs. */
function shortenMain() {
  const intervals = new Map();
  globalThis.setInterval = (run, delay, ...values) => {
    const timer = setInterval(run, delay, ...values);
    if (isPatience(delay)) intervals.set(timer, () => run(...values));
    return timer;
  };
  globalThis.clearInterval = (timer) => {
    intervals.delete(timer);
    clearInterval(timer);
  };
  process.on('SIGUSR2', async () => {
    for (let time = 0; time < 6; time++) {
      for (const run of [...intervals.values()]) run();
      await sleep(250);
    }
  });
}

const program = basename(process.argv[1] ?? '');
if (program === 'start.mjs') shortenLauncher();
if (program === 'main.js') shortenMain();
