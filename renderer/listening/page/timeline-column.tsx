import { useCallback, useEffect, useMemo, useState } from 'react';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import { CardHost } from '../../content/cards/host/card-host.tsx';
import { ListeningFocusTimeline } from '../../timeline/focus-timeline.tsx';
import type { RoutineRoster } from '../../timeline/routine-roster.ts';
import type { TimelineReplyReference } from '../../timeline/timeline-reply.ts';
import { type TimelineCaptureVM, timelineCaptureTarget } from '../../timeline/timeline-rows.ts';
import type { ListeningTimeline } from '../../timeline/use-listening-timeline.ts';
import { listeningRecapTarget, type WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { ListeningRoutineChat } from '../routines/routine-chat.tsx';
import { ListeningRoutineList } from '../routines/routine-list-panel.tsx';
import { useListeningRoutineList, useListeningRoutines, useMarkListeningRoutineRead } from '../routines/use-routine-list.ts';

export interface TimelineColumnProps extends ListeningTimeline {
  chatId: number | null;
  live: boolean;
  /** Zelu says nothing unasked at present. */
  silent: boolean;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
  /** The user answers a row, which the composer of the ask panel names by then. */
  onReply: () => void;
  /** The outputs panel lies over the same place as what the routines' marks open. */
  outputsOpen: boolean;
  onCloseOutputs: () => void;
}

type DockPanel = { readonly kind: 'list' } | { readonly kind: 'chat'; readonly routineId: string };

/** The timeline of the session on the page, with its routines. */
export function TimelineColumn({ timeline, retry, loadOlder, chatId, live, onOpenRoute, onReply, ...shared }: TimelineColumnProps) {
  const { chat, composer, sendMessage } = useChatRuntimeView();
  const { stageTimelineReply } = composer;
  const reply = useCallback(
    (reference: TimelineReplyReference) => {
      stageTimelineReply(reference);
      onReply();
    },
    [stageTimelineReply, onReply],
  );
  const openCapture = useCallback((capture: TimelineCaptureVM) => onOpenRoute(timelineCaptureTarget(capture)), [onOpenRoute]);
  const openRecap = useCallback(
    (recapId?: string) => {
      if (chatId !== null) onOpenRoute(listeningRecapTarget(chatId, recapId));
    },
    [onOpenRoute, chatId],
  );

  const { roster, dockPanel, openRoutineChat } = useRoutineDock({ chatId, listeningId: timeline.listeningId, onOpenRoute, ...shared });
  return (
    <CardHost
      chatId={chatId}
      onOpenRoute={onOpenRoute}
      onSendMessage={sendMessage}
      claimPendingListeningRecapRefresh={chat.claimPendingListeningRecapRefresh}
    >
      <ListeningFocusTimeline
        timeline={timeline}
        ownerChatId={chatId}
        live={live}
        routines={roster}
        dockPanel={dockPanel}
        onRetry={retry}
        onLoadOlder={loadOlder}
        onReply={reply}
        onOpenSidekick={openRoutineChat}
        onOpenCapture={openCapture}
        onOpenRecap={openRecap}
      />
    </CardHost>
  );
}

interface RoutineDockOptions extends Pick<TimelineColumnProps, 'chatId' | 'silent' | 'onOpenRoute' | 'outputsOpen' | 'onCloseOutputs'> {
  listeningId: string;
}

/** The session's routines, and what the user has opened of them below their marks. */
function useRoutineDock({ chatId, listeningId, silent, onOpenRoute, outputsOpen, onCloseOutputs }: RoutineDockOptions) {
  const [panel, setPanel] = useState<DockPanel>();
  useEffect(() => {
    if (outputsOpen) setPanel(undefined);
  }, [outputsOpen]);
  const routines = useListeningRoutines(chatId, listeningId || undefined);
  const list = useListeningRoutineList(chatId, listeningId || undefined, panel?.kind === 'list');
  const markRead = useMarkListeningRoutineRead(chatId, listeningId || undefined);

  const openRoutineChat = useCallback(
    async (routineId: string) => {
      onCloseOutputs();
      setPanel({ kind: 'chat', routineId });
      markRead(routineId);
    },
    [markRead, onCloseOutputs],
  );
  const openedId = panel?.kind === 'chat' ? panel.routineId : undefined;
  const roster = useMemo<RoutineRoster>(() => {
    const close = () => setPanel(undefined);
    return {
      routines,
      paused: silent,
      onToggleRoutineChat: (routineId) => (routineId === openedId ? close() : void openRoutineChat(routineId)),
      onToggleRoutineList() {
        onCloseOutputs();
        setPanel((last) => (last?.kind === 'list' ? undefined : { kind: 'list' }));
      },
      onCloseDockPanel: close,
      onOpenRoutinesPage: (sidekickId) => onOpenRoute(sidekickId ? { routeId: 'sidekick', sidekickId } : { routeId: 'sidekick-all' }),
    };
  }, [routines, silent, openedId, openRoutineChat, onCloseOutputs, onOpenRoute]);

  const opened = list.sections.flatMap(({ rows }) => rows).find(({ routine }) => routine.id === openedId)?.routine;
  const dockPanel = useMemo(() => {
    if (panel?.kind === 'list') {
      const onOpenRoutine = ({ routine }: { readonly routine: { readonly id: string } }) => void openRoutineChat(routine.id);
      return { kind: 'list' as const, content: <ListeningRoutineList list={list} onOpenRoutine={onOpenRoutine} /> };
    }
    return (
      opened && { kind: 'chat' as const, content: <ListeningRoutineChat key={opened.id} routine={opened} onOpenRoute={onOpenRoute} /> }
    );
  }, [panel, list, opened, openRoutineChat, onOpenRoute]);
  return { roster, dockPanel, openRoutineChat };
}
