import { useCallback } from 'react';
import { useChatSidebar } from '../chat/chat-sidebar.ts';
import { routineChatId } from '../routines/routine-chat-id.ts';
import { useRoutineList } from '../routines/use-routine-list.ts';
import { useLatest } from '../use-latest.ts';
import type { WorkspaceOpenTarget } from '../workspace/navigation/targets.ts';

/** Opens the user's own to-dos, which belong to the chat of the routine that reminds of them. */
export function useMyTodosOpener(onOpenRoute: (target: WorkspaceOpenTarget) => void): () => Promise<void> {
  const latest = useLatest({ onOpenRoute, routines: useRoutineList().data, sessions: useChatSidebar().chatList.sessions });
  return useCallback(async () => {
    const { onOpenRoute, routines, sessions } = latest.current;
    const routine = routines?.sidekicks.find(({ isBuiltin }) => isBuiltin);
    if (!routine) throw new Error('The routine with the to-dos is unknown.');
    onOpenRoute({ routeId: 'my-todos', chatId: await routineChatId(routine.id, sessions) });
  }, [latest]);
}
