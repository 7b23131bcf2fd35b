import Pencil from 'lucide-react/icons/pencil';
import Trash from 'lucide-react/icons/trash-2';
import { useCallback, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { HomeRoutineChatDetailPanel } from '../../home/chats/chat-detail-panel.tsx';
import { HomeRoutineArtifactsPanel } from '../../home/chats/routine-artifacts-panel.tsx';
import { RoutineChatDetails } from '../../routines/details/routine-chat-details.tsx';
import type { SidekickEntry } from '../../routines/models.ts';
import { formatRoutineChatIntro } from '../../routines/routine-data.ts';
import { RoutineShareSheet } from '../../routines/sharing/share-sheet.tsx';
import { useRoutineList } from '../../routines/use-routine-list.ts';
import { useRoutineRowMenu } from '../../routines/use-routine-row-menu.ts';
import { openCardReference } from '../../ui/links/open-link.ts';
import { useScreenKey } from '../../ui/transitions/screen-stack.tsx';
import { DetailPageActions } from '../../ui/workspace/detail-page-actions.tsx';
import { useWorkspaceContentTitle } from '../../workspace/content-titles.tsx';
import { useSidekickDividerNavigation } from '../../workspace/divider-navigation.ts';
import { useOpenOutput } from '../../workspace/open-output.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { WorkspaceSidePanel } from '../../workspace/side-panel.tsx';
import { useChatSessionActions } from '../chat-session-actions.ts';
import { Conversation } from '../conversation.tsx';
import { type RoutineAnchors, RoutineAnchorsContext, triggerKindOfText } from '../feed/routine-anchors.ts';
import { ChatOutputsButton } from '../feed/toolbar-pieces.tsx';
import { FloatingOutputs, RoutineOutputs, useRoutineOutputs } from '../outputs/routine-outputs.tsx';
import { useChatRuntimeView } from '../runtime/use-chat-runtime.ts';
import { WorkspaceChatRuntimeBoundary, WorkspaceChatRuntimeLease } from '../runtime/workspace-runtimes.tsx';
import { ChatPageTitle } from './chat-titles.tsx';
import { describePageChat } from './page-chat.ts';
import { useHomePanels } from './use-home-panels.ts';
import { useRoutineDetailsPanel } from './use-routine-details-panel.ts';

/** A chat on a page of its own, in the conversation that the workspace keeps for the page. */
export function ChatPageRoute(props: WorkspacePageProps) {
  const runtimeKey = `page:${useScreenKey()}`;
  return (
    <WorkspaceChatRuntimeLease runtimeKey={runtimeKey}>
      <WorkspaceChatRuntimeBoundary runtimeKey={runtimeKey}>
        <ChatPageView {...props} />
      </WorkspaceChatRuntimeBoundary>
    </WorkspaceChatRuntimeLease>
  );
}

function ChatPageView({ detailTarget, onOpenRoute }: WorkspacePageProps) {
  const { t } = useTranslation();
  const { chat, chatList, composer, mainRunSuccessNonce } = useChatRuntimeView();
  const { selectedChatId, freshSession, state } = chat;
  const session = freshSession ? undefined : chatList.sessions.find(({ chatId }) => chatId === selectedChatId);
  const { isRoutineChat, routine, capabilities, title } = describePageChat({
    freshSession,
    listed: session,
    linkedType: detailTarget?.routeId === 'chat' ? detailTarget.chatType : undefined,
    reference: state.routineRef,
    author: chat.routine,
  });
  const record = useRoutineList(routine !== undefined).data?.sidekicks.find(({ id }) => id === routine?.id);
  const openSidekick = useSidekickDividerNavigation(onOpenRoute);

  // The first message is about to give the chat its title.
  const isBeingNamed = freshSession || chat.creatingSession || chat.submittingMessage;
  const shownTitle = title || (isBeingNamed ? '' : t('chat.session.untitled'));
  useWorkspaceContentTitle(detailTarget ?? 'chat', freshSession ? null : shownTitle);

  const startAnew = useCallback(() => onOpenRoute('chat'), [onOpenRoute]);
  const { requestRename, requestDelete } = useChatSessionActions({ selectedChatId, onDeletedSelected: startAnew });
  const routineMenu = useRoutineRowMenu(isRoutineChat, startAnew);
  const chatMenu = session && [
    { label: t('chat.session.rename.action'), icon: Pencil, onClick: () => requestRename(session) },
    { label: t('common.delete'), icon: Trash, danger: true, onClick: () => requestDelete(session) },
  ];

  // Nothing more is known of a routine that was deleted.
  const ownRoutine = isRoutineChat ? record : undefined;
  const details = useRoutineDetailsPanel(ownRoutine?.id, chat.messageCount);
  const anchors = useRoutineAnchors(ownRoutine, details.open);
  const outputs = useRoutineOutputs(isRoutineChat ? selectedChatId : null);
  const { artifacts, ...home } = useHomePanels(outputs.open, details.isOpen);
  const openOutput = useOpenOutput();

  return (
    <RoutineAnchorsContext value={anchors}>
      <ChatPageTitle
        title={shownTitle}
        isRoutineChat={isRoutineChat}
        routine={routine}
        record={record}
        working={state.serverTurn.running && state.serverTurn.routine}
        onOpenSidekick={openSidekick}
        detailsOpen={details.isOpen}
        onToggleDetails={ownRoutine && details.toggle}
      />
      <DetailPageActions menu={(isRoutineChat ? routineMenu(routine?.id, capabilities) : undefined) ?? chatMenu}>
        {isRoutineChat && <ChatOutputsButton {...outputs.button} />}
      </DetailPageActions>
      <Conversation
        offers={{ listening: true, skills: true, routines: true }}
        onOpenRoute={onOpenRoute}
        landing={!home.messageLocation && !artifacts}
        messageLocation={home.messageLocation}
        hideSidekickAttribution
        {...(isRoutineChat && { emptyTitle: formatRoutineChatIntro(record) ?? null })}
        {...(isRoutineChat && routine && { placeholder: t('chat.routine.composerPlaceholder', { name: routine.name }) })}
        floatingPanel={
          isRoutineChat &&
          selectedChatId !== null &&
          (artifacts ? (
            <FloatingOutputs {...outputs.panel}>
              {(panelRef) => (
                <HomeRoutineArtifactsPanel
                  id={outputs.panel.id}
                  panelRef={panelRef}
                  {...artifacts}
                  onOpen={(row) => {
                    details.close();
                    outputs.close();
                    home.openArtifact(row);
                  }}
                />
              )}
            </FloatingOutputs>
          ) : (
            <RoutineOutputs
              {...outputs.panel}
              routineId={routine?.id}
              refreshNonce={mainRunSuccessNonce}
              onOpen={(target) => openOutput(target, { chatId: selectedChatId, chatType: 'routine_chat' })}
              todosOf={capabilities?.builtin === 'todo' ? selectedChatId : undefined}
            />
          ))
        }
      />
      {home.detail && (
        <HomeRoutineChatDetailPanel
          {...home.detail}
          key={home.detail.key}
          onOpenRoute={onOpenRoute}
          onClose={() => {
            home.closeDetail();
            if (artifacts) outputs.open();
          }}
        />
      )}
      {details.descriptor && !home.detail && (
        <WorkspaceSidePanel descriptor={details.descriptor}>
          {details.mounted && (
            <RoutineChatDetails
              details={details.details}
              record={record}
              canEdit={capabilities?.canEdit}
              onClose={details.close}
              onShare={details.onShare}
              onOpenReference={openCardReference}
              onUploadReferences={(files) => {
                chat.attachFiles(files);
                composer.requestFocus();
              }}
              onAddLink={composer.requestFocus}
            />
          )}
        </WorkspaceSidePanel>
      )}
      {/* It stays when the panel gives way to a window that became narrow. */}
      {ownRoutine && <RoutineShareSheet {...details.shareSheet} />}
    </RoutineAnchorsContext>
  );
}

/** Lets the lines above a routine's answers say what made it run, and lead to its details. */
function useRoutineAnchors(record: SidekickEntry | undefined, onOpenDetails: () => void): RoutineAnchors | null {
  return useMemo(() => {
    if (!record) return null;
    const { triggerText, nextRunAt } = record;
    return { triggerText, triggerKind: triggerKindOfText(triggerText, nextRunAt), onOpenDetails };
  }, [record, onOpenDetails]);
}
