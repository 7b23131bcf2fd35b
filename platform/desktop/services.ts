import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import type { Logger } from '../../common/logger.ts';
import type { ComputerCondition, SystemNotification, Tray } from './api.ts';
import type { ColorScheme } from './appearance.ts';
import type { Bus } from './dbus/bus.ts';
import { followColorScheme } from './dbus/color-scheme.ts';
import { followBattery, followLock } from './dbus/condition.ts';
import type { Notifications } from './dbus/notifications.ts';
import { inhibitScreenSaver, onSleep } from './dbus/power.ts';
import type { TrayHost } from './dbus/tray.ts';

const NO_TRAY: Tray = { setToolTip() {}, setMenu() {}, dispose() {} };

/** What the user's desktop offers beside windows: tray, notifications, sleep. Without it, all of this does nothing. */
export class DesktopServices {
  readonly #logger: Logger;
  readonly #onColorScheme: (scheme: ColorScheme | undefined) => void;
  readonly #sleep: Listeners<[isFallingAsleep: boolean]>;
  readonly #conditionChanged: Listeners<[]>;
  #condition: ComputerCondition = {};
  #session: Bus | undefined;
  #system: Bus | undefined;
  #tray: TrayHost | undefined;
  #notifications: Notifications | undefined;

  constructor(logger: Logger, onColorScheme: (scheme: ColorScheme | undefined) => void) {
    this.#logger = logger;
    this.#onColorScheme = onColorScheme;
    this.#sleep = new Listeners((failure) => logger.error('A listener to sleep and waking failed:', failure));
    this.#conditionChanged = new Listeners((failure) => logger.error('A listener to the state of the computer failed:', failure));
  }

  async connect(): Promise<void> {
    // Chromium needn't wait until this code is read.
    const [{ Bus }, { Notifications }, { TrayHost }] = await Promise.all([
      import('./dbus/bus.ts'),
      import('./dbus/notifications.ts'),
      import('./dbus/tray.ts'),
    ]);
    [this.#session, this.#system] = await Promise.all([Bus.session(this.#logger), Bus.system(this.#logger)]);
    if (this.#system) {
      onSleep(this.#system, (isFallingAsleep) => this.#sleep.emit(isFallingAsleep));
      followBattery(this.#system, (isOnBattery) => this.#noteCondition({ isOnBattery }));
      followLock(this.#system, (isLocked) => this.#noteCondition({ isLocked }));
    }
    if (!this.#session) return;
    this.#notifications = new Notifications(this.#session);
    [this.#tray] = await Promise.all([TrayHost.find(this.#session, this.#logger), followColorScheme(this.#session, this.#onColorScheme)]);
  }

  get hasTray(): boolean {
    return this.#tray?.isThere ?? false;
  }

  createTray(icon: string, onClick?: () => void): Tray {
    return this.#tray?.create(icon, onClick) ?? NO_TRAY;
  }

  onSleep(listener: (isFallingAsleep: boolean) => void): Disposer {
    return this.#sleep.add(listener);
  }

  get condition(): ComputerCondition {
    return this.#condition;
  }

  onConditionChanged(listener: () => void): Disposer {
    return this.#conditionChanged.add(listener);
  }

  preventDisplaySleep(): Disposer {
    return this.#session ? inhibitScreenSaver(this.#session, this.#logger) : () => {};
  }

  async notify(notification: SystemNotification): Promise<Disposer> {
    if (!this.#notifications) throw new Error('This desktop shows no notifications');
    return this.#notifications.show(notification);
  }

  close(): void {
    this.#session?.close();
    this.#system?.close();
  }

  #noteCondition(change: ComputerCondition): void {
    this.#condition = { ...this.#condition, ...change };
    this.#conditionChanged.emit();
  }
}
