import { Disposers } from '../../common/concurrency/disposers.ts';
import { sleep } from '../../common/time.ts';
import type { Desktop, DesktopWindow, Display, RegionCaptureLabels } from './api.ts';
import { BLANK_PATH, type RegionCaptureWords, type ScreenPicture } from './page/protocol.ts';

let nextId = 1;

/** A desktop may keep a window from getting the focus. */
const FOCUS_PATIENCE_MS = 1000;

/**
 * Covers a display with a still picture of it, on which the user chooses a part. Resolves with that part as a PNG file, or with
 * nothing however else the window ends.
 */
export async function captureRegion(
  desktop: Desktop,
  bridgeScript: string,
  { bounds }: Display,
  picture: ScreenPicture,
  labels: RegionCaptureLabels,
): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const channel = `region-capture-${nextId++}`;
  const scriptArguments: RegionCaptureWords = [channel, JSON.stringify(labels)];
  const former = desktop.windows.find(({ isFocused }) => isFocused);
  const window = desktop.openWindow({
    path: BLANK_PATH,
    bridgeScript,
    scriptArguments,
    title: labels.title,
    bounds,
    backgroundColor: '#000000',
  });
  const close = () => window.destroy();
  let chosen: Uint8Array<ArrayBuffer> | undefined;
  const disposers = new Disposers();
  disposers.add(desktop.handle(`${channel}.picture`, () => picture));
  disposers.add(desktop.handle(`${channel}.cancel`, close));
  disposers.add(
    desktop.handle(`${channel}.confirm`, (png: Uint8Array<ArrayBuffer>) => {
      chosen = png;
      close();
    }),
  );
  window.once('ready-to-show', () => {
    window.setFullScreen(true);
    window.focus();
  });
  // Nobody could close what is left of it.
  window.once('render-process-gone', close);
  window.once('did-fail-load', close);
  await new Promise<void>((resolve) => window.once('closed', resolve));
  disposers.dispose();
  if (former) await giveFocusTo(former);
  return chosen;
}

/** Until then, the user would seem to have left for another program. */
async function giveFocusTo(window: DesktopWindow): Promise<void> {
  if (window.isDestroyed || window.isFocused) return;
  const hasFocus = new Promise<void>((resolve) => window.once('focus', resolve));
  window.focus();
  await Promise.race([hasFocus, sleep(FOCUS_PATIENCE_MS)]);
}
