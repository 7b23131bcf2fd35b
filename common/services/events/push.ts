import { int64, member, message, type Of, plain, string } from '../../messages.ts';
import { moduleEvent } from './module-event.ts';

/** Notices for the user. */

/** The `eventType` of a notice about something whose time has passed unseen. It waits until the user has read it. */
export const MISSED = 'missed';

/** A notice for the user. */
export const PushBanner = message('PushBanner', {
  title: plain(1, string),
  body: plain(2, string),
  deepLink: plain(3, string),
  collapseKey: plain(4, string),
  tone: plain(5, string),
  /** The same notice may come again under the same id. */
  notificationId: plain(6, string),
  deliveryId: plain(7, string),
  eventType: plain(8, string),
  /** Seconds; 0 means never. */
  expiresAt: plain(9, int64),
  extrasJson: plain(10, string),
});
export type PushBanner = Of<typeof PushBanner>;

export const PushEvent = moduleEvent('PushEvent', { banner: member(2, PushBanner) });
export type PushEvent = Of<typeof PushEvent>;
