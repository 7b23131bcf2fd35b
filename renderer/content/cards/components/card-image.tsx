import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ImageFallback } from '../../../ui/files/image-fallback.tsx';
import { ForeignImage } from '../../../ui/images/foreign-image.tsx';
import type { ResourceImageProps } from '../../../ui/images/resource-image.tsx';
import { imageViewerTriggerProps } from '../../images/image-viewer.ts';
import styles from './card-image.module.css';

/** Pictures whose addresses the assistant wrote. */

export interface GenericImageProps {
  url: string;
  alt: string;
  thumbnail?: boolean;
}

/** A picture that can be seen large. One that doesn't come can be asked for again. */
export const GenericImage = (props: GenericImageProps) => (
  <LoadedImage {...props} {...imageViewerTriggerProps({ src: props.url, ...(props.alt && { name: props.alt }) })} />
);

/** The same to look at only. */
export function LoadedImage({ thumbnail = false, ...image }: GenericImageProps & Omit<ResourceImageProps, 'onLoad'>) {
  const [attempt, setAttempt] = useState(0);
  return <Attempt key={`${attempt} ${image.url}`} {...image} thumbnail={thumbnail} onRetry={() => setAttempt(attempt + 1)} />;
}

function Attempt({ thumbnail, onRetry, ...image }: ResourceImageProps & { thumbnail: boolean; onRetry(): void }) {
  const { t } = useTranslation();
  const [isLoaded, setLoaded] = useState<boolean>();
  if (isLoaded === false) return <ImageFallback variant={thumbnail ? 'thumbnail' : 'preview'} onRetry={onRetry} />;
  return (
    <span className={styles.picture}>
      {!isLoaded && <span className={styles.loading}>{t('common.loading')}</span>}
      <ForeignImage {...image} onLoad={setLoaded} />
    </span>
  );
}

/** A small picture beside what it belongs to. The glyph stands for one that isn't there. */
export function Thumb({ url, glyph }: { url: string; glyph: string }) {
  const [failed, setFailed] = useState<string>();
  if (!url) return <span aria-hidden>{glyph}</span>;
  if (failed === url) return <ImageFallback />;
  return <ForeignImage url={url} alt="" onLoad={(loaded) => !loaded && setFailed(url)} />;
}
