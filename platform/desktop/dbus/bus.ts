import { existsSync } from 'node:fs';
import { join } from 'node:path';
import dbus, { type Message, type MessageBus } from 'dbus-next';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import type { Logger } from '../../../common/logger.ts';

export interface Call {
  readonly destination: string;
  readonly path: string;
  readonly interface: string;
  readonly member: string;
  readonly signature?: string;
  readonly body?: unknown[];
}

const THE_BUS = { destination: 'org.freedesktop.DBus', path: '/org/freedesktop/DBus', interface: 'org.freedesktop.DBus' };
/** A bus that hasn't answered by then isn't there. */
const CONNECTION_MS = 2000;

/** The desktop's services on one of its two buses. */
export class Bus {
  readonly bus: MessageBus;

  /** Connects to the bus of the user's session; undefined where there is none. */
  static session(logger: Logger): Promise<Bus | undefined> {
    const { DBUS_SESSION_BUS_ADDRESS: address, XDG_RUNTIME_DIR: directory } = process.env;
    const path = directory && join(directory, 'bus');
    const busAddress = address || (path && existsSync(path) ? `unix:path=${path}` : undefined);
    return busAddress ? Bus.#connect(() => dbus.sessionBus({ busAddress }), logger) : Promise.resolve(undefined);
  }

  /** Connects to the bus of the whole computer. */
  static system(logger: Logger): Promise<Bus | undefined> {
    const isThere = process.env.DBUS_SYSTEM_BUS_ADDRESS || existsSync('/var/run/dbus/system_bus_socket');
    return isThere ? Bus.#connect(() => dbus.systemBus(), logger) : Promise.resolve(undefined);
  }

  static async #connect(open: () => MessageBus, logger: Logger): Promise<Bus | undefined> {
    try {
      const bus = open();
      await new Promise<void>((resolve, reject) => {
        const timer = setTimeout(() => reject(new Error('It does not answer')), CONNECTION_MS);
        bus.on('connect', () => {
          clearTimeout(timer);
          resolve();
        });
        bus.on('error', (failure) => {
          clearTimeout(timer);
          reject(failure);
          logger.debug('A desktop bus has failed:', failure);
        });
      });
      return new Bus(bus);
    } catch (failure) {
      logger.warn('A desktop bus can not be reached:', failure);
      return undefined;
    }
  }

  private constructor(bus: MessageBus) {
    this.bus = bus;
  }

  /** Calls a method and answers its values. */
  async call(call: Call): Promise<unknown[]> {
    return (await this.bus.call(new dbus.Message(call as ConstructorParameters<typeof Message>[0])))?.body ?? [];
  }

  /** Hears a signal, whoever sends it. */
  onSignal(interfaceName: string, member: string, listener: (...values: unknown[]) => void): Disposer {
    const body = [`type='signal',interface='${interfaceName}',member='${member}'`];
    void this.call({ ...THE_BUS, member: 'AddMatch', signature: 's', body }).catch(() => {});
    const hear = (message: Message) => {
      if (message.interface === interfaceName && message.member === member) listener(...message.body);
    };
    this.bus.on('message', hear);
    return () => void this.bus.off('message', hear);
  }

  /** Whether some program offers this name. */
  async hasOwner(name: string): Promise<boolean> {
    const [owned] = await this.call({ ...THE_BUS, member: 'NameHasOwner', signature: 's', body: [name] });
    return owned === true;
  }

  /** Hears when a name is taken or given up. */
  onOwnerChanged(name: string, listener: (hasOwner: boolean) => void): Disposer {
    return this.onSignal(THE_BUS.interface, 'NameOwnerChanged', (changed, _, owner) => changed === name && listener(owner !== ''));
  }

  close(): void {
    this.bus.disconnect();
  }
}
