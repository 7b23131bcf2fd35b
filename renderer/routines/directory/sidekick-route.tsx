import { useContext, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatMessageHandoffContext } from '../../chat/runtime/use-chat-runtime.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useWorkspaceContentTitle } from '../../workspace/content-titles.tsx';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import type { SidekickTemplate } from '../models.ts';
import { RoutineCreateDialog } from './create-dialog.tsx';
import { SidekickHomePage, type SidekickLibraryControls } from './home-page.tsx';
import { SidekickListPage } from './list-page.tsx';
import { RoutineChatOpening } from './routine-chat-opening.tsx';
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
  const { createDialog, library, sidekicks } = useSidekickActionsController({ list, onOpenRoute, onSendChatMessage });
  useLinkedTemplate(initialTemplateId, list.library?.templates, library);
  const title = t('sidekick.home.mineTitle');
  useWorkspaceContentTitle(showsAll ? { routeId: 'sidekick-all' } : null, title);

  if (showsAll) return <SidekickListPage title={title} state={list.state} view={list.view} onRetry={list.retry} sidekicks={sidekicks} />;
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
    </>
  );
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
