import { createLogger } from '../../common/logger.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';

const logger = createLogger('external-url');

/** Schemes whose programs only show or write something; any other may run what the link says. */
const USER_OPENABLE_PROTOCOLS = ['https:', 'http:', 'mailto:', 'tel:', 'sms:', 'imessage:', 'whatsapp:'];

export function isUserOpenableExternalUrl(url: unknown): url is string {
  return typeof url === 'string' && URL.canParse(url) && USER_OPENABLE_PROTOCOLS.includes(new URL(url).protocol);
}

/** Lets pages open an address in the system's own program for it. */
export function registerExternalUrlIpc(requests: RequestRegistry, desktop: Pick<Desktop, 'openExternal'>): void {
  requests.handle('external.openUrl', async (url) => {
    if (!isUserOpenableExternalUrl(url)) return { ok: false };
    try {
      await desktop.openExternal(url);
      return { ok: true };
    } catch (failure) {
      logger.warn('No program opened the address:', failure);
      return { ok: false };
    }
  });
}
