import type { EventSignal, ModuleEvents, NotificationBanner } from '../../common/agent-events.ts';
import { push, request } from '../rows.ts';

export const events = {
  events: {
    onTask: push<ModuleEvents['task']>(),
    onTodo: push<ModuleEvents['todo']>(),
    onChat: push<ModuleEvents['chat']>(),
    onListening: push<ModuleEvents['listening']>(),
    onCapture: push<ModuleEvents['capture']>(),
    onEditor: push<ModuleEvents['editor']>(),
    onResource: push<ModuleEvents['resource']>(),
    onCard: push<ModuleEvents['card']>(),
    onConnector: push<ModuleEvents['connector']>(),
    onInsight: push<ModuleEvents['insight']>(),
    onTopic: push<ModuleEvents['topic']>(),
    onProactive: push<ModuleEvents['proactive']>(),
    onSidekick: push<ModuleEvents['sidekick']>(),
    /** The connection to the agent's events was lost, or is there again: read anew what may have changed meanwhile. */
    onSignal: push<EventSignal>(),
    getWeakNetwork: request<() => boolean>(),
    onWeakNetworkChanged: push<boolean>(),
    /** The banner to show, or null when none is to stay. */
    onNotification: push<NotificationBanner | null>(),
  },
};
