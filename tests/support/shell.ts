import { join } from 'node:path';
import type { WindowOptions } from '../../platform/desktop/api.ts';
import { DesktopShell, type DesktopShellOptions, type PageWindow } from '../../platform/desktop/shell.ts';
import { projectRoot, TestHome } from './application.ts';
import { startDesktop, type TestDesktop } from './desktop.ts';

/** The desktop shell alone on a screen of its own, without the application. */
export class TestShell {
  readonly shell: DesktopShell;
  readonly desktop: TestDesktop;
  readonly home: TestHome;

  static async start(options: Partial<DesktopShellOptions> = {}): Promise<TestShell> {
    const desktop = await startDesktop();
    Object.assign(process.env, desktop.env);
    const test = new TestShell(desktop, options);
    await test.shell.whenReady;
    return test;
  }

  private constructor(desktop: TestDesktop, options: Partial<DesktopShellOptions>) {
    this.desktop = desktop;
    this.home = new TestHome();
    this.shell = new DesktopShell({
      buildDirectory: join(projectRoot, 'build'),
      userDataDirectory: this.home.userData,
      chromium: process.env.ZELU_TEST_CHROMIUM as string,
      ...options,
    });
  }

  /** Opens a window with an empty page that has its port. */
  open(options: Partial<WindowOptions> = {}): PageWindow {
    return this.shell.openWindow({ path: '/~blank', bridgeScript: 'window.port = pagePort', scriptArguments: [], ...options });
  }

  async close(): Promise<void> {
    await this.shell.close();
    await this.desktop.close();
    this.home.remove();
  }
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
