import { useEffect, useEffectEvent } from 'react';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { useWorkspaceRecordRemoval } from '../../workspace/record-removal.tsx';
import { RoutineChatOpeningPage } from '../routine-chat-opening-page.tsx';
import { useRoutineChat } from '../use-routine-chat.ts';

export interface RoutineChatOpeningProps {
  routineId: string;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
}

/** A routine's page is its chat. This leads there, and leaves no page behind: going back would lead there again. */
export function RoutineChatOpening({ routineId, onOpenRoute }: RoutineChatOpeningProps) {
  const { opened, retry } = useRoutineChat(routineId);
  const removeRecord = useWorkspaceRecordRemoval();
  const leave = useEffectEvent((chatId: number) => {
    onOpenRoute({ routeId: 'chat', chatId, chatType: 'routine_chat' });
    removeRecord({ routeId: 'sidekick', sidekickId: routineId });
  });
  useEffect(() => {
    if (typeof opened === 'number') leave(opened);
  }, [opened]);
  return <RoutineChatOpeningPage failed={opened === 'failed'} onRetry={retry} />;
}
