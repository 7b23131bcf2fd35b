import type { CSSProperties } from 'react';
import { classNames } from '../class-names.ts';
import styles from './skeleton.module.css';

/** Shimmering shapes in place of content that is still loading. */

/** A number of pixels, or any CSS length. */
type Length = number | string;

export interface SkeletonProps {
  width?: Length;
  height?: Length;
  radius?: 'xs' | 'sm' | 'md' | 'lg' | 'xl' | '2xl' | 'full';
  className?: string;
}

const TEXT_PILL_HEIGHT = 8;
const MAX_TEXT_LINE_HEIGHT = 20;

function Shape({ radius, className, ...style }: { radius: NonNullable<SkeletonProps['radius']>; className?: string } & CSSProperties) {
  return (
    <span aria-hidden className={classNames(styles.shape, className)} style={{ ...style, borderRadius: `var(--zelu-radius-${radius})` }} />
  );
}

/** Stands for a line of text: a height that a line of text may have becomes a slim pill in a line of that height. */
export function SkeletonLine({ width = '100%', height = 10, radius = 'full', className }: SkeletonProps) {
  if (typeof height === 'string' || height <= TEXT_PILL_HEIGHT || height > MAX_TEXT_LINE_HEIGHT)
    return <Shape width={width} height={height} radius={radius} className={className} />;
  return (
    <Shape width={width} height={TEXT_PILL_HEIGHT} marginBlock={(height - TEXT_PILL_HEIGHT) / 2} radius="full" className={className} />
  );
}

export function SkeletonBlock({ width = '100%', height = 10, radius = 'lg', className }: SkeletonProps) {
  return <Shape width={width} height={height} radius={radius} className={className} />;
}

export interface SkeletonStackProps {
  /** A number is a line of that percentage of the width. */
  lines: readonly (number | SkeletonProps)[];
  gap?: number;
  className?: string;
}

export function SkeletonStack({ lines, gap = 10, className }: SkeletonStackProps) {
  return (
    <span aria-hidden className={classNames(styles.stack, className)} style={{ gap }}>
      {lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: Lines have no state and no other name.
        <SkeletonLine key={index} {...(typeof line === 'number' ? { width: `${line}%` } : line)} />
      ))}
    </span>
  );
}
