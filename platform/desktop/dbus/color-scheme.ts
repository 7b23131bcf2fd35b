import type { Disposer } from '../../../common/concurrency/disposers.ts';
import type { ColorScheme } from '../appearance.ts';
import type { Bus } from './bus.ts';

const SETTINGS = { destination: 'org.freedesktop.portal.Desktop', path: '/org/freedesktop/portal/desktop' };
const INTERFACE = 'org.freedesktop.portal.Settings';
const NAME = ['org.freedesktop.appearance', 'color-scheme'];
/** By the setting's number; 0 means no preference. */
const SCHEMES: readonly (ColorScheme | undefined)[] = [undefined, 'dark', 'light'];

/** A setting comes as a variant, in older versions as a variant within another. */
function readScheme(value: unknown): ColorScheme | undefined {
  return typeof value === 'object' && value !== null && 'value' in value ? readScheme(value.value) : SCHEMES[Number(value)];
}

/** Follows whether the user prefers dark or light colours. */
export async function followColorScheme(session: Bus, listener: (scheme: ColorScheme | undefined) => void): Promise<Disposer> {
  const stop = session.onSignal(INTERFACE, 'SettingChanged', (namespace, key, value) => {
    if (namespace === NAME[0] && key === NAME[1]) listener(readScheme(value));
  });
  if (await session.hasOwner(SETTINGS.destination)) {
    const read = { ...SETTINGS, interface: INTERFACE, member: 'Read', signature: 'ss', body: NAME };
    const [value] = await session.call(read).catch(() => []); // This desktop has no such setting.
    listener(readScheme(value));
  }
  return stop;
}
