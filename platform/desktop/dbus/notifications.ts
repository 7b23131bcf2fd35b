import dbus from 'dbus-next';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import type { SystemNotification } from '../api.ts';
import type { Bus } from './bus.ts';

const NOTIFICATIONS = {
  destination: 'org.freedesktop.Notifications',
  path: '/org/freedesktop/Notifications',
  interface: 'org.freedesktop.Notifications',
};
const DEFAULT_ACTION = 'default';

/** Shows notifications of the system, and tells when the user has clicked one. */
export class Notifications {
  readonly #bus: Bus;
  readonly #clicks = new Map<unknown, () => void>();

  constructor(bus: Bus) {
    this.#bus = bus;
    bus.onSignal(NOTIFICATIONS.interface, 'ActionInvoked', (id, action) => action === DEFAULT_ACTION && this.#clicks.get(id)?.());
    bus.onSignal(NOTIFICATIONS.interface, 'NotificationClosed', (id) => this.#clicks.delete(id));
  }

  /** Answers how to take it back. */
  async show({ title, body, icon, onClick }: SystemNotification): Promise<Disposer> {
    const hints = { 'desktop-entry': new dbus.Variant('s', 'zelu') };
    // Some desktops read the text as markup.
    const text = body.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
    const [id] = await this.#bus.call({
      ...NOTIFICATIONS,
      member: 'Notify',
      signature: 'susssasa{sv}i',
      body: ['Zelu', 0, icon ?? '', title, text, [DEFAULT_ACTION, ''], hints, -1],
    });
    if (onClick) this.#clicks.set(id, onClick);
    return () => {
      this.#clicks.delete(id);
      // It may have gone already.
      this.#bus.call({ ...NOTIFICATIONS, member: 'CloseNotification', signature: 'u', body: [id] }).catch(() => {});
    };
  }
}
