import { captureRendererException } from '../analytics/analytics.ts';
import { notify } from '../ui/notices/notify.ts';

/** Waits for what the user has asked for, and tells them when it fails. */
export async function reportFailure(request: Promise<unknown> | undefined, message: string, errorOrigin: string): Promise<void> {
  try {
    await request;
  } catch (failure) {
    captureRendererException(failure, { error_origin: errorOrigin });
    notify.error(message);
  }
}
