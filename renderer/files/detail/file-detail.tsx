import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { CorrectionScope, type CorrectionScopeProps } from '../../content/correction/correction-scope.tsx';
import { useDeferredLoading } from '../../ui/transitions/body-status.ts';
import { CrossFade } from '../../ui/transitions/cross-fade.tsx';
import { RouteState } from '../../workspace/page-state/route-state.tsx';
import type { FileResourceControls } from '../actions/use-file-resource-controls.ts';
import { FileEditorPage } from '../editing/file-editor-page.tsx';
import type { FilePreviewLayout } from '../file-preview.ts';
import type { FileDetailView, FilePreview } from '../file-view.ts';
import { FilePreviewArea, isFilePreviewPending } from '../preview/preview-area.tsx';
import { FilePreviewSkeleton } from '../preview/preview-skeletons.tsx';
import styles from './file-detail.module.css';
import { FileSourceTopics } from './file-facts.tsx';
import { FileDetailHeader } from './file-header.tsx';
import { readerForm } from './reader-form.ts';

export interface FileDetailProps extends Partial<FileResourceControls> {
  view: FileDetailView;
  /** What a list knew of the preview before the file was read. */
  loadingPreview?: FilePreviewLayout | undefined;
  /** Reads the file's record again. */
  onRetry: () => void;
  /** Shows Markdown as it is written. */
  sourceView?: boolean;
  /** Without it, nothing can be corrected. */
  onSubmitCorrection?: CorrectionScopeProps['onSubmit'];
  onSelectionCapture?: CorrectionScopeProps['onSelectionCapture'];
}

const neverAsked = () => Promise.resolve();

/** A file on its page: what it is called and what it holds, or its text to write in. */
export function FileDetail({
  view,
  loadingPreview,
  onRetry,
  resource,
  media,
  audio,
  editor,
  sourceView,
  onSubmitCorrection,
  onSelectionCapture,
}: FileDetailProps) {
  const { t } = useTranslation();
  const { header, resourceActions } = view;
  const preview = withKnownSize(view.preview, loadingPreview);
  const isInitialLoading = useInitialLoading(view);
  const showsSkeleton = useDeferredLoading(isInitialLoading);
  const form = readerForm(isInitialLoading ? (loadingPreview ?? preview) : preview);

  const editorStatus = (resourceActions?.canEditText && editor?.state.status) || 'closed';
  if (resourceActions && editor && editorStatus !== 'closed' && editorStatus !== 'loading') {
    return (
      <div className={styles.detail} data-form={form} data-file-text="true" data-editing="true">
        <FileDetailHeader header={header} editing />
        <FileEditorPage key={resourceActions.resourceId} resource={resourceActions} controls={editor} />
      </div>
    );
  }

  const isPending = isInitialLoading || (media !== undefined && isFilePreviewPending(preview, media));
  return (
    <CorrectionScope
      enabled={onSubmitCorrection !== undefined}
      onSubmit={onSubmitCorrection ?? neverAsked}
      {...(onSelectionCapture && { onSelectionCapture })}
    >
      <div
        className={styles.detail}
        data-form={form}
        data-file-text="true"
        data-text-selectable="true"
        aria-busy={editorStatus === 'loading'}
      >
        <FileDetailHeader header={header} />
        {view.status === 'error' ? (
          <RouteState text={t('memory.files.detail.loadFailed')} onRetry={onRetry} />
        ) : (
          <CrossFade phaseKey={isPending ? 'loading' : 'ready'} className={styles.content}>
            {isInitialLoading ? (
              <FilePreviewSkeleton preview={loadingPreview ?? preview} visible={showsSkeleton} />
            ) : (
              <FilePreviewArea
                preview={preview}
                resource={resourceActions}
                busy={resource?.busy ?? null}
                media={media}
                audio={audio}
                onDownload={resource?.onDownload}
                sourceView={sourceView}
              />
            )}
          </CrossFade>
        )}
        {/* Wide contents go down to the edge of the page. */}
        {!isPending && form !== 'wide' && (view.source || view.topics.length > 0) && (
          <FileSourceTopics source={view.source} topics={view.topics} />
        )}
      </div>
    </CorrectionScope>
  );
}

/** A picture has the size at once that a list knew of it. */
function withKnownSize(preview: FilePreview, known: FilePreviewLayout | undefined): FilePreview {
  if (preview.mode !== 'image' || preview.imageMetadata || known?.mode !== 'image' || !known.imageMetadata) return preview;
  return { ...preview, imageMetadata: known.imageMetadata };
}

/** Only another file begins with a skeleton. One that is read again stays in sight meanwhile. */
function useInitialLoading({ status, header: { id } }: FileDetailView): boolean {
  const shownId = useRef<string>(undefined);
  useEffect(() => {
    if (status !== 'loading') shownId.current = id;
  }, [status, id]);
  return status === 'loading' && shownId.current !== id;
}
