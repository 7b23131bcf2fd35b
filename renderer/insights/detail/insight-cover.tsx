import { useRef, useState } from 'react';
import { imageViewerTriggerProps } from '../../content/images/image-viewer.ts';
import { ImageFallback } from '../../ui/files/image-fallback.tsx';
import { ResourceImage } from '../../ui/images/resource-image.tsx';
import styles from './insight-cover.module.css';
import type { InsightCoverView } from './insight-detail.ts';
import type { InsightSourceView } from './insight-sources.ts';

// Width by height. Beyond these, a part of the picture is cut off.
const COVER_MIN_ASPECT = 4 / 3;
const COVER_MAX_ASPECT = 2;
const COVER_PLACEHOLDER_ASPECT = 16 / 9;

export interface InsightCoverProps {
  cover: InsightCoverView;
  onOpenSource?: ((source: InsightSourceView) => void) | undefined;
}

/** The picture above an insight, in a frame of its own shape. */
export function InsightCover({ cover: { imageUrl, caption, source }, onOpenSource }: InsightCoverProps) {
  const image = useRef<HTMLImageElement>(null);
  const [aspectRatio, setAspectRatio] = useState(COVER_PLACEHOLDER_ASPECT);
  const [failed, setFailed] = useState(false);

  const measure = (loaded: boolean) => {
    const { naturalWidth = 0, naturalHeight = 0 } = image.current ?? {};
    const hasShape = loaded && naturalHeight > 0;
    setFailed(!hasShape);
    if (hasShape) setAspectRatio(Math.min(COVER_MAX_ASPECT, Math.max(COVER_MIN_ASPECT, naturalWidth / naturalHeight)));
  };

  return (
    <figure className={styles.cover}>
      <div className={styles.frame} style={failed ? undefined : { aspectRatio }} data-failed={failed || undefined}>
        {failed ? (
          <ImageFallback variant="preview" onRetry={() => setFailed(false)} />
        ) : (
          <ResourceImage
            {...imageViewerTriggerProps({ src: imageUrl, ...(caption && { name: caption }) })}
            ref={image}
            url={imageUrl}
            alt=""
            aria-label={caption}
            loading="eager"
            draggable={false}
            onLoad={measure}
          />
        )}
      </div>
      {caption && (
        <figcaption>
          {source?.canOpen && onOpenSource ? (
            <button type="button" data-openable="true" onClick={() => onOpenSource(source)}>
              {caption}
            </button>
          ) : (
            caption
          )}
        </figcaption>
      )}
    </figure>
  );
}
