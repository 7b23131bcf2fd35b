import { i18n } from '../../common/i18n/i18n.ts';
import { createLogger } from '../../common/logger.ts';
import type { ScreenshotResult } from '../../common/screenshot.ts';
import type { Desktop, RegionCaptureLabels } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { checkScreenRecordingPermission } from '../permissions/screen-recording.ts';

const logger = createLogger('screenshots');

/** Lets pages ask the user for a part of the screen, one at a time. `aroundCapture` can take out of the picture what doesn't belong there. */
export function registerScreenshotIpc(
  requests: RequestRegistry,
  desktop: Pick<Desktop, 'captureRegion'>,
  aroundCapture = <T>(capture: () => Promise<T>): Promise<T> => capture(),
): void {
  let isBusy = false;
  requests.handle('screenshot.captureInteractive', async (): Promise<ScreenshotResult> => {
    if (isBusy) return { ok: false, reason: 'busy' };
    isBusy = true;
    try {
      const permission = await checkScreenRecordingPermission('use');
      if (permission !== 'granted') return { ok: false, reason: permission === 'denied' ? 'permission-denied' : 'failed' };
      const png = await aroundCapture(() => desktop.captureRegion(overlayLang()));
      return png ? { ok: true, png } : { ok: false, reason: 'cancelled' };
    } catch (failure) {
      logger.warn('The screen could not be captured:', failure);
      return { ok: false, reason: 'failed' };
    } finally {
      isBusy = false;
    }
  });
}

const overlayLang = (): RegionCaptureLabels => ({
  title: i18n.t('chat.quickCapture.menu.takeScreenshot'),
  ok: i18n.t('screenshot.overlay.ok'),
  cancel: i18n.t('screenshot.overlay.cancel'),
  undo: i18n.t('screenshot.overlay.undo'),
  mosaic: i18n.t('screenshot.overlay.mosaic'),
  brush: i18n.t('screenshot.overlay.brush'),
  rectangle: i18n.t('screenshot.overlay.rectangle'),
});
