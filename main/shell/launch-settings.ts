import { systemLocale } from '../../platform/desktop/locale.ts';
import { type Environment, environment } from '../../platform/environment.mjs';
import { APP_DISPLAY_NAME, isPackaged, readPackagedFile } from './identity.ts';

/** What the environment of a launch decides. */

const PACKAGED_UPDATE_FEED_FILE = 'update-feed-url.txt';

export const INACTIVE_SWITCH = '--inactive';

/** Followed by the version for which Zelu has started anew. */
const INSTALLED_SWITCH = '--installed=';
export const installedSwitch = (version: string): string => `${INSTALLED_SWITCH}${version}`;

/** The version that this start was to bring. Where it isn't the one that runs, it couldn't be installed. */
export const expectedVersion = (words: readonly string[] = process.argv): string | undefined =>
  words.find((word) => word.startsWith(INSTALLED_SWITCH))?.slice(INSTALLED_SWITCH.length);

/** The main window then comes up without taking the focus. */
export const shouldLaunchInactive = (env: Environment = environment, words: readonly string[] = process.argv) =>
  env.ZELU_LAUNCH_INACTIVE === '1' || words.includes(INACTIVE_SWITCH);

/** A development run then gets the content security policy of the product. */
export const shouldForceProductionCsp = (env: Environment = environment) => env.ZELU_FORCE_PRODUCTION_CSP === '1';

/** Where updates come from: the variable, the packaged address, or nowhere. */
export function updateFeedUrl(env: Environment = environment, directory?: string): string | undefined {
  const value = env.ZELU_UPDATE_FEED_URL?.trim() || readPackagedFile(PACKAGED_UPDATE_FEED_FILE, directory);
  if (value !== undefined && !URL.canParse(value)) throw new Error(`ZELU_UPDATE_FEED_URL is set but is not a valid URL: "${value}"`);
  return value;
}

/** What Chromium is told for Zelu's windows, whichever process starts it. Task lists group windows by their class, so the two editions stay apart. */
export const browserSwitches = () => [`--accept-lang=${systemLocale()}`, `--class=${APP_DISPLAY_NAME}`, ...remoteDebuggingSwitches()];

/** Opens the browser engine to developer tools on this machine. The product never does. */
export function remoteDebuggingSwitches(env: Environment = environment, packaged = isPackaged): string[] {
  const port = env.ZELU_DEV_REMOTE_DEBUG_PORT || '9222';
  return packaged || port === 'off' ? [] : [`--remote-debugging-port=${port}`, '--remote-debugging-address=127.0.0.1'];
}
