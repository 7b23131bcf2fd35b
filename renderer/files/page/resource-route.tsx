import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { SingleFlight } from '../../../common/concurrency/single-flight.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import type { CorrectionScopeProps } from '../../content/correction/correction-scope.tsx';
import { useTextCorrection } from '../../content/correction/use-text-correction.ts';
import { useAuthState, useServerRoute } from '../../server/auth-state.tsx';
import type { FilePreviewKind } from '../../ui/files/artwork-kind.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { AskZelu } from '../../workspace/ask-zelu.ts';
import { useWorkspaceContentTitle } from '../../workspace/content-titles.tsx';
import { RouteState } from '../../workspace/page-state/route-state.tsx';
import { useFileResourceControls } from '../actions/use-file-resource-controls.ts';
import { fileActionErrorMessage } from '../file-action-error.ts';
import type { FilePreviewLayout } from '../file-preview.ts';
import { activateResourceVersion } from '../resource-detail.ts';
import { FileReader, LoadingFile } from './file-reader.tsx';
import { resourceCorrectionTarget } from './resource-view.ts';
import { usePreparationViewed } from './use-preparation-viewed.ts';
import { useRefresh } from './use-refresh.ts';
import { useResourceDetailViewModel } from './use-resource-detail-view-model.ts';

export interface ResourceRouteProps {
  resourceId: string | undefined;
  /** What is known of the file before it has been read. */
  previewHint?: { readonly resourceId: string; readonly preview: FilePreviewLayout } | undefined;
  loadingPreviewKind?: FilePreviewKind | undefined;
  loadingTitle?: string | undefined;
  /** Each grows when the file is to be read again. */
  routeReactivationNonce?: number;
  contentRefreshNonce?: number;
  onSelectionCapture?: CorrectionScopeProps['onSelectionCapture'];
  onEditorStateChange?: (state: { readonly editing: boolean; readonly dirty: boolean }) => void;
  onAskZelu?: AskZelu;
}

/** A stored file, to read and to work with. Another file is another page. */
export function ResourceRoute({ resourceId, ...props }: ResourceRouteProps) {
  const { t } = useTranslation();
  if (!resourceId) return <RouteState text={t('resource.missing')} />;
  return <StoredFile key={resourceId} resourceId={resourceId} {...props} />;
}

function StoredFile({
  resourceId,
  previewHint,
  loadingPreviewKind,
  loadingTitle,
  routeReactivationNonce = 0,
  contentRefreshNonce = 0,
  onSelectionCapture,
  onEditorStateChange,
  onAskZelu,
}: ResourceRouteProps & { resourceId: string }) {
  const { t } = useTranslation();
  const { enabled, locale } = useServerRoute();
  const isSigningIn = useIsSigningIn();
  const model = useResourceDetailViewModel({ enabled, locale, resourceId });
  const { status, detail, deleted, name, refreshDetail } = model;
  const controls = useFileResourceControls({
    resourceId,
    previewMedia: detail?.preview.media,
    refreshDetail,
    reloadNonce: contentRefreshNonce,
  });
  const { state, dirty } = controls.editor;
  const editing = state.status !== 'closed';
  const activateVersion = useVersionActivation(resourceId, refreshDetail);
  const { onSubmitCorrection } = useTextCorrection({
    getTarget: () => resourceCorrectionTarget(resourceId, detail?.activeVersion),
    refresh: () => void refreshDetail().catch(() => {}),
  });

  const hasMedia = detail?.preview.media !== undefined;
  usePreparationViewed(resourceId, detail !== undefined && (!hasMedia || controls.media.state?.status === 'ready'));
  useRefresh(`${routeReactivationNonce} ${contentRefreshNonce}`, refreshDetail);
  useWorkspaceContentTitle({ routeId: 'resource', resourceId }, editing ? t('memory.files.editor.title') : name);
  useEffect(() => onEditorStateChange?.({ editing, dirty: editing && dirty }), [onEditorStateChange, editing, dirty]);

  // What somebody is writing in a file that was deleted elsewhere stays theirs.
  if (deleted && !('editing' in state)) return <RouteState text={t('resource.deleted')} />;
  if (!detail && (status === 'loading' || status === 'ready' || isSigningIn)) {
    const hint = previewHint?.resourceId === resourceId ? previewHint.preview : undefined;
    const isImage = hint ? hint.mode === 'image' : loadingPreviewKind === 'image';
    return <LoadingFile image={isImage} title={loadingTitle} imageMetadata={hint?.imageMetadata} />;
  }
  if (!detail) return <RouteState text={t('resource.loadFailed')} onRetry={model.retryDetail} />;

  const askAboutFile = () => {
    const view = { page: 'file_detail', snapshot: {} };
    onAskZelu?.('', { refer: { quoted_text: detail.header.title, resource_ids: [resourceId], view } });
  };
  return (
    <FileReader
      detail={detail}
      controls={controls}
      loadingPreview={previewHint?.preview}
      onRetry={model.retryDetail}
      onActivateVersion={activateVersion}
      onDelete={model.requestDelete}
      onAskZelu={onAskZelu && askAboutFile}
      onSubmitCorrection={onSubmitCorrection}
      {...(onSelectionCapture && { onSelectionCapture })}
    />
  );
}

/** Until it is known who is signed in, nothing has failed. */
function useIsSigningIn(): boolean {
  const { ready, authState } = useAuthState();
  return !ready || authState?.isLoading === true || authState?.isValidating === true;
}

/** Makes an older version the file's contents again, one at a time. */
function useVersionActivation(resourceId: string, refresh: () => Promise<unknown>) {
  const running = useRef(new SingleFlight<void>()).current;
  return (versionNo: number) =>
    running.run(async () => {
      try {
        await activateResourceVersion(resourceId, versionNo);
      } catch (failure) {
        captureRendererException(failure, { error_origin: 'file-version' });
        notify.error(i18n.t('memory.files.versions.activateFailed'), { description: fileActionErrorMessage(failure) });
        return;
      }
      await refresh().catch(() => {});
    });
}
