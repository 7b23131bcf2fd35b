import type { Disposer } from '../../../common/concurrency/disposers.ts';
import type { Bus } from './bus.ts';

const PROPERTIES = 'org.freedesktop.DBus.Properties';

interface Property {
  readonly destination: string;
  readonly path: string;
  readonly interface: string;
  readonly name: string;
}

const ON_BATTERY: Property = {
  destination: 'org.freedesktop.UPower',
  path: '/org/freedesktop/UPower',
  interface: 'org.freedesktop.UPower',
  name: 'OnBattery',
};
const IS_LOCKED: Property = {
  destination: 'org.freedesktop.login1',
  path: '/org/freedesktop/login1/session/auto',
  interface: 'org.freedesktop.login1.Session',
  name: 'LockedHint',
};

/** Tells whether a property is true, now and after each change; never where nobody offers it. */
function follow(system: Bus, { destination, path, interface: owner, name }: Property, listener: (isTrue: boolean) => void): Disposer {
  const read = () =>
    system
      .call({ destination, path, interface: PROPERTIES, member: 'Get', signature: 'ss', body: [owner, name] })
      .then(([variant]) => listener((variant as { value?: unknown } | undefined)?.value === true))
      .catch(() => {}); // This computer doesn't tell.
  void read();
  // Other objects with the same property tell their changes too, so the value is asked for.
  return system.onSignal(PROPERTIES, 'PropertiesChanged', (changed) => void (changed === owner && read()));
}

export const followBattery = (system: Bus, listener: (isOnBattery: boolean) => void) => follow(system, ON_BATTERY, listener);
export const followLock = (system: Bus, listener: (isLocked: boolean) => void) => follow(system, IS_LOCKED, listener);
