import type { ReactNode } from 'react';

interface IconSvgProps {
  /** That of the shapes without one of their own. */
  color: string;
  /** Without it, the glyph fills the place where it stands. */
  size?: number | string | undefined;
  children: ReactNode;
}

/** The frame of every brand's glyph, 24 × 24 units. */
export function IconSvg({ color, size = '100%', children }: IconSvgProps) {
  return (
    <svg aria-hidden viewBox="0 0 24 24" width={size} height={size} fill={color}>
      {children}
    </svg>
  );
}
