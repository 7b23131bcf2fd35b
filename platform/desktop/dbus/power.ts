import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { Logger } from '../../../common/logger.ts';
import type { Bus } from './bus.ts';

const SCREEN_SAVER = {
  destination: 'org.freedesktop.ScreenSaver',
  path: '/org/freedesktop/ScreenSaver',
  interface: 'org.freedesktop.ScreenSaver',
};

/** Calls the listener with true when the computer is about to sleep, and with false when it has woken up. */
export function onSleep(system: Bus, listener: (isFallingAsleep: boolean) => void): Disposer {
  return system.onSignal('org.freedesktop.login1.Manager', 'PrepareForSleep', (isFallingAsleep) => listener(isFallingAsleep === true));
}

/** Asks the desktop to keep the display awake. The desktop forgets it when this process ends. */
export function inhibitScreenSaver(session: Bus, logger: Logger): Disposer {
  const inhibited = session.call({ ...SCREEN_SAVER, member: 'Inhibit', signature: 'ss', body: ['Zelu', i18n.t('desktop.keepsAwake')] });
  inhibited.catch((failure) => logger.info('The desktop has no screen saver to hold back:', failure.message));
  return () =>
    void inhibited
      .then(([cookie]) => session.call({ ...SCREEN_SAVER, member: 'UnInhibit', signature: 'u', body: [cookie] }))
      .catch(() => {});
}
