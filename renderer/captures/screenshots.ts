import { sleep } from '../../common/time.ts';
import type { CaptureFile } from './picked-files.ts';

const LONGEST_FADE_MS = 1000;
const PAINT_MS = 50;

/** The menu that was just used fades out, and would be in the picture. */
export async function menusGone(): Promise<void> {
  const end = Date.now() + LONGEST_FADE_MS;
  while (document.querySelector('[data-zelu-action-menu-content]') && Date.now() < end) await sleep(PAINT_MS);
  await sleep(PAINT_MS);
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
