import type { PickKind, PickResult } from '../../common/quick-capture.ts';
import { later, request } from '../rows.ts';

export const quickCapture = {
  /** Lets the user choose files. It answers no failure: who chooses nothing gets none. */
  quickCapture: { pickFiles: request<(kind: PickKind) => PickResult>() },
  screenshot: { captureInteractive: later.request() },
};
