import { message, optional, plain, string, uint32 } from './messages.ts';
import { call, service } from './service.ts';
import { UploadQuickCaptureRequest, UploadQuickCaptureResponse } from './services/timeline.ts';

/** How the native runtime makes a capture of a file that it has handed to the service in parts. */

const StoreCaptureRequest = message('StoreCaptureRequest', {
  /** The name of the upload. The same one makes the same capture, however often it is asked for. */
  upload: plain(1, string),
  size: plain(2, uint32),
  /** Without its content. */
  capture: optional(3, UploadQuickCaptureRequest),
});

export const CaptureIntake = service(1005, 'CaptureIntake', { store: call(1, StoreCaptureRequest, UploadQuickCaptureResponse) });
