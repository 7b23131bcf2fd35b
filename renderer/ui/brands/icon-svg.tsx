import type { ReactNode } from 'react';

/** The frame of every brand's glyph: 24 × 24 units that fill the place where it stands. Shapes without a colour take the base colour. */
export function IconSvg({ color, children }: { color: string; children: ReactNode }) {
  return (
    <svg aria-hidden viewBox="0 0 24 24" width="100%" height="100%" fill={color}>
      {children}
    </svg>
  );
}
