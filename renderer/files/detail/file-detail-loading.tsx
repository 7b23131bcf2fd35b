import type { ImageMetadata } from '../file-preview.ts';
import { FileImageSkeleton, FilePreviewSkeletonLines } from '../preview/preview-skeletons.tsx';
import styles from './file-detail.module.css';

interface FileDetailLoadingProps {
  /** The file is a picture. */
  image?: boolean;
  title?: string | undefined;
  imageMetadata?: ImageMetadata | undefined;
}

/** Stands in the place of a file of which nothing is known but what a list says. */
export const FileDetailLoading = ({ image = false, title, imageMetadata }: FileDetailLoadingProps) => (
  <div className={styles.detail} data-form={image ? 'picture' : 'text'} aria-busy="true">
    {title && (
      <header className={styles.header}>
        <h1>{title}</h1>
      </header>
    )}
    {image ? <FileImageSkeleton imageMetadata={imageMetadata} /> : <FilePreviewSkeletonLines />}
  </div>
);
