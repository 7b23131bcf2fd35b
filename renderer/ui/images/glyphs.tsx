import type { LucideProps } from 'lucide-react';

/** Glyphs that the icon set lacks. They take the same properties and can stand wherever one of its icons can. */

/** Lines in the list, and the sparkle of what the assistant adds. */
export function ListAiIcon({ color = 'currentColor', ...props }: LucideProps) {
  return (
    <svg aria-hidden {...drawing({ size: 24, strokeWidth: 1.5, ...props }, 24)} fill="none" stroke={color}>
      <path d="M4 5h16M4 12h7.5M4 19h16" />
      <path
        d="M18.56 8.72a.47.47 0 0 1 .88 0l.66 1.74a.8.8 0 0 0 .44.44l1.74.66a.47.47 0 0 1 0 .88l-1.74.66a.8.8 0 0 0-.44.44l-.66 1.74a.47.47 0 0 1-.88 0l-.66-1.74a.8.8 0 0 0-.44-.44l-1.74-.66a.47.47 0 0 1 0-.88l1.74-.66a.8.8 0 0 0 .44-.44z"
        fill={color}
        stroke="none"
      />
    </svg>
  );
}

/** A page that holds a voice. */
export function RecapIcon({ color = 'currentColor', ...props }: LucideProps) {
  return (
    <svg aria-hidden {...drawing({ size: 16, strokeWidth: 1.2, ...props }, 16)} fill="none" stroke={color}>
      <path d="M10 1.33H4a1.33 1.33 0 0 0-1.33 1.34v10.66A1.33 1.33 0 0 0 4 14.67h8a1.33 1.33 0 0 0 1.33-1.34V4.67z" />
      <path d="M9.33 1.33V4a1.33 1.33 0 0 0 1.34 1.33h2.66M5.67 7.83v3M8 7v4.67M10.33 8.17v2.33" />
    </svg>
  );
}

/** Waves that come through only near by. */
export function WeakNetworkIcon({ color = 'currentColor', ...props }: LucideProps) {
  return (
    <svg aria-hidden {...drawing({ size: 24, strokeWidth: 1.5, ...props }, 24)} fill="none" stroke={color}>
      <path d="M2 9a14.2 14.2 0 0 1 20 0M5.3 12.5a9.5 9.5 0 0 1 13.4 0" opacity={0.42} />
      <path d="M8.6 16a4.8 4.8 0 0 1 6.8 0M12 19.5h.01" />
    </svg>
  );
}

/** It has no stroke, so the stroke's properties change nothing. */
export function CaretDownFilled({ color = 'currentColor', ...props }: LucideProps) {
  return (
    <svg aria-hidden {...drawing({ size: 8, ...props }, 8)} fill={color} stroke="none">
      <path d="M1.6 2.5h4.8a.6.6 0 0 1 .46.98L4.46 6.28a.6.6 0 0 1-.92 0L1.14 3.48a.6.6 0 0 1 .46-.98z" />
    </svg>
  );
}

/** The attributes of a drawing of `units` × `units`. An absolute stroke keeps its pixels at every size. */
function drawing({ size, strokeWidth, absoluteStrokeWidth = false, ...attributes }: LucideProps, units: number) {
  return {
    xmlns: 'http://www.w3.org/2000/svg',
    width: size,
    height: size,
    viewBox: `0 0 ${units} ${units}`,
    strokeWidth: absoluteStrokeWidth && typeof size === 'number' ? (Number(strokeWidth) * units) / size : strokeWidth,
    strokeLinecap: 'round',
    strokeLinejoin: 'round',
    ...attributes,
  } as const;
}
