import { useChatRuntimeObject } from '../../chat/runtime/chat-runtime.ts';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import { Store, useStore } from '../../store.ts';
import { useScreenActive } from '../../ui/transitions/screen-stack.tsx';
import { useShown } from '../../ui/transitions/use-shown.ts';
import type { HomeChatEntry, HomeShownChat } from './navigation.ts';
import { useHomeRoutineChatNavigation } from './navigation-provider.tsx';
import { useHomeReferenceRecovery } from './use-home-reference-recovery.ts';

const NO_ENTRY = new Store<HomeChatEntry | null>(null);
const NEVER = new Store(false);

export interface HomeChatPresentation {
  /** What the home page has opened in the chat that is shown here. */
  readonly entry: HomeChatEntry | null;
  readonly visible: boolean;
}

/** Does in a chat what the home page has opened it for, once the user sees it. */
export function useHomeRoutineChatPresentation(): HomeChatPresentation {
  const navigation = useHomeRoutineChatNavigation();
  const { composer } = useChatRuntimeObject();
  const chat = useShownChat();
  const opened = useStore(navigation?.entry ?? NO_ENTRY);
  const entry = opened?.chatId === chat.chatId ? opened : null;
  const visible = useIsChatUncovered();
  useShown(entry && visible && chat.ready ? entry : undefined, (entry) => {
    navigation?.present(entry, chat, (reference) => composer.stageHomeReference(reference));
  });
  useHomeReferenceRecovery(entry?.opening.home);
  return { entry, visible };
}

/** Whether the chat's page is the one that shows, with nothing above it. */
export function useIsChatUncovered(): boolean {
  const isUncovered = useStore(useHomeRoutineChatNavigation()?.visible ?? NEVER);
  return useScreenActive() && isUncovered;
}

export function useShownChat(): HomeShownChat {
  const { selectedChatId, state } = useChatRuntimeView().chat;
  return { chatId: selectedChatId, ready: state.hydrated && state.status !== 'loading' && !state.error };
}
