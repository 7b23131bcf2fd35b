import { int64, message, type Of, plain, string } from './messages.ts';
import { service, stream } from './service.ts';

/** How the push-messaging project reaches a device: by the token that it gave to the device, signed in or not. */

export const RemoteNotification = message('RemoteNotification', {
  title: plain(1, string),
  body: plain(2, string),
  deepLink: plain(3, string),
  notificationId: plain(4, string),
  messageId: plain(5, int64),
});
export type RemoteNotification = Of<typeof RemoteNotification>;

export const PushProject = service(1002, 'PushProject', {
  receive: stream(1, message('ReceiveRequest', { token: plain(1, string) }), RemoteNotification),
});
