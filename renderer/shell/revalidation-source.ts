import { useEffect } from 'react';
import type { EventCase, ModuleEvents } from '../../common/agent-events.ts';
import { Disposers } from '../../common/concurrency/disposers.ts';
import { followDeletions } from '../files/deleted-files.ts';
import { invalidateSpeakerBindings } from '../people/speaker-bindings.ts';
import { getZeluEventHub } from '../server/event-hub.ts';
import * as changed from '../server/invalidation.ts';
import { listeningEventChatId } from '../server/listening-events.ts';
import { notifyZeluQueryInvalidations, notifyZeluQueryReconnected } from '../server/revalidation.ts';
import { trackAgentTaskStatusEvent } from '../tasks/task-reports.ts';

/** Events after which a listening chat may have other speakers, or speakers that can't be named any more. */
const LISTENING_LIFECYCLE_CASES: ReadonlySet<string | undefined> = new Set<EventCase<'listening'>>([
  ...(['sessionStarted', 'statusChanged', 'sessionClosed', 'finalized', 'messageReady', 'summaryReady'] as const),
]);

function forgetSpeakers(event: ModuleEvents['listening']): void {
  const chatId = listeningEventChatId(event);
  if (chatId !== null && LISTENING_LIFECYCLE_CASES.has(event.kind?.$case)) invalidateSpeakerBindings(chatId);
}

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
        // The query itself reports a failed read.
        if (keys.size > 0) notifyZeluQueryInvalidations(keys).catch(() => {});
      };
    if (reportsTasks) disposers.add(hub.onTask(trackAgentTaskStatusEvent));
    disposers.add(hub.onTask(publish(changed.taskInvalidations)));
    disposers.add(hub.onTodo(publish(changed.todoInvalidations)));
    disposers.add(hub.onListening(forgetSpeakers));
    disposers.add(hub.onListening(publish(changed.listeningInvalidations)));
    disposers.add(hub.onCapture(publish(changed.captureInvalidations)));
    disposers.add(hub.onEditor(publish(changed.editorInvalidations)));
    disposers.add(hub.onResource(followDeletions));
    disposers.add(hub.onResource(publish(changed.resourceInvalidations)));
    disposers.add(hub.onCard(publish(changed.cardInvalidations)));
    disposers.add(hub.onInsight(publish(changed.insightInvalidations)));
    disposers.add(hub.onTopic(publish(changed.topicInvalidations)));
    disposers.add(hub.onSidekick(publish(changed.sidekickInvalidations)));
    disposers.add(hub.onReconnected(() => invalidateSpeakerBindings()));
    disposers.add(() => invalidateSpeakerBindings());
    disposers.add(hub.onReconnected(() => void notifyZeluQueryReconnected().catch(() => {})));
    return () => disposers.dispose();
  }, [reportsTasks]);
}
