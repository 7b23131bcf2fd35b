import { type ReactNode, useState } from 'react';
import { useScrollEdgeFade } from '../../ui/surfaces/scroll-edge-fade.ts';
import { WorkspacePanelActions } from '../../ui/workspace/panel-actions.tsx';
import { useFocusAfterEditing, useScrollingByKeys } from '../../workspace/page-focus.ts';
import { FileDetail, type FileDetailProps } from '../detail/file-detail.tsx';
import { FileDetailLoading, type FileDetailLoadingProps } from '../detail/file-detail-loading.tsx';
import { isDocumentPreview } from '../detail/reader-form.ts';
import { useTextPlace } from '../editing/use-text-place.ts';
import styles from './file-reader.module.css';
import { ResourceDetailToolbar, type ResourceDetailToolbarProps } from './resource-toolbar.tsx';

type DetailProps = Pick<FileDetailProps, 'loadingPreview' | 'onRetry' | 'onSubmitCorrection' | 'onSelectionCapture'>;

export interface FileReaderProps extends DetailProps, Omit<ResourceDetailToolbarProps, 'sourceView' | 'onShowSource'> {}

/** The page of a file that has been read, and its tools in the title bar. */
export function FileReader({ detail, controls, onActivateVersion, onDelete, onAskZelu, ...reading }: FileReaderProps) {
  const [sourceView, setSourceView] = useState(false);
  const { state } = controls.editor;
  const editing = state.status !== 'closed';
  const { ref, edges, onScroll } = useScrollEdgeFade(editing);
  useScrollingByKeys(ref, editing);
  useFocusAfterEditing(editing);
  const notePlace = useTextPlace(ref, state);
  // Other contents go to the edges of the page, or have a header there.
  const fades = isDocumentPreview(detail.preview);
  return (
    <div
      ref={ref}
      className={styles.page}
      tabIndex={-1}
      data-fade-top={(fades && edges.top) || undefined}
      data-fade-bottom={(fades && edges.bottom) || undefined}
      onScroll={({ currentTarget }) => {
        onScroll();
        notePlace(currentTarget);
      }}
    >
      <ResourceDetailToolbar {...{ detail, controls, sourceView, onActivateVersion, onDelete, onAskZelu }} onShowSource={setSourceView} />
      <FileDetail view={detail} sourceView={sourceView} {...controls} {...reading} />
    </div>
  );
}

/** The same page while nothing is known but what a list says of the file. */
export const LoadingFile = (props: FileDetailLoadingProps): ReactNode => (
  <div className={styles.page}>
    <WorkspacePanelActions hideTitle />
    <FileDetailLoading {...props} />
  </div>
);
