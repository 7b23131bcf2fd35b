import { sleep } from '../../common/time.ts';
import type { CaptureFile } from './picked-files.ts';

const LOOK_MS = 50;
const PATIENCE_MS = 500;

/** Waits until the menu in which the user chose the screenshot has left the screen. It would cover a part of the picture. */
export async function menuGone(): Promise<void> {
  const end = performance.now() + PATIENCE_MS;
  // It is still open when its row is chosen.
  do await sleep(LOOK_MS);
  while (document.querySelector('[role="menu"]') && performance.now() < end);
  // The screen follows the page a little later.
  await sleep(LOOK_MS);
}

export const screenshotFile = (png: Uint8Array<ArrayBuffer>, time: Date): CaptureFile => ({
  blob: new Blob([png], { type: 'image/png' }),
  fileName: screenshotFileName(time),
  captureType: 'photo',
});

/** "Screenshot 2026-03-05 14.07.09.png", by the user's own clock. */
export function screenshotFileName(time: Date): string {
  const local = new Date(time.getTime() - time.getTimezoneOffset() * 60_000).toISOString();
  return `Screenshot ${local.slice(0, 10)} ${local.slice(11, 19).replaceAll(':', '.')}.png`;
}
