import { type CSSProperties, type ReactNode, useState } from 'react';
import { type IconSize, iconStroke } from '../ui/controls/icon-stroke.ts';
import { ResourceImage } from '../ui/images/resource-image.tsx';
import { type RoutineGlyph, routineGlyph } from './routine-glyphs.ts';
import styles from './sidekick-icon.module.css';

export interface RoutineAvatarFrameProps {
  /** In pixels. */
  size: number;
  paused?: boolean;
  children: ReactNode;
}

/** The round frame by which everything that routines do is known. */
export function RoutineAvatarFrame({ size, paused = false, children }: RoutineAvatarFrameProps) {
  return (
    <span className={styles.frame} data-routine-avatar={size} data-paused={paused || undefined} style={{ width: size, height: size }}>
      <span className={styles.content}>{children}</span>
    </span>
  );
}

export interface SidekickIconProps {
  /** The name of the glyph for a routine without a picture; empty for the common one. */
  icon: string;
  iconUrl?: string;
  large?: boolean;
  medium?: boolean;
  /** In pixels; wins over the named sizes. */
  size?: number;
  /** In place of the one that goes with the size. */
  glyphSize?: IconSize;
  paused?: boolean;
}

/** A routine's picture, or its glyph on its own colour. */
export function SidekickIcon({ icon, iconUrl = '', large = false, medium = false, size, glyphSize, paused }: SidekickIconProps) {
  const pixels = size ?? (large ? 48 : medium ? 40 : 32);
  return (
    <RoutineAvatarFrame size={pixels} paused={paused}>
      {/* Another address is another chance. */}
      <Face key={iconUrl} icon={icon} iconUrl={iconUrl} glyphSize={glyphSize ?? glyphSizeIn(pixels)} />
    </RoutineAvatarFrame>
  );
}

function glyphSizeIn(size: number): IconSize {
  if (size <= 22) return 12;
  if (size === 48) return 24;
  return size >= 36 ? 20 : 16;
}

function Face({ icon, iconUrl, glyphSize }: { icon: string; iconUrl: string; glyphSize: IconSize }) {
  const [failed, setFailed] = useState(false);
  if (iconUrl && !failed) return <ResourceImage url={iconUrl} alt="" draggable={false} onLoad={(loaded) => setFailed(!loaded)} />;
  return <HueGlyph {...routineGlyph(icon)} size={glyphSize} />;
}

/** A glyph on its own colour, which fills the frame that it is in. */
export const HueGlyph = ({ icon: Glyph, color, size }: RoutineGlyph & { size: IconSize }) => (
  <span className={styles.glyph} style={{ '--routine-hue': `var(--zelu-color-${color}-400)` } as CSSProperties}>
    <Glyph {...iconStroke(size)} aria-hidden />
  </span>
);
