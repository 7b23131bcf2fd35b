import type { Disposer } from '../../common/concurrency/disposers.ts';
import { PushBanner } from '../../common/services/events/events.ts';
import type { DesktopWindow } from '../../platform/desktop/api.ts';
import { ANALYTICS_EVENTS, captureMainEvent } from '../analytics/analytics.ts';
import type { Application } from '../application.ts';
import { isUserOpenableExternalUrl } from '../shell/external-urls.ts';

/** What Zelu tells by itself. */
export type Notice = Pick<PushBanner, 'title' | 'body'> & Partial<PushBanner>;

type Surroundings = Pick<Application, 'desktop' | 'main' | 'openLink'>;

/** Whether the user sees what a window shows. */
export const isSeen = ({ isDestroyed, isVisible, isMinimized, isFocused }: DesktopWindow): boolean =>
  !isDestroyed && isVisible && !isMinimized && isFocused;

/**
 * Tells the user something, once, wherever they are: in the main window while they see that, else as a notification of the
 * system, which a click follows to where it leads. Answers how to take back what the system shows.
 */
export function tellUser(surroundings: Surroundings, notice: Notice): Disposer {
  const { window } = surroundings.main;
  if (!isSeen(window)) return tellOnDesktop(surroundings, notice);
  window.push('events.onNotification', PushBanner.create(notice));
  return () => {};
}

/** The same for what the main window can't show, such as to somebody who isn't signed in: always as a notification of the system. */
export function tellOnDesktop(surroundings: Surroundings, notice: Notice): Disposer {
  const { title, body } = notice;
  const shown = surroundings.desktop.notify({ title, body, onClick: () => followNotice(surroundings, notice) });
  // Some desktops show no notifications.
  shown.catch(() => {});
  return () => void shown.then((takeBack) => takeBack()).catch(() => {});
}

/** The user has clicked a notification. One of Zelu itself names no link, and the main window is all that it is to lead to. */
export function followNotice({ desktop, main, openLink }: Surroundings, { deepLink, notificationId }: Partial<PushBanner>): void {
  main.focus();
  captureMainEvent(ANALYTICS_EVENTS.NOTIFICATION_OPENED, {
    ...(notificationId && { notif_id: notificationId }),
    landing_outcome: deepLink === '' ? 'no_deep_link' : 'landed',
  });
  if (!deepLink) return;
  if (/^https?:/i.test(deepLink) && isUserOpenableExternalUrl(deepLink)) desktop.openExternal(deepLink).catch(() => {});
  else openLink(deepLink);
}
