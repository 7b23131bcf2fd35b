import { createContext, type ReactNode, useContext, useLayoutEffect, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { type HomeChatLocation, HomeRoutineChatNavigation } from './navigation.ts';

const HomeRoutineChatContext = createContext<HomeRoutineChatNavigation | null>(null);

/** Null outside the workspace. */
export const useHomeRoutineChatNavigation = (): HomeRoutineChatNavigation | null => useContext(HomeRoutineChatContext);

interface HomeRoutineChatProviderProps {
  location: HomeChatLocation;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
  onCloseAskPanel: () => void;
  children: ReactNode;
}

/** Lets the home page open chats, and the chat page know what was opened. */
export function HomeRoutineChatProvider({ location, onOpenRoute, onCloseAskPanel, children }: HomeRoutineChatProviderProps) {
  const navigation = useHomeRoutineChatOwner(location, onOpenRoute, onCloseAskPanel);
  return <HomeRoutineChatContext value={navigation}>{children}</HomeRoutineChatContext>;
}

export function useHomeRoutineChatOwner(
  { key, url, visible, askPanelOpen }: HomeChatLocation,
  onOpenRoute: (target: WorkspaceOpenTarget) => void,
  onCloseAskPanel: () => void,
): HomeRoutineChatNavigation {
  const latest = useLatest({ onOpenRoute, onCloseAskPanel });
  const [navigation] = useState(
    () =>
      new HomeRoutineChatNavigation({
        create: createRoutineChat,
        navigate: (target) => latest.current.onOpenRoute(target),
        closeAskPanel: () => latest.current.onCloseAskPanel(),
        onFailure: () => notify.error(i18n.t('forYou.feed.loadFailed'), { id: 'home' }),
      }),
  );
  useLayoutEffect(() => {
    navigation.start();
    return () => navigation.stop();
  }, [navigation]);
  useLayoutEffect(() => navigation.setLocation({ key, url, visible, askPanelOpen }), [navigation, key, url, visible, askPanelOpen]);
  return navigation;
}

async function createRoutineChat(routineId: string): Promise<number> {
  const created = await window.zelu?.chat.createSession({ chatType: 'routine_chat', routineId });
  if (!created?.ok) throw new Error('Routine Chat unavailable');
  return Number(created.chatId);
}
