import { expect, it, vi } from 'vitest';
import type { ScreenshotResult } from '../../common/screenshot.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { registerScreenshotIpc } from './screenshots.ts';

function register(captureRegion: () => Promise<Uint8Array<ArrayBuffer> | undefined>) {
  let capture: () => Promise<ScreenshotResult> = () => Promise.reject();
  const handle = (_: string, handler: typeof capture) => (capture = handler);
  registerScreenshotIpc({ handle } as unknown as RequestRegistry, { captureRegion });
  return () => capture();
}

it('answers every end of a capture, and takes the next one after each', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const png = Uint8Array.of(1);
  const ends = [async () => png, async () => undefined, () => Promise.reject(new Error('no screen')), async () => png];
  const capture = register(() => (ends.shift() as (typeof ends)[number])());
  expect([await capture(), await capture(), await capture(), await capture()]).toEqual([
    { ok: true, png },
    { ok: false, reason: 'cancelled' },
    { ok: false, reason: 'failed' },
    { ok: true, png },
  ]);
});

it('is busy while the user chooses', async () => {
  let choose = (_: undefined) => {};
  const capture = register(() => new Promise((resolve) => (choose = resolve)));
  const first = capture();
  expect(await capture()).toEqual({ ok: false, reason: 'busy' });
  await vi.waitFor(() => {
    choose(undefined);
    return first;
  });
  expect(await first).toEqual({ ok: false, reason: 'cancelled' });
});
