import type { BridgeFailure } from '../../common/bridge-result.ts';
import type { CaptureFile } from './picked-files.ts';

interface ScreenshotRequests {
  /** Lets the user choose a part of the screen. */
  captureInteractive(): Promise<{ readonly ok: true; readonly png: Uint8Array<ArrayBuffer> } | BridgeFailure>;
}

/** Nothing where the application can take no screenshots. */
export const screenshotRequests = () => (window.zelu as { readonly screenshot?: ScreenshotRequests } | undefined)?.screenshot;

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
