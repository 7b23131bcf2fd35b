import { join } from 'node:path';
import { DEEP_LINK_PREFIX, safeDeepLinkPath } from '../../common/deep-links.ts';
import { createLogger } from '../../common/logger.ts';
import { claimScheme } from '../../platform/desktop/url-scheme.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { APP_DISPLAY_NAME, APP_EDITION, buildDirectory } from './identity.ts';
import type { MainWindow } from './main-window.ts';

const logger = createLogger('deep-link');

const MAX_LENGTH = 2048;
/** The pages of the sign-in in the browser open this when they are done. */
const AUTH_RETURN_LINK = 'zelu://auth/complete';

const isForwardable = (link: unknown): link is string =>
  typeof link === 'string' && link.length <= MAX_LENGTH && link.toLowerCase().startsWith(DEEP_LINK_PREFIX);

export interface OsDeepLinks {
  handleUrl(link: unknown): void;
  /** Takes the first link of a command line. */
  handleArgv(words: readonly string[]): void;
}

/**
 * Takes the application links that other programs open, and keeps the newest until the page of the main window
 * fetches it. That may be much later: nobody is signed in, or the page is still loading.
 */
export function installOsDeepLinks(requests: RequestRegistry, main: Pick<MainWindow, 'window' | 'focus'>): OsDeepLinks {
  let pending: string | null = null;
  requests.handle('deepLink.consumePending', (_, sender) => {
    if (sender.window !== main.window) return null;
    const link = pending;
    pending = null;
    return link;
  });

  const handleUrl = (link: unknown) => {
    if (!isForwardable(link)) return;
    main.focus();
    if (link === AUTH_RETURN_LINK) return;
    pending = link;
    logger.info(`received ${safeDeepLinkPath(link)}`);
    // A page that is still loading misses this push. It asks for the link once it can follow links.
    main.window.push('deepLink.onOpen');
  };
  return { handleUrl, handleArgv: (words) => handleUrl(words.find(isForwardable)) };
}

/** The folder of the project, where all its builds lie in one folder. */
const root = join(buildDirectory, '..', '..');

/**
 * Has the system open links with Zelu. With "--user-data-dir", as in all tests, this is a second Zelu beside the user's own,
 * and the links stay with that one.
 */
export async function claimDeepLinks(words: readonly string[] = process.argv): Promise<void> {
  if (APP_EDITION !== 'production' || words.some((word) => word.startsWith('--user-data-dir'))) return;
  await claimScheme({
    scheme: 'zelu',
    name: APP_DISPLAY_NAME,
    icon: join(root, 'resources', 'icons', 'icon.png'),
    command: [process.execPath, join(root, 'scripts', 'start.mjs')],
  }).catch((failure) => logger.warn('The system will not open links with Zelu:', failure));
}
