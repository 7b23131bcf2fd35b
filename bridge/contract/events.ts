import type { EventSignal, ModuleEvent, NotificationBanner } from '../../common/agent-events.ts';
import { push, request } from '../rows.ts';

export const events = {
  events: {
    onTask: push<ModuleEvent>(),
    onTodo: push<ModuleEvent>(),
    onChat: push<ModuleEvent>(),
    onListening: push<ModuleEvent>(),
    onCapture: push<ModuleEvent>(),
    onEditor: push<ModuleEvent>(),
    onResource: push<ModuleEvent>(),
    onCard: push<ModuleEvent>(),
    onConnector: push<ModuleEvent>(),
    onInsight: push<ModuleEvent>(),
    onTopic: push<ModuleEvent>(),
    onProactive: push<ModuleEvent>(),
    onSidekick: push<ModuleEvent>(),
    /** The connection to the agent's events was lost, or is there again: read anew what may have changed meanwhile. */
    onSignal: push<EventSignal>(),
    getWeakNetwork: request<() => boolean>(),
    onWeakNetworkChanged: push<boolean>(),
    /** The banner to show, or null when none is to stay. */
    onNotification: push<NotificationBanner | null>(),
  },
};
