import { useContext, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatMessageHandoffContext } from '../../chat/runtime/use-chat-runtime.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useSteadyRecord } from '../../use-steady-record.ts';
import { useWorkspaceContentTitle } from '../../workspace/content-titles.tsx';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import type { SidekickTemplate } from '../models.ts';
import { confirmRoutineStopSharing } from '../routine-actions.ts';
import { RoutineShareReceiveSheet } from '../sharing/receive-sheet.tsx';
import { createRoutineShareApi, createSharedRoutineApi } from '../sharing/share-clients.ts';
import { RoutineShareSheet } from '../sharing/share-sheet.tsx';
import { useSharedRoutines } from '../sharing/shared-routines.ts';
import { useRoutineShare } from '../sharing/use-routine-share.ts';
import { useRoutineShareReceive } from '../sharing/use-routine-share-receive.ts';
import { RoutineCreateDialog } from './create-dialog.tsx';
import { SidekickHomePage, type SidekickLibraryControls } from './home-page.tsx';
import { SidekickListPage } from './list-page.tsx';
import { RoutineChatOpening } from './routine-chat-opening.tsx';
import type { SidekickControls } from './sidekick-card.tsx';
import { useSidekickListViewModel } from './use-list-view-model.ts';
import { useSidekickActionsController } from './use-routine-actions.ts';

/** The pages of the routines: their home, the list of all that the user has, and the way to the chat of one. */
export function SidekickRoute({ detailTarget, onOpenRoute }: WorkspacePageProps) {
  if (detailTarget?.routeId === 'sidekick') {
    const { sidekickId } = detailTarget;
    return <RoutineChatOpening key={sidekickId} routineId={sidekickId} onOpenRoute={onOpenRoute} />;
  }
  return (
    <SidekickDirectory
      showsAll={detailTarget?.routeId === 'sidekick-all'}
      initialTemplateId={detailTarget?.routeId === 'sidekick-template' ? detailTarget.templateId : undefined}
      onOpenRoute={onOpenRoute}
    />
  );
}

interface SidekickDirectoryProps extends Pick<WorkspacePageProps, 'onOpenRoute'> {
  showsAll: boolean;
  initialTemplateId: string | undefined;
}

const nothing = () => {};

function SidekickDirectory({ showsAll, initialTemplateId, onOpenRoute }: SidekickDirectoryProps) {
  const { t } = useTranslation();
  const onSendChatMessage = useContext(ChatMessageHandoffContext) ?? nothing;
  const list = useSidekickListViewModel();
  const { createDialog, library, sidekicks: actions } = useSidekickActionsController({ list, onOpenRoute, onSendChatMessage });
  const { sidekicks, sheets } = useSharing(actions, onOpenRoute);
  useLinkedTemplate(initialTemplateId, list.library?.templates, library);
  const title = t('sidekick.home.mineTitle');
  useWorkspaceContentTitle(showsAll ? { routeId: 'sidekick-all' } : null, title);

  if (showsAll) {
    return (
      <>
        <SidekickListPage title={title} state={list.state} view={list.view} onRetry={list.retry} sidekicks={sidekicks} />
        {sheets}
      </>
    );
  }
  const { onOpen, ...dialog } = createDialog;
  return (
    <>
      <SidekickHomePage
        state={list.homeState}
        view={list.home}
        onRetry={list.retry}
        sidekicks={sidekicks}
        onCreate={onOpen}
        library={library}
      />
      <RoutineCreateDialog {...dialog} />
      {sheets}
    </>
  );
}

/** Gives routines away, and shows those of others whose links were opened. */
function useSharing(actions: SidekickControls, onOpenRoute: WorkspacePageProps['onOpenRoute']) {
  const [shareApi] = useState(createRoutineShareApi);
  const [sharedApi] = useState(createSharedRoutineApi);
  const { onShare, sheet } = useRoutineShare(shareApi);
  const received = useRoutineShareReceive({
    api: sharedApi,
    onOpenRoutine: (sidekickId) => onOpenRoute({ routeId: 'sidekick', sidekickId }),
    onOpenChat: (chatId) => onOpenRoute({ routeId: 'chat', chatId, chatType: 'main_chat' }),
    onReturn: () => onOpenRoute('sidekick'),
  });
  const shared = useSharedRoutines();
  const sidekicks = useSteadyRecord<SidekickControls>({ ...actions, onShare, shared, onStopSharing: confirmRoutineStopSharing });
  return {
    sidekicks,
    sheets: (
      <>
        <RoutineShareSheet {...sheet} />
        <RoutineShareReceiveSheet {...received} />
      </>
    ),
  };
}

/** Opens the template that a link names, as soon as the library is there. */
function useLinkedTemplate(
  templateId: string | undefined,
  templates: readonly SidekickTemplate[] | undefined,
  { onOpenTemplate }: SidekickLibraryControls,
): void {
  const { t } = useTranslation();
  const openedId = useRef<string>(undefined);
  useEffect(() => {
    if (!templateId || !templates || templateId === openedId.current) return;
    openedId.current = templateId;
    const template = templates.find(({ id }) => id === templateId);
    if (template) onOpenTemplate(template);
    else notify.error(t('forYou.feed.stale'));
  });
}
