import { DetailPageActions } from '../../ui/workspace/detail-page-actions.tsx';
import { WorkspacePanelActions } from '../../ui/workspace/panel-actions.tsx';
import { ShareActionMenu } from '../../workspace/page-state/share-action-menu.tsx';
import { createResourceShareLink } from '../actions/resource-requests.ts';
import type { FileResourceControls } from '../actions/use-file-resource-controls.ts';
import { buildFileDetailMenu } from '../detail/file-detail-menu.ts';
import { isMarkdownPreview } from '../detail/reader-form.ts';
import type { FileDetailView } from '../file-view.ts';
import { FileEditorActions } from '../markdown-editor/file-editor-actions.tsx';

export interface ResourceDetailToolbarProps {
  detail: FileDetailView;
  controls: FileResourceControls;
  sourceView: boolean;
  onShowSource: (sourceView: boolean) => void;
  /** Without it, the versions can only be looked at. */
  onActivateVersion?: ((versionNo: number) => void) | undefined;
  onDelete: () => void;
  onAskZelu?: (() => void) | undefined;
}

/** What the title bar offers for a file. While its text is edited, that is all about the text. */
export function ResourceDetailToolbar({ detail, controls, sourceView, onShowSource, onAskZelu, ...actions }: ResourceDetailToolbarProps) {
  const { resource, media, editor } = controls;
  const { resourceActions, preview, versions, header } = detail;
  const { state, history, onStart, onCancel, onSave } = editor;
  if (state.status !== 'closed') {
    return (
      <WorkspacePanelActions>
        <FileEditorActions status={state.status} history={history} onCancel={onCancel} onSave={onSave} />
      </WorkspacePanelActions>
    );
  }
  const menu = buildFileDetailMenu({
    editing: false,
    busy: resource.busy !== null,
    resourceActions,
    resource,
    markdownPreview: isMarkdownPreview(preview, media),
    showSource: sourceView,
    onShowSource,
    versionsView: versions,
    fileDeleted: header.deleted,
    ...actions,
  });
  return (
    <DetailPageActions
      {...(resourceActions?.canEditText && { edit: { onClick: () => onStart(resourceActions), disabled: resource.busy !== null } })}
      share={<ShareActionMenu disabled={!resourceActions} createLink={() => createResourceShareLink(resourceActions?.resourceId ?? '')} />}
      {...(onAskZelu && { askZelu: { onClick: onAskZelu } })}
      menu={menu}
    />
  );
}
