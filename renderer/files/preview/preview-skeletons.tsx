import { useTranslation } from 'react-i18next';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { SkeletonBlock, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import type { FilePreviewLayout, ImageMetadata } from '../file-preview.ts';
import styles from './preview-area.module.css';

/** What stands in the place of a preview while its file loads. */

/** Has the size of the picture, where that is known. */
export function FileImageSkeleton({ imageMetadata }: { imageMetadata?: ImageMetadata }) {
  const { t } = useTranslation();
  const { width, height } = imageMetadata ?? {};
  const style = width && height ? { aspectRatio: `${width} / ${height}`, maxWidth: width } : undefined;
  return (
    <div role="status" aria-label={t('common.loading')} aria-busy className={styles.imageSkeleton} style={style} data-file-image-loading>
      <SkeletonBlock height="auto" radius="2xl" className={styles.imageShape} />
    </div>
  );
}

const LINES = [62, 94, 88, 97, 71, 0, 90, 96, 83, 45, 0, 92, 86, 95, 58].map((width) => ({ width: `${width}%`, height: 12 }));

/** Hidden ones keep their place, so that nothing moves when they show. */
export const FilePreviewSkeletonLines = ({ visible = true }: { visible?: boolean }) => (
  <div aria-hidden className={styles.skeletonLines} data-hidden={!visible || undefined}>
    <SkeletonStack lines={LINES} gap={12} />
  </div>
);

/** Whether lines would stand where the preview will be. */
const hasFilePreviewLayout = (preview: FilePreviewLayout | undefined): boolean =>
  preview !== undefined && (preview.media !== undefined || (preview.mode !== 'unknown' && preview.mode !== 'unavailable'));

/** For a file of which at most the layout is known. */
export function FilePreviewSkeleton({ preview, visible = true }: { preview?: FilePreviewLayout; visible?: boolean }) {
  const { t } = useTranslation();
  if (preview?.mode === 'image') return <FileImageSkeleton imageMetadata={preview.imageMetadata} />;
  return (
    <section className={styles.area}>
      <div
        role="status"
        className={styles.surface}
        data-mode={preview?.mode ?? 'unknown'}
        data-pending
        aria-busy
        aria-label={t('common.loading')}
      >
        {hasFilePreviewLayout(preview) ? (
          <FilePreviewSkeletonLines visible={visible} />
        ) : (
          visible && (
            <div className={styles.loading}>
              <Spinner size={16} />
            </div>
          )
        )}
      </div>
    </section>
  );
}
