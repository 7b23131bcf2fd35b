import type { Logger } from '../../common/logger.ts';
import type { DevToolsSession } from './devtools.ts';
import { APPLICATION_ORIGIN } from './page/protocol.ts';

export interface NavigationGuardOptions {
  readonly session: DevToolsSession;
  readonly mainFrame: string;
  readonly logger: Logger;
  /** Brings the application's page back. */
  readonly restore: () => void;
}

/** Whether a document at this address is one of the application's own. Another port of the same host is another origin. */
export const isApplicationAddress = (address: string) => URL.canParse(address) && new URL(address).origin === APPLICATION_ORIGIN;

/**
 * Keeps a window to the application's own pages, whoever sends it elsewhere: a page, a link dropped onto it, or
 * Chromium itself. Documents alone are looked at on their way, so scripts, styles and pictures load as fast as ever.
 */
export async function guardNavigation({ session, mainFrame, logger, restore }: NavigationGuardOptions): Promise<void> {
  session.on('Fetch.requestPaused', ({ requestId, request, frameId }) => {
    const isAllowed = frameId !== mainFrame || isApplicationAddress(request.url);
    if (!isAllowed) logger.warn('Kept a window from leaving the application');
    // The page that is there stays, as if nothing had been asked.
    const answer = isAllowed
      ? session.send('Fetch.continueRequest', { requestId })
      : session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    answer.catch(() => {}); // The window has gone, or has thought better of it.
  });
  // Chromium's own pages and empty ones come without a request. They can be left as soon as they are there.
  let isAway = false;
  session.on('Page.frameNavigated', ({ frame }) => {
    // An application's page that can't be loaded wouldn't come at a second attempt either.
    if (frame.id === mainFrame) isAway = !isApplicationAddress(frame.unreachableUrl ?? frame.url);
  });
  session.on('Page.frameStoppedLoading', ({ frameId }) => {
    if (frameId !== mainFrame || !isAway) return;
    logger.warn('A window left the application, and is brought back');
    restore();
  });
  await session.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] });
}
