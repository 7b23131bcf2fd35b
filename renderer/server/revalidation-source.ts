import { useEffect } from 'react';
import { Disposers } from '../../common/disposers.ts';
import { trackAgentTaskStatusEvent } from '../content/cards/actions/task-reports.ts';
import { getZeluEventHub } from './event-hub.ts';
import * as changed from './invalidation.ts';
import { notifyZeluQueryInvalidations, notifyZeluQueryReconnected } from './revalidation.ts';

/**
 * Makes the queries of this page follow the agent's events. One component of the page's shell uses it.
 * Where several windows are open, one alone reports what becomes of tasks.
 */
export function useZeluQueryRevalidationSource({ reportsTasks = true } = {}): void {
  useEffect(() => {
    const hub = getZeluEventHub();
    const disposers = new Disposers();
    const publish =
      <E>(keysOf: (event: E) => changed.InvalidationKeys) =>
      (event: E) => {
        const keys = keysOf(event);
        // A query that can't be read tells so itself.
        if (keys.size > 0) notifyZeluQueryInvalidations(keys).catch(() => {});
      };
    if (reportsTasks) disposers.add(hub.onTask(trackAgentTaskStatusEvent));
    disposers.add(hub.onTask(publish(changed.taskInvalidations)));
    disposers.add(hub.onTodo(publish(changed.todoInvalidations)));
    disposers.add(hub.onListening(publish(changed.listeningInvalidations)));
    disposers.add(hub.onCapture(publish(changed.captureInvalidations)));
    disposers.add(hub.onEditor(publish(changed.editorInvalidations)));
    disposers.add(hub.onResource(publish(changed.resourceInvalidations)));
    disposers.add(hub.onCard(publish(changed.cardInvalidations)));
    disposers.add(hub.onInsight(publish(changed.insightInvalidations)));
    disposers.add(hub.onTopic(publish(changed.topicInvalidations)));
    disposers.add(hub.onSidekick(publish(changed.sidekickInvalidations)));
    disposers.add(hub.onReconnected(() => void notifyZeluQueryReconnected().catch(() => {})));
    return () => disposers.dispose();
  }, [reportsTasks]);
}
