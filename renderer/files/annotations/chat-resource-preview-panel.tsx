import X from 'lucide-react/icons/x';
import { type ReactNode, useCallback, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SelectionCapture } from '../../content/correction/types.ts';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import type { FilePreviewKind } from '../../ui/files/artwork-kind.ts';
import { WorkspacePanelActionsHostProvider } from '../../ui/workspace/panel-actions.tsx';
import { WorkspaceContentTitleProvider } from '../../workspace/content-titles.tsx';
import type { FilePreviewLayout } from '../file-preview.ts';
import { ResourceRoute } from '../page/resource-route.tsx';
import { type ChatAnnotations, ChatEditAnnotationLayer } from './chat-edit-annotation-layer.tsx';
import styles from './chat-resource-preview-panel.module.css';

/** A chat in which the user can say what should become of passages of the file. */
export interface ChatEditing extends ChatAnnotations {
  readonly resourceName: string;
  /** Grows when the chat may have changed the file. */
  readonly contentRefreshNonce: number;
}

export interface ChatResourcePreviewPanelProps {
  resourceId: string;
  previewTitle: string;
  /** What is known of the preview before the file has been read. */
  previewLayout?: FilePreviewLayout;
  previewKind?: FilePreviewKind;
  editing?: ChatEditing;
  onTitleChange?: (title: string) => void;
  onClose: () => void;
}

/** Shows a file beside a chat. A text that is edited in it stays open when the panel closes, as on the file's own page. */
export function ChatResourcePreviewPanel(props: ChatResourcePreviewPanelProps) {
  const { resourceId, previewTitle, previewLayout, previewKind, editing, onTitleChange, onClose } = props;
  const [host, setHost] = useState<Element | null>(null);
  const [capture, setCapture] = useState<SelectionCapture | null>(null);
  const [isEditorOpen, setEditorOpen] = useState(false);
  const forgetCapture = useCallback(() => setCapture(null), []);
  return (
    <ChatResourcePreviewChrome title={previewTitle} editing={isEditorOpen} onTitleChange={onTitleChange} onClose={onClose}>
      <div ref={setHost} className={styles.content}>
        <ResourceRoute
          resourceId={resourceId}
          previewHint={previewLayout && { resourceId, preview: previewLayout }}
          loadingPreviewKind={previewKind}
          loadingTitle={previewTitle}
          contentRefreshNonce={editing?.contentRefreshNonce ?? 0}
          onEditorStateChange={({ editing }) => setEditorOpen(editing)}
          {...(editing && { onSelectionCapture: setCapture })}
        />
      </div>
      {editing && host && !isEditorOpen && (
        <ChatEditAnnotationLayer {...editing} host={host} resourceId={resourceId} capture={capture} onCaptureConsumed={forgetCapture} />
      )}
    </ChatResourcePreviewChrome>
  );
}

export interface ChatResourcePreviewChromeProps {
  title: string;
  /** The editor has its own ways to end. */
  editing?: boolean;
  onTitleChange?: ((title: string) => void) | undefined;
  onClose: () => void;
  children: ReactNode;
}

/** The panel beside a chat around any page, which places its tools in the panel's bar. */
export function ChatResourcePreviewChrome({ title, editing = false, onTitleChange, onClose, children }: ChatResourcePreviewChromeProps) {
  const { t } = useTranslation();
  const titleId = useId();
  const [actionsHost, setActionsHost] = useState<Element | null>(null);
  /** The page names itself in its heading, which is in sight. */
  const [isTitleHidden, setTitleHidden] = useState(false);
  const reportTitle = useCallback((_: string, title: string | null) => void (title && onTitleChange?.(title)), [onTitleChange]);
  return (
    <aside className={styles.panel} aria-labelledby={titleId}>
      <header className={styles.header}>
        <h2 id={titleId} hidden={editing} data-in-page={isTitleHidden || undefined} data-text-selectable="true">
          {title}
        </h2>
        <div ref={setActionsHost} className={styles.actions} />
        {!editing && (
          <IconButton label={t('common.closePlain')} variant="ghost" size="sm" data-toolbar="true" onClick={onClose}>
            <X {...iconStroke(16)} aria-hidden />
          </IconButton>
        )}
      </header>
      <div className={styles.body}>
        <WorkspacePanelActionsHostProvider host={actionsHost} setTitleHidden={setTitleHidden}>
          <WorkspaceContentTitleProvider report={reportTitle}>{children}</WorkspaceContentTitleProvider>
        </WorkspacePanelActionsHostProvider>
      </div>
    </aside>
  );
}
