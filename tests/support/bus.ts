import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import dbus, { type MessageBus } from 'dbus-next';
import { until } from './wait.ts';

const { Interface } = dbus.interface;
const MENU = 'com.canonical.dbusmenu';

class TrayWatcher extends Interface {
  readonly items = new Set<string>();

  constructor() {
    super('org.kde.StatusNotifierWatcher');
  }

  RegisterStatusNotifierItem(name: string): void {
    this.items.add(name);
  }
}
TrayWatcher.configureMembers({ methods: { RegisterStatusNotifierItem: { inSignature: 's' } } });

interface Shown {
  readonly id: number;
  readonly title: string;
  readonly body: string;
}

class NotificationServer extends Interface {
  readonly shown: Shown[] = [];

  constructor() {
    super('org.freedesktop.Notifications');
  }

  Notify(_application: string, _replaces: number, _icon: string, title: string, body: string): number {
    const id = this.shown.length + 1;
    this.shown.push({ id, title, body });
    return id;
  }

  ActionInvoked(id: number): unknown[] {
    return [id, 'default'];
  }
}
NotificationServer.configureMembers({
  methods: { Notify: { inSignature: 'susssasa{sv}i', outSignature: 'u' } },
  signals: { ActionInvoked: { signature: 'us' } },
});

class ScreenSaver extends Interface {
  readonly inhibitors = new Set<number>();
  #next = 1;

  constructor() {
    super('org.freedesktop.ScreenSaver');
  }

  Inhibit(): number {
    this.inhibitors.add(this.#next);
    return this.#next++;
  }

  UnInhibit(cookie: number): void {
    this.inhibitors.delete(cookie);
  }
}
ScreenSaver.configureMembers({
  methods: { Inhibit: { inSignature: 'ss', outSignature: 'u' }, UnInhibit: { inSignature: 'u' } },
});

class SleepManager extends Interface {
  constructor() {
    super('org.freedesktop.login1.Manager');
  }

  PrepareForSleep(isFallingAsleep: boolean): boolean {
    return isFallingAsleep;
  }
}
SleepManager.configureMembers({ signals: { PrepareForSleep: { signature: 'b' } } });

class Power extends Interface {
  OnBattery = false;

  constructor() {
    super('org.freedesktop.UPower');
  }
}
Power.configureMembers({ properties: { OnBattery: { signature: 'b', access: 'read' } } });

class Session extends Interface {
  LockedHint = false;

  constructor() {
    super('org.freedesktop.login1.Session');
  }
}
Session.configureMembers({ properties: { LockedHint: { signature: 'b', access: 'read' } } });

class Settings extends Interface {
  colorScheme = 0;

  constructor() {
    super('org.freedesktop.portal.Settings');
  }

  Read(_namespace: string, key: string): unknown {
    if (key !== 'color-scheme') throw new dbus.DBusError('org.freedesktop.portal.Error.NotFound', 'Requested setting not found');
    return new dbus.Variant('v', new dbus.Variant('u', this.colorScheme));
  }

  SettingChanged(): unknown[] {
    return ['org.freedesktop.appearance', 'color-scheme', new dbus.Variant('u', this.colorScheme)];
  }
}
Settings.configureMembers({
  methods: { Read: { inSignature: 'ss', outSignature: 'v' } },
  signals: { SettingChanged: { signature: 'ssv' } },
});

/** What a desktop offers to applications beside its screen: a panel with tray icons, notifications, a screen saver, sleep. */
export class TestBus {
  readonly env: NodeJS.ProcessEnv;
  readonly #directory: string;
  readonly #daemon: ChildProcess;
  readonly #bus: MessageBus;
  readonly #tray = new TrayWatcher();
  readonly #notifications = new NotificationServer();
  readonly #screenSaver = new ScreenSaver();
  readonly #sleep = new SleepManager();
  readonly #settings = new Settings();
  readonly #power = new Power();
  readonly #session = new Session();

  static async start(): Promise<TestBus> {
    const directory = mkdtempSync(join(tmpdir(), 'zelu-bus-'));
    const address = `unix:path=${join(directory, 'bus')}`;
    const words = ['--session', '--nofork', '--nopidfile', `--address=${address}`, '--print-address=3'];
    const daemon = spawn('dbus-daemon', words, { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] });
    await once(daemon.stdio[3] as NodeJS.ReadableStream, 'data');
    const test = new TestBus(directory, daemon, address);
    await test.#offer();
    return test;
  }

  private constructor(directory: string, daemon: ChildProcess, address: string) {
    this.env = { DBUS_SESSION_BUS_ADDRESS: address, DBUS_SYSTEM_BUS_ADDRESS: address };
    this.#directory = directory;
    this.#daemon = daemon;
    this.#bus = dbus.sessionBus({ busAddress: address });
  }

  /** The labels of the tray's menu, with "" for a separator. */
  async trayMenu(): Promise<string[]> {
    return (await this.#readMenu()).map(({ label }) => label);
  }

  /** The tray icon's tool tip; fails when the icon itself is empty. */
  async trayToolTip(): Promise<string> {
    const read = async (name: string) => {
      const body = ['org.kde.StatusNotifierItem', name];
      const [{ value }] = await this.#askTray('/StatusNotifierItem', 'org.freedesktop.DBus.Properties', 'Get', 'ss', body);
      return value;
    };
    if ((await read('IconPixmap')).length === 0) throw new Error('The tray icon is empty');
    return read('Title');
  }

  /** Clicks an item of the tray's menu, once it is there. */
  async clickTray(label: string): Promise<void> {
    const { id } = await until(async () => (await this.#readMenu()).find((item) => item.label === label), `"${label}" in the tray`);
    await this.#askTray('/MenuBar', MENU, 'Event', 'isvu', [id, 'clicked', new dbus.Variant('s', ''), 0]);
  }

  /** Takes the panel away, or brings it back. */
  async setPanel(isThere: boolean): Promise<void> {
    const name = 'org.kde.StatusNotifierWatcher';
    this.#tray.items.clear();
    await (isThere ? this.#bus.requestName(name, 0) : this.#bus.releaseName(name));
  }

  get notifications(): readonly Shown[] {
    return this.#notifications.shown;
  }

  async clickNotification(title: string): Promise<void> {
    const { id } = await until(() => this.notifications.find((shown) => shown.title === title), `the notification "${title}"`);
    this.#notifications.ActionInvoked(id);
  }

  /** How many keep the display awake. */
  get sleepBlockers(): number {
    return this.#screenSaver.inhibitors.size;
  }

  /** Makes the user prefer dark or light colours. */
  setDark(isDark: boolean): void {
    this.#settings.colorScheme = isDark ? 1 : 2;
    this.#settings.SettingChanged();
  }

  suspend(): void {
    this.#sleep.PrepareForSleep(true);
  }

  resume(): void {
    this.#sleep.PrepareForSleep(false);
  }

  unplug(): void {
    this.#power.OnBattery = true;
    Interface.emitPropertiesChanged(this.#power, { OnBattery: true }, []);
  }

  async lock(): Promise<void> {
    // Once somebody has this name, Chromium drops the line to the tests whenever the computer falls asleep.
    await this.#bus.requestName('org.freedesktop.login1', 0);
    this.#session.LockedHint = true;
    Interface.emitPropertiesChanged(this.#session, { LockedHint: true }, []);
  }

  async close(): Promise<void> {
    this.#bus.disconnect();
    const ended = once(this.#daemon, 'exit');
    this.#daemon.kill();
    await ended;
    rmSync(this.#directory, { recursive: true, force: true });
  }

  async #offer(): Promise<void> {
    this.#bus.on('error', () => {});
    this.#bus.export('/StatusNotifierWatcher', this.#tray);
    this.#bus.export('/org/freedesktop/Notifications', this.#notifications);
    this.#bus.export('/org/freedesktop/ScreenSaver', this.#screenSaver);
    this.#bus.export('/org/freedesktop/login1', this.#sleep);
    this.#bus.export('/org/freedesktop/portal/desktop', this.#settings);
    this.#bus.export('/org/freedesktop/UPower', this.#power);
    this.#bus.export('/org/freedesktop/login1/session/auto', this.#session);
    const names = ['Notifications', 'ScreenSaver', 'portal.Desktop', 'UPower'];
    for (const name of names) await this.#bus.requestName(`org.freedesktop.${name}`, 0);
    await this.setPanel(true);
  }

  async #readMenu(): Promise<{ id: number; label: string }[]> {
    const [, [, , children]] = await this.#askTray('/MenuBar', MENU, 'GetLayout', 'iias', [0, -1, []]);
    return children.map(({ value: [id, { label }] }: { value: [number, { label?: { value: string } }] }) => ({
      id,
      label: label?.value ?? '',
    }));
  }

  async #askTray(path: string, interfaceName: string, member: string, signature: string, body: unknown[]) {
    const destination = await until(() => [...this.#tray.items].at(-1), 'a tray icon');
    const answer = await this.#bus.call(new dbus.Message({ destination, path, interface: interfaceName, member, signature, body }));
    return answer?.body ?? [];
  }
}
