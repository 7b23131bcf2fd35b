/*
 * Opens the shell without an X display or a session bus in its environment, and takes one window
 * through its states until it closes. Each order counts as done when its event arrives, and at the
 * end the window must be back near its first place.
 */
import { expect, it } from 'vitest';
import type { Rectangle, WindowEvents } from '../../../platform/desktop/api.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openShell } from '../../support/shell.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys();

it('does with DevTools alone where there is no X server', async () => {
  // These must be gone before the shell opens, or it could still find the X server of the test.
  for (const name of ['DISPLAY', 'DBUS_SESSION_BUS_ADDRESS', 'XDG_RUNTIME_DIR']) delete process.env[name];
  // Chromium knows a screen of which the shell knows nothing.
  process.env.JOURNEY_SCREEN = journey.desktop.display;
  const shell = await openShell(journey);
  const bounds = { x: 40, y: 50, width: 820, height: 610 };
  const window = shell.openWindow({ path: '/~blank', bridgeScript: '', scriptArguments: [], bounds, show: false });
  const happens = (event: keyof WindowEvents) => new Promise<void>((resolve) => window.once(event, () => resolve()));
  await happens('ready-to-show');
  expect([window.isVisible, shell.hasTray, shell.displays.length]).toEqual([false, false, 1]);
  const steps: [keyof WindowEvents, () => void][] = [
    ['show', () => window.show()],
    ['maximize', () => window.maximize()],
    ['unmaximize', () => window.unmaximize()],
    ['minimize', () => window.minimize()],
    ['restore', () => window.restore()],
    ['hide', () => window.hide()],
    ['show', () => window.showInactive()],
  ];
  for (const [event, order] of steps) {
    // The listener comes before the order, so an event that follows at once isn't missed.
    const happened = happens(event);
    order();
    await happened;
  }
  // The window manager's frame moves it a little.
  const isBack = ({ x, y, width, height }: Rectangle) => [width, height].join() === '820,610' && Math.hypot(x - 40, y - 50) < 60;
  // The size must be exactly 820 by 610, while the place may be off by less than 60 pixels in a
  // straight line.
  await until(() => isBack(window.bounds), 'the first place');
  const closed = happens('closed');
  window.close();
  await closed;
});
