import { useTranslation } from 'react-i18next';
import { captureArtwork, listeningCapturePreviewKind } from '../../captures/capture-kind.ts';
import { FocusState } from '../../listening/focus-state.tsx';
import type { CaptureRow, ListeningArtifacts } from '../../listening/outputs/use-listening-artifacts.ts';
import { FileArtwork } from '../../ui/files/file-artwork.tsx';
import { FileDirectoryList, FileListSkeletonRow, FileRow } from '../../ui/files/file-row.tsx';

/** Opens a capture, or the file that it is. Without one of them, the other counts. */
interface CaptureOpeners {
  onOpenCapture?: (captureId: string) => void;
  onOpenResource?: (resourceId: string) => void;
}

export interface RecapQuickCaptureProps extends CaptureOpeners {
  captures: {
    readonly status: ListeningArtifacts['captureStatus'];
    /** The captures were read at least once. They stay when a later read fails. */
    readonly loaded: boolean;
    readonly items: readonly CaptureRow[];
  };
  onRetry?: () => void;
}

/** What the user has captured during the listening. */
export function RecapQuickCapture({ captures: { status, loaded, items }, onRetry, ...openers }: RecapQuickCaptureProps) {
  const { t } = useTranslation();
  if (!loaded && status === 'error')
    return <FocusState flush message={t('listening.artifacts.capturesLoadFailed')} {...(onRetry && { onRetry })} />;
  if (!loaded) return <RecapQuickCaptureSkeleton />;
  if (items.length === 0) return <FocusState flush message={t('recap.quickCaptureEmpty')} />;
  return (
    <FileDirectoryList>
      {items.map((item) => (
        <RecapQuickCaptureRow key={item.id} item={item} {...openers} />
      ))}
    </FileDirectoryList>
  );
}

const ARTWORK_SIZE = 60;

function RecapQuickCaptureRow({ item, ...openers }: CaptureOpeners & { item: CaptureRow }) {
  const { t } = useTranslation();
  const { status, title, summary, time, typeLabel, resourceId } = item;
  const onOpen = captureOpener(item, openers);
  return (
    <FileRow
      file={{
        ...{ title, summary, time, typeLabel, previewKind: listeningCapturePreviewKind(item) },
        ...(resourceId && { resourceId }),
        ...(status === 'failed' && { statusLabel: t('task.status.failed') }),
      }}
      appearance="directory"
      processing={status === 'processing'}
      artwork={<FileArtwork file={captureArtwork(item)} size={ARTWORK_SIZE} />}
      {...(onOpen && { onOpen })}
    />
  );
}

/** Nothing while the capture can't be opened. */
export function captureOpener(item: CaptureRow, { onOpenCapture, onOpenResource }: CaptureOpeners): (() => void) | undefined {
  const { status, captureId, resourceId } = item;
  if (status !== 'ready') return undefined;
  if (resourceId && onOpenResource && listeningCapturePreviewKind(item) === 'audio') return () => onOpenResource(resourceId);
  return captureId && onOpenCapture ? () => onOpenCapture(captureId) : undefined;
}

const RecapQuickCaptureSkeleton = () => (
  <FileDirectoryList aria-busy>
    <FileListSkeletonRow />
    <FileListSkeletonRow />
    <FileListSkeletonRow />
  </FileDirectoryList>
);
