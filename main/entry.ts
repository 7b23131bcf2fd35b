import { mkdirSync } from 'node:fs';
import { Browser } from '../platform/desktop/browser.ts';
import { startDiagnosticLogging } from './diagnostics/logs.ts';
import { windowIconPath } from './shell/icons.ts';
import { buildDirectory } from './shell/identity.ts';
import { browserSwitches } from './shell/launch-settings.ts';
import { inheritBrowser, mayOpen, mayPrepare } from './shell/launcher.ts';
import { markStart } from './shell/startup-timing.ts';
import { findUserData } from './shell/user-data.ts';

/**
 * The first code of the main process, and only what starts Chromium, which takes the longest. The launcher may have
 * done so already. Everything else is read meanwhile.
 */

async function open(): Promise<void> {
  const { chromium, started } = await mayPrepare();
  markStart('main process');
  process.umask(0o077);
  if (!chromium) throw new Error('Start Zelu with "npm start"');
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY) throw new Error('Zelu needs a screen, and DISPLAY names none');
  const userDataDirectory = findUserData();
  mkdirSync(userDataDirectory, { recursive: true });
  const logFile = startDiagnosticLogging(userDataDirectory, started?.logFile);
  const options = { buildDirectory, userDataDirectory, chromium, switches: browserSwitches(), logFile };
  const browser = new Browser(options, started && inheritBrowser(started));
  if (!started) {
    await browser.start();
    markStart('Chromium');
  }
  // Reading it keeps this process busy. Once Chromium has taken the first window, it would wait for that.
  const [{ DesktopShell }, { start }] = await Promise.all([import('../platform/desktop/shell.ts'), import('./main.ts')]);
  const desktop = new DesktopShell(browser);
  await desktop.prepareWindow(windowIconPath());
  await mayOpen();
  await start(desktop, userDataDirectory);
}

open().catch(({ message }: Error) => {
  console.error(message);
  process.exit(1);
});
