import { readFileSync } from 'node:fs';

/**
 * Lets a week pass in a minute: each process of Node that loads this first takes the date from a file, which says how many milliseconds
 * it differs from the real one. Timers keep to the real time.
 */

export const realNow = Date.now;

/** Also for pages, which get it as text. */
export function shiftDate() {
  const RealDate = Date;
  const now = () => RealDate.now() + (globalThis.dateShift ?? 0);
  globalThis.Date = new Proxy(RealDate, {
    construct: (target, values, made) => Reflect.construct(target, values.length > 0 ? values : [now()], made),
    apply: () => new RealDate(now()).toString(),
    get: (target, name) => (name === 'now' ? now : Reflect.get(target, name)),
  });
}

const { PICTURES_CLOCK: file } = process.env;
if (file) {
  const read = () => {
    globalThis.dateShift = Number(readFileSync(file, 'utf8'));
  };
  read();
  shiftDate();
  setInterval(read, 50).unref();
}
