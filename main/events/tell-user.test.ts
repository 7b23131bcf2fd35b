import { expect, it, vi } from 'vitest';
import type { SystemNotification } from '../../platform/desktop/api.ts';
import { FakeWindow } from '../../tests/support/fake-desktop.ts';
import type { Application } from '../application.ts';
import { tellUser } from './tell-user.ts';

vi.mock('../analytics/analytics.ts', async (load) => ({ ...(await load<object>()), captureMainEvent: () => {} }));

it.each([
  ['in front', {}, 'window'],
  ['behind another program', { isFocused: false }, 'system'],
  ['hidden', { isVisible: false }, 'system'],
  ['minimised', { isMinimized: true }, 'system'],
])('tells the user once with the window %s', (_, state, place) => {
  const window = new FakeWindow({ path: '/', bridgeScript: '', scriptArguments: [] });
  Object.assign(window, { isVisible: true, isFocused: true }, state);
  const notifications: SystemNotification[] = [];
  const followed: string[] = [];
  const follow = (name: string) => async (link: string) => void followed.push(`${name} ${link}`);
  const application = {
    main: { window, focus: () => followed.push('focus') },
    desktop: { notify: async (notification: SystemNotification) => notifications.push(notification), openExternal: follow('browser') },
    openLink: follow('Zelu'),
  } as unknown as Application;
  for (const deepLink of ['zelu://todo', 'https://example.com/', undefined])
    tellUser(application, { title: 'Reminder', body: 'Milk', ...(deepLink && { deepLink }) });
  expect([window.pushes.length, notifications.length]).toEqual(place === 'window' ? [3, 0] : [0, 3]);
  for (const { onClick } of notifications) onClick?.();
  if (place === 'system') expect(followed).toEqual(['focus', 'Zelu zelu://todo', 'focus', 'browser https://example.com/', 'focus']);
});
