import { mkdirSync } from 'node:fs';
import nodeModule from 'node:module';
import { join } from 'node:path';
import { Browser } from '../platform/desktop/browser.ts';
import { systemLocale } from '../platform/desktop/locale.ts';
import { startDiagnosticLogging } from './diagnostics/logs.ts';
import { APP_DISPLAY_NAME, APP_EDITION, buildDirectory } from './shell/identity.ts';
import { remoteDebuggingSwitches } from './shell/launch-settings.ts';
import { mayOpen, mayPrepare } from './shell/launcher.ts';
import { markStart } from './shell/startup-timing.ts';
import { applicationDataDirectory, userDataPathForEdition } from './shell/user-data.ts';

/**
 * The first code of the main process, and only what starts Chromium, which takes the longest.
 * Everything else is read meanwhile.
 */

/** The value of a command-line switch such as "--user-data-dir=…". */
function switchValue(name: string): string | undefined {
  return process.argv.find((argument) => argument.startsWith(`--${name}=`))?.slice(name.length + 3);
}

async function open(): Promise<void> {
  const chromium = await mayPrepare();
  markStart('main process');
  process.umask(0o077);
  if (!chromium) throw new Error('Start Zelu with "npm start"');
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY) throw new Error('Zelu needs a screen, and DISPLAY names none');
  const userDataDirectory = switchValue('user-data-dir') ?? userDataPathForEdition(applicationDataDirectory(), APP_EDITION);
  mkdirSync(userDataDirectory, { recursive: true });
  const logFile = startDiagnosticLogging(userDataDirectory);
  // Task lists group windows by their class, so the two editions stay apart.
  const switches = [`--accept-lang=${systemLocale()}`, `--class=${APP_DISPLAY_NAME}`, ...remoteDebuggingSwitches()];
  const browser = new Browser({ buildDirectory, userDataDirectory, chromium, switches, logFile });
  await browser.start();
  markStart('Chromium');
  // Newer versions of Node keep what they have compiled for the next start.
  const { enableCompileCache } = nodeModule as typeof nodeModule & { enableCompileCache?: (directory: string) => void };
  enableCompileCache?.(join(buildDirectory, 'compiled'));
  const { DesktopShell } = await import('../platform/desktop/shell.ts');
  const desktop = new DesktopShell(browser);
  void desktop.prepareWindow().then(() => markStart('window'));
  await mayOpen();
  // Whatever this process reads before would keep the window waiting.
  await desktop.whenReady;
  const { start } = await import('./main.ts');
  await start(desktop, userDataDirectory);
}

open().catch(({ message }: Error) => {
  console.error(message);
  process.exit(1);
});
