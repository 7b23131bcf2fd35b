import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChatSidebar } from '../../chat/chat-sidebar.ts';
import { useChatComposerRoutineControls } from '../../chat/composer/use-composer-routines.ts';
import { useChatComposerSkillControls } from '../../chat/composer/use-composer-skills.ts';
import { ChatSurface } from '../../chat/feed/chat-surface.tsx';
import { type RoutineAnchors, RoutineAnchorsContext } from '../../chat/feed/routine-anchors.ts';
import { renderRuntimeChatFeed } from '../../chat/feed/runtime-chat-feed.tsx';
import sideChat from '../../chat/feed/side-chat.module.css';
import { useChatSessionRead } from '../../chat/page/use-chat-session-read.ts';
import { useListeningControls } from '../../chat/page/use-listening-controls.ts';
import { runtimeComposerProps } from '../../chat/runtime/composer-props.ts';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import { IndependentChatRuntimeProvider } from '../../chat/runtime/workspace-runtimes.tsx';
import { ChatCardHostContext } from '../../content/cards/card-host.ts';
import { useChatCardHostController } from '../../content/cards/host/chat-card-host.ts';
import { useChatVoiceInput } from '../../dictation/use-chat-voice-input.ts';
import { routineChatId } from '../../routines/routine-chat-id.ts';
import { RoutineChatOpeningPage } from '../../routines/routine-chat-opening-page.tsx';
import { RoutineChatTitle } from '../../routines/routine-chat-title.tsx';
import { TaskCreateDialog } from '../../tasks/task-create-dialog.tsx';
import { classNames } from '../../ui/class-names.ts';
import { useLatest } from '../../use-latest.ts';
import { useSidekickDividerNavigation } from '../../workspace/divider-navigation.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import styles from './routine-chat.module.css';
import type { ListeningRoutine } from './routine-list.ts';

export interface ListeningRoutineChatProps {
  routine: ListeningRoutine;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
}

/** A routine's own chat, with all that it has found, for a panel of the listening page. */
export function ListeningRoutineChat({ routine, onOpenRoute }: ListeningRoutineChatProps) {
  const { opened, retry } = useRoutineChat(routine.id);
  if (typeof opened !== 'number') {
    return (
      <ListeningRoutineChatFrame routine={routine} working={false}>
        <RoutineChatOpeningPage failed={opened === 'failed'} onRetry={retry} />
      </ListeningRoutineChatFrame>
    );
  }
  return (
    <IndependentChatRuntimeProvider key={opened} target={{ kind: 'session', session: { chatId: opened, chatType: 'routine_chat' } }}>
      <RoutineChatBody routine={routine} onOpenRoute={onOpenRoute} />
    </IndependentChatRuntimeProvider>
  );
}

/** Finds the routine's chat, or creates it. What comes for a routine that isn't asked for any more is dropped. */
function useRoutineChat(routineId: string) {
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

interface FrameProps {
  routine: ListeningRoutine;
  /** The routine is writing. */
  working: boolean;
  children: ReactNode;
}

const ListeningRoutineChatFrame = ({ routine: { name, icon, iconUrl, status }, working, children }: FrameProps) => (
  <section className={styles.frame} aria-label={name}>
    <header>
      <RoutineChatTitle name={name} icon={icon} iconUrl={iconUrl} working={working} paused={status === 'paused'} />
    </header>
    <div className={classNames(styles.body, sideChat.chat)}>{children}</div>
  </section>
);

function RoutineChatBody({ routine, onOpenRoute }: ListeningRoutineChatProps) {
  const { t } = useTranslation();
  const { chat, composer, chatList, sendMessage, mainRunSuccessNonce } = useChatRuntimeView();
  const { selectedChatId, state } = chat;
  const onLiveEdgeChange = useChatSessionRead({
    chatId: selectedChatId,
    unread: chatList.sessions.find(({ chatId }) => chatId === selectedChatId)?.unread,
    onMarkRead: chatList.markRead,
  });
  const { host, todoEdit } = useChatCardHostController({
    mainChatId: selectedChatId ?? undefined,
    onOpenRoute,
    onSendMessage: sendMessage,
    claimPendingListeningRecapRefresh: chat.claimPendingListeningRecapRefresh,
  });
  const { id } = routine;
  const anchors = useMemo<RoutineAnchors>(
    () => ({ onOpenDetails: () => onOpenRoute({ routeId: 'sidekick', sidekickId: id }) }),
    [onOpenRoute, id],
  );
  const voice = useChatVoiceInput({ draft: composer.draft, onDraftChange: composer.setDraft });
  const listening = useListeningControls();
  const skills = useChatComposerSkillControls(composer, onOpenRoute, mainRunSuccessNonce);
  const routines = useChatComposerRoutineControls(composer, onOpenRoute);
  const onOpenSidekick = useSidekickDividerNavigation(onOpenRoute);
  return (
    <ListeningRoutineChatFrame routine={routine} working={state.serverTurn.running && state.serverTurn.routine}>
      <ChatCardHostContext value={host}>
        <RoutineAnchorsContext value={anchors}>
          <ChatSurface
            state={state}
            messageCount={chat.messageCount}
            freshSession={chat.freshSession}
            chatId={selectedChatId}
            landingWhenEmpty={false}
            emptyTitle={null}
            hideEmptyHint
            hideSidekickAttribution
            transparentBackground
            renderFeed={renderRuntimeChatFeed}
            onLiveEdgeChange={onLiveEdgeChange}
            onOpenRoute={onOpenRoute}
            onOpenSidekick={onOpenSidekick}
            composer={{
              ...runtimeComposerProps({ chat, composer }),
              pageReference: composer.pageReference,
              onRemovePageReference: composer.removePageReference,
              placeholder: t('chat.routine.composerPlaceholder', { name: routine.name }),
              voice,
              listening,
              skills,
              routines,
            }}
          />
          <TaskCreateDialog {...todoEdit} />
        </RoutineAnchorsContext>
      </ChatCardHostContext>
    </ListeningRoutineChatFrame>
  );
}
