import { useCallback, useState } from 'react';
import { classNames } from '../class-names.ts';
import { isSafeImageSrc } from '../links/url-safety.ts';
import type { ArtworkKind } from './artwork-kind.ts';
import { FileDrawing } from './file-drawing.tsx';
import styles from './file-type-icon.module.css';
import { ImageFallback } from './image-fallback.tsx';

/** Addresses in records come from servers; those that begin with "blob:" this page has made itself. */
const isShowable = (source: string) => source !== '' && (source.startsWith('blob:') || isSafeImageSrc(source));

export interface FileTypeIconProps {
  kind: ArtworkKind;
  /** Only pictures and videos show it. */
  imageUrl?: string;
  className?: string;
}

/** The drawing of one kind of file, or the file's own picture. */
export function FileTypeIcon({ kind, imageUrl = '', className }: FileTypeIconProps) {
  const [failedSource, setFailedSource] = useState<string>();
  const source = imageUrl.trim();
  const isMedia = kind === 'image' || kind === 'video';
  const hasPicture = isMedia && isShowable(source) && source !== failedSource;
  const drawn = isMedia ? 'backup' : kind;
  const content = () => {
    if (hasPicture) return <MediaArtwork key={source} url={source} onFail={() => setFailedSource(source)} />;
    if (kind !== 'image') return <FileDrawing kind={drawn} className={styles.drawing} />;
    return (
      <span className={styles.placeholder}>
        <ImageFallback />
      </span>
    );
  };
  return (
    <span aria-hidden className={classNames(styles.artwork, className)} data-kind={hasPicture || kind === 'image' ? kind : drawn}>
      {content()}
    </span>
  );
}

export interface MediaArtworkProps {
  url: string;
  onFail?: () => void;
}

type Shape = 'landscape' | 'portrait';

/** A picture as a small print in its own shape. It can't be seen before that is known, so that nothing jumps. */
export function MediaArtwork({ url, onFail }: MediaArtworkProps) {
  const [measured, setMeasured] = useState<{ readonly url: string; readonly shape: Shape }>();
  const shape = measured?.url === url ? measured.shape : undefined;

  const measure = ({ naturalWidth, naturalHeight }: HTMLImageElement) => {
    if (naturalWidth === 0) return onFail?.();
    const next = naturalWidth > naturalHeight ? 'landscape' : 'portrait';
    setMeasured((last) => (last?.url === url && last.shape === next ? last : { url, shape: next }));
  };
  // A cached picture may be complete before React listens for its "load" event.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each element and address
  const attach = useCallback((image: HTMLImageElement | null) => void (image?.complete && measure(image)), [url]);
  return (
    <span className={styles.picture} data-shape={shape ?? 'portrait'} data-measuring={shape ? undefined : 'true'}>
      <img
        ref={attach}
        alt=""
        src={url}
        draggable={false}
        decoding="async"
        onLoad={({ currentTarget }) => measure(currentTarget)}
        onError={onFail}
      />
    </span>
  );
}
