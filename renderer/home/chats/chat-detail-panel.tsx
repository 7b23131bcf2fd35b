import { type ReactNode, useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import { ChatResourcePreviewChrome, ChatResourcePreviewPanel } from '../../files/annotations/chat-resource-preview-panel.tsx';
import { TaskDetailRoute } from '../../tasks/detail/task-route.tsx';
import { usePresence } from '../../ui/transitions/presence.ts';
import { FilePreviewReadyProvider } from '../../ui/workspace/file-preview-ready.tsx';
import { WorkspaceBackProvider } from '../../ui/workspace/workspace-back.tsx';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { RouteState } from '../../workspace/page-state/route-state.tsx';
import { WorkspaceSidePanel } from '../../workspace/side-panel.tsx';
import { HomeDeliveryContent } from '../delivery-dialog.tsx';
import { useMyTodosOpener } from '../my-todos-opener.ts';
import styles from './chat-detail-panel.module.css';
import type { HomeChatDetail, HomeChatEntry } from './navigation.ts';
import { useHomeRoutineChatDetail } from './use-chat-detail.ts';

export interface HomeRoutineChatDetailPanelProps {
  entry: HomeChatEntry;
  detail: HomeChatDetail;
  onClose: () => void;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
}

/** What the user has pressed on the home page, beside the chat in which it was told. Another detail is another panel. */
export function HomeRoutineChatDetailPanel({ entry, detail: initialDetail, onClose, onOpenRoute }: HomeRoutineChatDetailPanelProps) {
  const { t } = useTranslation();
  const { composer, sendMessage, mainRunSuccessNonce } = useChatRuntimeView();
  const model = useHomeRoutineChatDetail(entry, initialDetail, useMyTodosOpener(onOpenRoute));
  const { detail, delivery, resourceId, failed } = model;

  const known = delivery?.resolved_artifact?.title || detail.title;
  /** The content may name itself better. */
  const [title, setTitle] = useState({ known, text: known });
  if (title.known !== known) setTitle({ known, text: known });
  const onTitleChange = useCallback((text: string) => setTitle({ known, text }), [known]);

  const { state, onTransitionEnd } = usePresence(true, 'sidebar');
  const resizeLabel = t('chat.preview.resize');
  const descriptor = useMemo(
    () => ({ id: 'home-routine-detail', state, resizeLabel, onTransitionEnd }),
    [state, resizeLabel, onTransitionEnd],
  );

  const content = (): ReactNode => {
    if (detail.target.kind === 'task') {
      return (
        <TaskDetailRoute
          taskId={detail.target.task_id}
          onAskZelu={model.editTask}
          onSendChatMessage={sendMessage}
          onOpenRoute={(target) => {
            if (typeof target === 'object' && target.routeId === 'resource') model.openResource(target.resourceId);
            else onOpenRoute(target);
          }}
        />
      );
    }
    if (failed) return <RouteState text={t('forYou.feed.loadFailed')} onRetry={model.retry} />;
    if (!delivery) return <RouteState text={t('common.loading')} busy />;
    return (
      <div className={styles.viewport} data-text-selectable="true">
        <HomeDeliveryContent delivery={delivery} onVisible={model.onReady} onArtifact={model.openArtifact} />
      </div>
    );
  };
  const close = () => {
    onClose();
    return true;
  };

  return (
    <WorkspaceSidePanel descriptor={descriptor}>
      {resourceId ? (
        <FilePreviewReadyProvider onReady={model.onReady}>
          <ChatResourcePreviewPanel
            key={resourceId}
            resourceId={resourceId}
            previewTitle={title.text}
            onTitleChange={onTitleChange}
            onClose={onClose}
            editing={{
              ...{ resourceName: title.text, contentRefreshNonce: mainRunSuccessNonce, annotations: composer.annotations },
              ...{ onAdd: composer.addAnnotation, onUpdate: composer.updateAnnotation, onRemove: composer.removeAnnotation },
            }}
          />
        </FilePreviewReadyProvider>
      ) : (
        <ChatResourcePreviewChrome title={title.text} onTitleChange={onTitleChange} onClose={onClose}>
          <WorkspaceBackProvider popRoute={close}>{content()}</WorkspaceBackProvider>
        </ChatResourcePreviewChrome>
      )}
    </WorkspaceSidePanel>
  );
}
