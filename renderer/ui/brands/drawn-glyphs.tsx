/*
 * Builds small components that draw brand marks as inline SVG, in the 24 × 24 units of `IconSvg`.
 * A glyph's main colour becomes the fill of the whole frame, and shapes without a fill of their
 * own inherit it. Shapes are painted in the order written, so later ones cover earlier ones and
 * reordering them changes the picture. White line work comes from a shared helper whose last
 * argument can override its stroke colour or opacity.
 */
import type { ReactNode } from 'react';
import { IconSvg } from './icon-svg.tsx';

/** The glyphs of brands that the icon set lacks, or that are easier to tell in several colours. */

const glyph = (color: string, shapes: ReactNode) => () => <IconSvg color={color}>{shapes}</IconSvg>;

/**
 * It has no fill, so the same element takes the colour of whichever glyph contains it.
 */
const tile = <rect x="2" y="3" width="20" height="18" rx="5" />;

/** White lines, as wide as a small glyph needs them. */
const strokes = (d: string, width = 2, props: { stroke?: string; strokeOpacity?: number } = {}) => (
  <path d={d} fill="none" stroke="#fff" strokeWidth={width} strokeLinecap="round" strokeLinejoin="round" {...props} />
);

/**
 * The large-arc flag takes the long way round a circle of radius 4 and leaves the gap on the
 * right, which makes a C.
 */
export const CalIcon = glyph(
  '#111111',
  <>
    {tile}
    {strokes('M15.2 9.4a4 4 0 1 0 0 5.2', 2.2)}
  </>,
);

/**
 * The two chevrons mirror each other about x = 12, with tips at 5.3 and 18.7. The slash is a
 * separate path because it has its own opacity.
 */
export const CodeInterpreterIcon = glyph(
  '#F59E0B',
  <>
    {tile}
    {strokes('M8.5 8.8 5.3 12l3.2 3.2M15.5 8.8l3.2 3.2-3.2 3.2', 1.8)}
    {strokes('m13.3 7.8-2.6 8.4', 1.8, { strokeOpacity: 0.9 })}
  </>,
);

/**
 * The outline is a regular hexagon around (12, 12) with a radius of 10.5.
 */
export const ComposioIcon = glyph(
  '#10B981',
  <>
    <path d="m12 1.5 9.1 5.25v10.5L12 22.5l-9.1-5.25V6.75z" />
    {strokes('M10.5 8H9a4 4 0 0 0 0 8h1.5', 2.2)}
    {strokes('M13.5 8H15a4 4 0 0 1 0 8h-1.5', 2.2, { strokeOpacity: 0.82 })}
    <rect x="9" y="11" width="6" height="2" rx="1" />
  </>,
);

/**
 * The pale inner flame must follow the outer one, or it would be hidden.
 */
export const FirecrawlIcon = glyph(
  '#F97316',
  <>
    <path d="M13 1c.7 3.6 6.8 6.6 6.8 13a7.8 7.8 0 0 1-15.6 0c0-3.2 1.7-5.4 3.5-7 .1 1.7.7 2.8 1.8 3.5C9.3 6.7 10.5 3.2 13 1z" />
    <path d="M12.3 11.5c.5 2 3.2 3 3.2 5.8a3.5 3.5 0 0 1-7 0c0-1.5.7-2.6 1.7-3.4.1.8.4 1.3.9 1.6-.1-1.5.3-2.9 1.2-4z" fill="#FFF7ED" />
  </>,
);

/**
 * The front panel comes after the bodies and covers the left part of the larger one, from x = 8 to
 * 12. The T goes on top of it last.
 */
export const MicrosoftTeamsIcon = glyph(
  '#6264A7',
  <>
    <circle cx="13.5" cy="4.5" r="3" fill="#7B83EB" />
    <circle cx="20" cy="6" r="2.2" fill="#5059C9" />
    <path d="M8 9h11v7a5.5 5.5 0 0 1-11 0z" />
    <path d="M17.5 9h5.5v5.5a4 4 0 0 1-5.5 3.7z" fill="#5059C9" />
    <rect x="1" y="7" width="11" height="11" rx="1.5" fill="#464EB8" />
    {strokes('M4 10.2h5M6.5 10.2v5', 1.6)}
  </>,
);

/**
 * The second figure is the first moved 9 units to the right. At 75% opacity it lets the first show
 * through where their shoulders overlap, and the white hexagon sits over that overlap.
 */
export const PeopleDataLabsIcon = glyph(
  '#F43F5E',
  <>
    <circle cx="7.5" cy="7.5" r="3.5" />
    <path d="M1 20a6.5 6.5 0 0 1 13 0z" />
    <g fillOpacity="0.75">
      <circle cx="16.5" cy="7.5" r="3.5" />
      <path d="M10 20a6.5 6.5 0 0 1 13 0z" />
    </g>
    <path d="m12 13.3 2.3 1.3v2.7L12 18.6l-2.3-1.3v-2.7z" fill="#fff" />
  </>,
);

/**
 * The handle names its colour again because the frame passes on a fill but no stroke.
 */
export const SerpApiIcon = glyph(
  '#EF4444',
  <>
    <circle cx="10.5" cy="10.5" r="8.5" />
    <path d="m17 17 4.5 4.5" stroke="#EF4444" strokeWidth="3.6" strokeLinecap="round" />
    {strokes('M7 7.6h7M7 10.5h7M7 13.4h4.5', 1.5)}
  </>,
);

/**
 * A white disc of radius 3.2 under one of 1.6 in the main colour leaves a white ring 1.6 wide, as
 * wide as the handle of the lens.
 */
export const TavilyIcon = glyph(
  '#9333EA',
  <>
    <path d="M12 1c1.4 6.6 4.4 9.6 11 11-6.6 1.4-9.6 4.4-11 11-1.4-6.6-4.4-9.6-11-11C7.6 10.6 10.6 7.6 12 1z" />
    <circle cx="11.4" cy="11.4" r="3.2" fill="#fff" />
    <circle cx="11.4" cy="11.4" r="1.6" />
    {strokes('m13.8 13.8 1.9 1.9', 1.6)}
  </>,
);

/**
 * The tick is blue because the extra properties are spread after the white stroke and replace it.
 */
export const DocuSignIcon = glyph(
  '#4C00FF',
  <>
    <rect x="3" y="2" width="18" height="20" rx="4" />
    {strokes('M7 7h10M7 10.5h10M7 14h4', 1.5)}
    {strokes('m12.5 16.7 2 2 3.5-4', 1.9, { stroke: '#00B2FF' })}
  </>,
);

/**
 * The first path uses the default width of 2. The second has to spell it out to reach the argument
 * after it.
 */
export const ExaIcon = glyph(
  '#111827',
  <>
    <rect x="2" y="2" width="20" height="20" rx="5" />
    {strokes('M12 7H7v10h5M7 12h4')}
    {strokes('m14.5 8.5 3.5 3.5-3.5 3.5', 2, { stroke: '#9EE493' })}
  </>,
);

/**
 * The four parts overlap, and the lightest comes last to form the front of the cloud.
 */
export const OneDriveIcon = glyph(
  '#0078D4',
  <>
    <path d="M8.5 8.3A6 6 0 0 1 19 10l-8 5z" fill="#0364B8" />
    <path d="M1.5 16.7A5 5 0 0 1 8.5 8.3l6 3.7-11.8 6.5z" />
    <path d="M13.5 11.4 19 10a4.3 4.3 0 0 1 3.3 6.7z" fill="#1490DF" />
    <path d="m2.7 18.3 10.8-6.9 8.9 5.3A4.3 4.3 0 0 1 18.8 19H6a5 5 0 0 1-3.3-.7z" fill="#50A5F1" />
  </>,
);

/**
 * The front panel covers the envelope's left side from x = 8 to 13. Both are the same blue, so a
 * thin white outline separates them.
 */
export const OutlookIcon = glyph(
  '#0078D4',
  <>
    <rect x="8" y="5" width="15" height="14" rx="1.5" fillOpacity="0.9" />
    {strokes('m9.5 7.5 6 5 6-5', 1.5, { strokeOpacity: 0.9 })}
    <rect x="1" y="6" width="12" height="12" rx="1.5" stroke="#fff" strokeWidth="0.5" />
    <ellipse cx="7" cy="12" rx="2.7" ry="3" fill="none" stroke="#fff" strokeWidth="1.7" />
  </>,
);

/** The calendar of the device. */
export const AppleCalendarIcon = glyph(
  '#FF3B30',
  <>
    <rect x="2" y="2" width="20" height="20" rx="5" />
    <path d="M2 8.5h20V17a5 5 0 0 1-5 5H7a5 5 0 0 1-5-5z" fill="#F2F2F4" />
    <path d="M8.7 12.3h6.6l-4 7.2" fill="none" stroke="#1C1C1E" strokeWidth="1.9" strokeLinecap="round" strokeLinejoin="round" />
  </>,
);

export const SalesforceIcon = glyph(
  '#00A1E0',
  <path d="M10 5.7a4.8 4.8 0 0 1 7.2 1.2A5.3 5.3 0 1 1 18.3 17.2a4 4 0 0 1-5.2 1.6 4.6 4.6 0 0 1-8.3-.5A4.7 4.7 0 0 1 3 9.6a5 5 0 0 1 7-3.9z" />,
);

/**
 * Each bar is the one before it turned a quarter about the centre (12, 12), with gaps of one unit.
 * The last inherits the main colour.
 */
export const SlackIcon = glyph(
  '#E01E5A',
  <>
    <path d="M9.5 2a2 2 0 0 1 2 2v5.5a2 2 0 0 1-4 0V4a2 2 0 0 1 2-2z" fill="#36C5F0" />
    <path d="M22 9.5a2 2 0 0 1-2 2h-5.5a2 2 0 0 1 0-4H20a2 2 0 0 1 2 2z" fill="#2EB67D" />
    <path d="M14.5 22a2 2 0 0 1-2-2v-5.5a2 2 0 0 1 4 0V20a2 2 0 0 1-2 2z" fill="#ECB22E" />
    <path d="M2 14.5a2 2 0 0 1 2-2h5.5a2 2 0 0 1 0 4H4a2 2 0 0 1-2-2z" />
  </>,
);

/**
 * Both arms share one green, and the right one's lower opacity tells them apart.
 */
export const WrikeIcon = glyph(
  '#08CF65',
  <>
    <path d="M1 6.5h4.5c1.5 0 2.2.6 2.8 1.7L12 15l-2.7 3.4c-1.2 1.5-3 1.3-3.9-.4z" />
    <path d="M23 6.5h-5.2c-1.4 0-2.3.5-3 1.7L9.3 18.4c1.2 1.5 3.4 1.5 4.6 0z" fillOpacity="0.8" />
  </>,
);

/**
 * The letters use a path of their own instead of `strokes`, whose round caps would soften their
 * straight ends.
 */
export const LinkedInIcon = glyph(
  '#0A66C2',
  <>
    <rect x="1" y="1" width="22" height="22" rx="3" />
    <circle cx="6.7" cy="6.7" r="1.7" fill="#fff" />
    <path d="M6.7 10.5v8M11 18.5v-8M11 14.5c0-3.5 6.5-4 6.5 0v4" fill="none" stroke="#fff" strokeWidth="2.7" />
  </>,
);
