import { SkeletonLine } from '../../ui/surfaces/skeleton.tsx';
import { useDeferredLoading } from '../../ui/transitions/body-status.ts';
import type { ImageMetadata } from '../file-preview.ts';
import { FileImageSkeleton, FilePreviewSkeletonLines } from '../preview/preview-skeletons.tsx';
import styles from './file-detail.module.css';

export interface FileDetailLoadingProps {
  /** The file is a picture. */
  image?: boolean;
  title?: string | undefined;
  imageMetadata?: ImageMetadata | undefined;
}

/** Stands in the place of a file of which nothing is known but what a list says. */
export function FileDetailLoading({ image = false, title, imageMetadata }: FileDetailLoadingProps) {
  const isDue = useDeferredLoading(true);
  return (
    <div className={styles.detail} data-form={image ? 'picture' : 'text'} aria-busy="true">
      <header className={styles.header} data-waiting={!isDue || undefined}>
        {title ? <h1>{title}</h1> : <SkeletonLine width="40%" height={24} radius="lg" className={styles.titleSkeleton} />}
        <SkeletonLine width="26%" height={20} />
      </header>
      {image ? <FileImageSkeleton imageMetadata={imageMetadata} /> : <FilePreviewSkeletonLines visible={isDue} />}
    </div>
  );
}
