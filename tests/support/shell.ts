import { join } from 'node:path';
import type { WindowOptions } from '../../platform/desktop/api.ts';
import { Browser, type BrowserOptions } from '../../platform/desktop/browser.ts';
import { DesktopShell, type PageWindow } from '../../platform/desktop/shell.ts';
import { buildDirectory } from '../../scripts/build.mjs';
import type { Journey } from './journey.ts';

/** The desktop shell alone, without the application. It ends with the journey. */
export async function openShell(journey: Journey, options: Partial<BrowserOptions> = {}): Promise<DesktopShell> {
  const browser = new Browser({
    buildDirectory,
    userDataDirectory: journey.home.userData,
    chromium: join(import.meta.dirname, 'chromium.sh'),
    ...options,
  });
  const shell = new DesktopShell(browser);
  journey.endsWith(() => shell.close());
  await shell.whenReady;
  return shell;
}

/** Opens a window with an empty page that has its port. */
export function openBlank(shell: DesktopShell, options: Partial<WindowOptions> = {}): PageWindow {
  return shell.openWindow({ path: '/~blank', bridgeScript: 'window.port = pagePort', scriptArguments: [], ...options });
}

/** Runs an expression in a window's page, if wished as if the user had caused it. */
export async function run<T>(window: PageWindow, expression: string, userGesture = false): Promise<T> {
  const { result, exceptionDetails } = await (await window.opened).send('Runtime.evaluate', {
    expression,
    awaitPromise: true,
    returnByValue: true,
    userGesture,
  });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
  return result.value;
}
