import { later } from '../rows.ts';

export const quickCapture = {
  quickCapture: { pickFiles: later.request() },
  screenshot: { captureInteractive: later.request() },
};
