import type { CSSProperties } from 'react';
import { classNames } from '../class-names.ts';
import { type ArtworkKind, artworkKind, type FileArtworkSource, type ResourceKind, typeIconKind } from './artwork-kind.ts';
import styles from './file-artwork.module.css';
import { type FileThumbnail, useFileThumbnail } from './file-thumbnails.tsx';
import { FileTypeIcon } from './file-type-icon.tsx';

/** Drawings of files in slots whose size is there from the start. */

const ICON_HEIGHT = 48;
/** From this slot on, a drawing has its full size. */
const LG_SLOT = 60;
const SM_ICON_TO_SLOT = 36 / 40;

const isMedia = (kind: ArtworkKind) => kind === 'image' || kind === 'video';
const urlOf = (thumbnail: FileThumbnail | undefined) => (thumbnail?.status === 'ready' ? thumbnail.url : undefined);

export interface FileIconProps {
  kind: ResourceKind;
  imageUrl?: string;
  /** A format's name, for texts. */
  label?: string;
  /** In pixels; a number makes a square. */
  size?: number | { readonly width: number; readonly height: number };
  preview?: FileThumbnail;
  className?: string;
}

/** The drawing of a resource, as the home and "For you" pages name it. */
export function FileIcon({ kind, imageUrl, label, size = 80, preview, className }: FileIconProps) {
  const { width, height } = typeof size === 'number' ? { width: size, height: size } : size;
  const iconKind = typeIconKind(kind, label);
  const source = imageUrl?.trim() || urlOf(preview);
  const isLoading = isMedia(iconKind) && !source && preview?.status === 'loading';
  return (
    <span
      aria-hidden
      className={classNames(styles.slot, className)}
      data-kind={kind}
      style={{ width, height, '--file-icon-scale': Math.min(1, Math.min(width, height) / ICON_HEIGHT) } as CSSProperties}
    >
      <FileTypeIcon kind={isLoading ? 'loading' : iconKind} imageUrl={isMedia(iconKind) ? source : undefined} />
    </span>
  );
}

export interface FileArtworkProps {
  file: FileArtworkSource;
  /** In place of the kind that the file's fields tell. */
  kind?: ArtworkKind;
  /** In pixels. */
  size?: number;
  className?: string;
}

/** The drawing of a file, or its own picture, which is fetched where the server has none ready. */
export function FileArtwork({ file, kind = artworkKind(file), size = LG_SLOT, className }: FileArtworkProps) {
  const fetched = useFileThumbnail(isMedia(kind) && !file.thumbnailUrl ? file : undefined);
  const style = {
    '--file-artwork-size': `${size}px`,
    '--file-artwork-scale': size >= LG_SLOT ? 1 : Math.min(1, (size * SM_ICON_TO_SLOT) / ICON_HEIGHT),
  } as CSSProperties;
  return (
    <span aria-hidden className={classNames(styles.slot, className)} style={style}>
      <FileTypeIcon
        kind={fetched?.status === 'loading' ? 'loading' : kind}
        imageUrl={isMedia(kind) ? file.thumbnailUrl || urlOf(fetched) : undefined}
      />
    </span>
  );
}
