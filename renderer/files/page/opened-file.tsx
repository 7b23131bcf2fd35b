import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useTextCorrection } from '../../content/correction/use-text-correction.ts';
import { trackMemoryFileDeleted, trackMemoryFileEditRequested } from '../../memory/memory-analytics.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { AccountStore, useStore } from '../../store.ts';
import { useWorkspaceContentTitle } from '../../workspace/content-titles.tsx';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { RouteState } from '../../workspace/page-state/route-state.tsx';
import { useWorkspaceRecordRemoval } from '../../workspace/record-removal.tsx';
import { useFileResourceControls } from '../actions/use-file-resource-controls.ts';
import { deletedFiles, noteDeletedFile } from '../deleted-files.ts';
import type { FileListItem } from '../file-list.ts';
import type { FileHeader } from '../file-view.ts';
import { deleteMemoryFile } from '../memory-files.ts';
import { askToDelete } from './ask-to-delete.ts';
import { FileReader, LoadingFile } from './file-reader.tsx';
import { resourceCorrectionTarget } from './resource-view.ts';
import { useFileDetailView } from './use-file-detail-view.ts';
import { useRefresh } from './use-refresh.ts';

/** The row that the user has pressed last. Its file has a title and a form before it has been read. */
export const pressedFile = new AccountStore<FileListItem | undefined>(undefined);

export interface OpenedFileProps extends Pick<WorkspacePageProps, 'reactivationNonce' | 'onAskZelu'> {
  fileId: string;
}

/** A file of the memory, to read and to work with. Another file needs a page of its own, by its key. */
export function OpenedFile({ fileId, reactivationNonce, onAskZelu }: OpenedFileProps) {
  const { t } = useTranslation();
  const { enabled, locale } = useServerRoute();
  const [row] = useState(() => {
    const pressed = pressedFile.getSnapshot();
    return pressed?.id === fileId ? pressed : undefined;
  });
  const { status, detail, refreshDetail } = useFileDetailView({ enabled, locale, fileId });
  const resourceId = detail?.resourceActions?.resourceId;
  const controls = useFileResourceControls({
    resourceId,
    previewMedia: detail?.preview.media,
    refreshDetail,
    onEditAction: (action) => detail && trackMemoryFileEditRequested(detail.header, action),
  });
  const { state } = controls.editor;
  const refresh = () => void refreshDetail().catch(() => {});
  const { onSubmitCorrection } = useTextCorrection({
    getTarget: () => (resourceId ? resourceCorrectionTarget(resourceId, detail?.activeVersion) : null),
    refresh,
  });
  const deleteFile = useFileDeletion();
  const isDeleted = useStore(deletedFiles).has(fileId);

  useRefresh(reactivationNonce, refreshDetail);
  const title = detail?.header.title ?? row?.title;
  useWorkspaceContentTitle({ routeId: 'memory.file', fileId }, state.status === 'closed' ? title : t('memory.files.editor.title'));

  // What somebody is writing in a file that was deleted elsewhere stays theirs.
  if (isDeleted && !('editing' in state)) return <RouteState text={t('resource.deleted')} />;
  if (!detail && status === 'error') return <RouteState text={t('memory.files.detail.loadFailed')} onRetry={refresh} />;
  if (!detail) {
    const { mode, imageMetadata } = row?.previewLayout ?? {};
    return <LoadingFile image={mode === 'image'} title={title} imageMetadata={imageMetadata} />;
  }

  const askAboutFile = () => {
    const view = { page: 'file_detail', snapshot: { file_id: fileId } };
    onAskZelu('', { refer: { quoted_text: detail.header.title, ...(resourceId && { resource_ids: [resourceId] }), view } });
  };
  return (
    <FileReader
      detail={detail}
      controls={controls}
      loadingPreview={row?.previewLayout}
      onRetry={refresh}
      onDelete={() => void deleteFile(detail.header)}
      onAskZelu={askAboutFile}
      onSubmitCorrection={onSubmitCorrection}
    />
  );
}

/** Deletes a file once the user has agreed, and leaves all its pages. */
function useFileDeletion() {
  const { t } = useTranslation();
  const removeRecord = useWorkspaceRecordRemoval();
  return (file: FileHeader) =>
    askToDelete(t('memory.files.delete.confirm', { label: file.title }), t('memory.files.delete.action'), async () => {
      try {
        await deleteMemoryFile(file.id);
      } catch (failure) {
        trackMemoryFileDeleted(file, 'error');
        throw failure;
      }
      trackMemoryFileDeleted(file, 'success');
      removeRecord({ routeId: 'memory.file', fileId: file.id });
      if (file.resourceId) removeRecord({ routeId: 'resource', resourceId: file.resourceId });
      noteDeletedFile(file.id);
    });
}
