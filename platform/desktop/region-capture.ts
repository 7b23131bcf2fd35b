import { Disposers } from '../../common/disposers.ts';
import type { Desktop, Display, RegionCaptureLabels } from './api.ts';
import { BLANK_PATH, type RegionCaptureWords, type ScreenPicture } from './page/protocol.ts';

let nextId = 1;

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
  return chosen;
}
