import { useEffect, useState } from 'react';
import { useChatSidebar } from '../chat/chat-sidebar.ts';
import { useLatest } from '../use-latest.ts';
import { routineChatId } from './routine-chat-id.ts';

/** Finds a routine's chat, or creates it. What comes for a routine that isn't asked for any more is dropped. */
export function useRoutineChat(routineId: string) {
  const sessions = useLatest(useChatSidebar().chatList.sessions);
  const [attempt, setAttempt] = useState({ routineId, count: 0 });
  const [answer, setAnswer] = useState<{ readonly to: typeof attempt; readonly opened: number | 'failed' }>();
  if (attempt.routineId !== routineId) setAttempt({ routineId, count: 0 });
  useEffect(() => {
    let isWanted = true;
    const settle = (opened: number | 'failed') => isWanted && setAnswer({ to: attempt, opened });
    routineChatId(attempt.routineId, sessions.current).then(settle, () => settle('failed'));
    return () => {
      isWanted = false;
    };
  }, [attempt, sessions]);
  return {
    opened: answer?.to === attempt ? answer.opened : 'opening',
    retry: () => setAttempt(({ count }) => ({ routineId, count: count + 1 })),
  };
}
