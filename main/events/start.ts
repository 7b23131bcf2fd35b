import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { Application } from '../application.ts';
import { registerAgentEventHub } from './agent-event-hub.ts';
import { registerRoutineChatListRefresh } from './chat-list-refresh.ts';
import { registerInAppNotifications } from './in-app-notifications.ts';
import { hasRemotePush, startMacosPush } from './start-remote-push.ts';
import { tellUser } from './tell-user.ts';

/** Follows the events of the signed-in account. All listeners are added before the events begin, so that none of them misses the first. */
export function startAgentEvents(application: Application): Disposer {
  const { requests, client, isConnected, desktop, auth, main } = application;
  const hub = registerAgentEventHub(requests, { events: isConnected ? client.events : undefined, pages: desktop });
  const listeners = [
    registerInAppNotifications({
      hub,
      auth,
      window: main.window,
      hasRemotePush: hasRemotePush(),
      tell: (banner) => tellUser(application, banner),
    }),
    isConnected ? registerRoutineChatListRefresh(hub, client.chat) : () => {},
    startMacosPush(application),
  ];
  const unbind = hub.bindToAuth(auth);
  return () => {
    unbind();
    hub.stop();
    for (const leave of listeners) leave();
  };
}
