import type { Disposer } from '../../common/disposers.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerAgentEventHub } from './agent-event-hub.ts';
import { registerRoutineChatListRefresh } from './chat-list-refresh.ts';
import { registerInAppNotifications } from './in-app-notifications.ts';
import { type RemotePushOptions, startMacosPush } from './start-remote-push.ts';

export interface AgentEventsOptions extends RemotePushOptions {
  readonly requests: RequestRegistry;
  /** None when the native runtime refused the servers. */
  readonly client: ZeluClient | undefined;
}

/** Follows the events of the signed-in account. Whoever listens joins before they begin, so that nobody misses the first. */
export function startAgentEvents({ requests, client, ...options }: AgentEventsOptions): Disposer {
  const { desktop, auth, main } = options;
  const hub = registerAgentEventHub(requests, { events: client?.events, pages: desktop });
  const listeners = [
    registerInAppNotifications({ hub, auth, window: main.window }),
    client ? registerRoutineChatListRefresh(hub, client.chat) : () => {},
    startMacosPush(options),
  ];
  const unbind = hub.bindToAuth(auth);
  return () => {
    unbind();
    hub.stop();
    for (const leave of listeners) leave();
  };
}
