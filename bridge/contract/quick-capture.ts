import type { PickKind, PickResult } from '../../common/quick-capture.ts';
import type { ScreenshotResult } from '../../common/screenshot.ts';
import { request } from '../rows.ts';

export const quickCapture = {
  /** Lets the user choose files. It answers no failure: a cancelled choice gives an empty list. */
  quickCapture: { pickFiles: request<(kind: PickKind) => PickResult>() },
  /** The user chooses a part of the screen. It never rejects. */
  screenshot: { captureInteractive: request<() => ScreenshotResult>() },
};
