import { type ReactNode, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Conversation } from '../../chat/conversation.tsx';
import sideChat from '../../chat/feed/side-chat.module.css';
import { AskZeluPanelHeader } from '../../chat/feed/toolbar-pieces.tsx';
import { RoutineOutputs, useRoutineOutputs } from '../../chat/outputs/routine-outputs.tsx';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import { useHomeReferenceRecovery } from '../../home/chats/use-home-reference-recovery.ts';
import { classNames } from '../../ui/class-names.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import type { OpenOutput } from '../../workspace/open-output.ts';
import { useFocusAfterPanel } from '../../workspace/page-focus.ts';
import styles from './ask-zelu-panel.module.css';
import { type AskPanelSessionOptions, useAskPanelSession } from './use-ask-panel-session.ts';

export interface AskZeluPanelProps extends AskPanelSessionOptions {
  /** Takes the place of the panel's own header. */
  homeHeader?: ReactNode;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
  /** Opens what a routine has made; without it, `onOpenRoute` does. */
  onOpenOutput?: OpenOutput;
  onClose: () => void;
}

/** The chat beside a page, in the conversation of the nearest runtime. */
export function AskZeluPanel({ homeHeader, onOpenRoute, onOpenOutput, onClose, ...session }: AskZeluPanelProps) {
  const { t } = useTranslation();
  const { chat, mainRunSuccessNonce } = useChatRuntimeView();
  const { state, target } = session;
  const panelRef = useRef<HTMLElement>(null);
  useFocusAfterPanel(panelRef, state !== 'leaving');
  const { selectedChatId } = chat;
  useAskPanelSession(session);
  useHomeReferenceRecovery(target?.home);

  const isRoutineChat = chatTypeOf(target) === 'routine_chat';
  const outputs = useRoutineOutputs(isRoutineChat ? (selectedChatId ?? 'new') : null);
  const isBoundChat = target?.kind === 'session' && target.session.chatId === selectedChatId;
  const routineId = target?.request?.routineId ?? (isBoundChat ? chat.state.routineRef?.routineId : undefined);

  return (
    <aside
      ref={panelRef}
      className={styles.panel}
      aria-label={t('common.askZelu')}
      data-ask-zelu-panel="true"
      data-shell-part="ask-zelu-panel"
      data-state={state}
    >
      {homeHeader ?? (
        <AskZeluPanelHeader {...(isRoutineChat && { artifacts: outputs.button, artifactsRef: outputs.button.ref })} onClose={onClose} />
      )}
      <div className={classNames(styles.body, sideChat.chat)} data-app-region-viewport="true">
        <Conversation
          onOpenRoute={onOpenRoute}
          about={target?.home ? 'homeItem' : 'pageBeside'}
          countsAsRead={state === 'visible' ? 'whenOpened' : 'never'}
          hideSidekickAttribution={isRoutineChat}
          floatingPanel={
            isRoutineChat && (
              <RoutineOutputs
                {...outputs.panel}
                routineId={routineId}
                refreshNonce={mainRunSuccessNonce}
                onOpen={(target) =>
                  onOpenOutput && selectedChatId !== null
                    ? onOpenOutput(target, { chatId: selectedChatId, chatType: 'routine_chat' })
                    : onOpenRoute(target)
                }
              />
            )
          }
        />
      </div>
    </aside>
  );
}

export function chatTypeOf(target: AskPanelSessionOptions['target']): string | undefined {
  return target?.kind === 'session' ? target.session.chatType : target?.request.chatType;
}
