import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Conversation } from '../../chat/conversation.tsx';
import { type RoutineAnchors, RoutineAnchorsContext } from '../../chat/feed/routine-anchors.ts';
import sideChat from '../../chat/feed/side-chat.module.css';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import { IndependentChatRuntimeProvider } from '../../chat/runtime/workspace-runtimes.tsx';
import { requestRoutineDetails } from '../../routines/details/details-request.ts';
import { RoutineChatOpeningPage } from '../../routines/routine-chat-opening-page.tsx';
import { RoutineChatTitle } from '../../routines/routine-chat-title.tsx';
import { useRoutineChat } from '../../routines/use-routine-chat.ts';
import { classNames } from '../../ui/class-names.ts';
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
  const { serverTurn } = useChatRuntimeView().chat.state;
  const { id, name } = routine;
  const anchors = useMemo<RoutineAnchors>(
    () => ({
      onOpenDetails() {
        requestRoutineDetails(id);
        onOpenRoute({ routeId: 'sidekick', sidekickId: id });
      },
    }),
    [onOpenRoute, id],
  );
  return (
    <ListeningRoutineChatFrame routine={routine} working={serverTurn.running && serverTurn.routine}>
      <RoutineAnchorsContext value={anchors}>
        <Conversation
          offers={{ listening: true, skills: true, routines: true }}
          placeholder={t('chat.routine.composerPlaceholder', { name })}
          onOpenRoute={onOpenRoute}
          emptyTitle={null}
          hideSidekickAttribution
          transparentBackground
        />
      </RoutineAnchorsContext>
    </ListeningRoutineChatFrame>
  );
}
