import { type CSSProperties, useState } from 'react';
import { classNames } from '../class-names.ts';
import styles from './avatar.module.css';
import { isDecodedSource, rememberDecodedSource } from './decoded-sources.ts';
import { personAvatarColor, personInitial } from './identity.ts';

const HUES = ['blue', 'green', 'violet', 'pink', 'gray', 'orange', 'teal', 'amber', 'indigo'] as const;

export type AvatarHue = (typeof HUES)[number];

export interface AvatarProps {
  /** In pixels. */
  size?: number;
  name?: string;
  hue?: AvatarHue;
  /** A stable identity: the same one has the same colour everywhere. */
  seedKey?: string;
  /** Any colour, in place of these. */
  fill?: string;
  imageUrl?: string;
  /** A glyph in place of the name's initial. */
  initial?: string;
  className?: string;
}

/** A filled circle with an initial, over which a photo fades in once it can be shown. */
export function Avatar({ size = 40, name, hue, seedKey, fill, imageUrl = '', initial, className }: AvatarProps) {
  const [loadedSource, setLoadedSource] = useState<string>();
  const [failedSource, setFailedSource] = useState<string>();
  const source = imageUrl.trim();
  const glyph = initial ?? (name === undefined ? undefined : personInitial(name));
  const style = {
    width: size,
    height: size,
    '--zelu-avatar-fill': fill ?? (hue ? `var(--zelu-color-${hue}-300)` : personAvatarColor(seedKey ?? name ?? '')),
    '--zelu-avatar-font-size': initialFontSize(size),
  } as CSSProperties;
  return (
    <span aria-hidden className={classNames(styles.avatar, className)} data-hue={hue} style={style}>
      {glyph}
      {source && source !== failedSource && (
        <img
          alt=""
          draggable={false}
          src={source}
          data-loaded={source === loadedSource || isDecodedSource(source) || undefined}
          onLoad={() => {
            rememberDecodedSource(source);
            setLoadedSource(source);
          }}
          onError={() => setFailedSource(source)}
        />
      )}
    </span>
  );
}

const INITIAL_PROPORTION = 0.39;

const INITIAL_RAMP = [
  [10, 'var(--zelu-font-size-micro)'],
  [12, 'var(--zelu-font-size-caption)'],
  [14, 'var(--zelu-font-size-body)'],
  [16, 'var(--zelu-font-size-title)'],
  [18, 'var(--zelu-font-size-heading)'],
  [22, 'var(--zelu-font-size-display)'],
  [28, 'var(--zelu-type-heading-1-font-size)'],
  [32, 'var(--zelu-font-size-display-large)'],
] as const;

/** The type size nearest to what suits an avatar; of two equally near ones the smaller. */
export function initialFontSize(size: number): string {
  const distance = (pixels: number) => Math.abs(pixels - size * INITIAL_PROPORTION);
  return INITIAL_RAMP.reduce((best, next) => (distance(next[0]) < distance(best[0]) ? next : best))[1];
}
