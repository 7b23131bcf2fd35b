import { expect, it } from 'vitest';
import { createDesktopClientInfoProvider, desktopDeviceName } from './client-info.ts';

it('reads language and time anew for each request', () => {
  let language = 'en';
  let time = 1;
  const info = createDesktopClientInfoProvider(
    'device',
    () => language,
    () => time++,
  );
  const first = info();
  language = 'de';
  expect(info()).toEqual({ ...first, language: 'de', timestamp: 2 });
});

it.each([
  ['studio.LOCAL', 'studio'],
  ['studio.local.lan', 'studio.local.lan'],
])('names the computer %s %s', (host, name) => expect(desktopDeviceName(host)).toBe(name));
