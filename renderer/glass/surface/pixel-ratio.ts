import type { Disposer } from '../../../common/concurrency/disposers.ts';

/** Tells of each move to a screen with finer or coarser pixels. */
export function onPixelRatioChange(listener: () => void): Disposer {
  const listening = new AbortController();
  const wait = () =>
    matchMedia(`(resolution: ${devicePixelRatio}dppx)`).addEventListener(
      'change',
      () => {
        wait();
        listener();
      },
      { once: true, signal: listening.signal },
    );
  wait();
  return () => listening.abort();
}
