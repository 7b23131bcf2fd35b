import type { ReactNode } from 'react';
import type { ArtworkKind } from './artwork-kind.ts';

/** A sheet of paper for each kind of file, told apart by its colour and one simple mark. */

export type DrawnKind = Exclude<ArtworkKind, 'image' | 'video'>;

interface Drawing {
  /** One of the palette. */
  readonly color: string;
  readonly mark: ReactNode;
}

const lines = (...widths: number[]) => (
  <path d={widths.map((width, index) => `M13 ${31 - 2.75 * (widths.length - 1) + 5.5 * index}h${width}`).join('')} />
);

const DRAWINGS: Readonly<Record<Exclude<DrawnKind, 'loading'>, Drawing>> = {
  recap: { color: 'teal-400', mark: <path d="M13 22h18M13 27.5h11M14 37.5v2M18 34.5v8M22 36v5M26 33.5v10M30 37v3" /> },
  insight: {
    color: 'violet-400',
    mark: <path d="M22 21.5c.8 6 3 8.2 9 9-6 .8-8.2 3-9 9-.8-6-3-8.2-9-9 6-.8 8.2-3 9-9z" fill="currentColor" strokeWidth="1" />,
  },
  text: { color: 'lynch-400', mark: lines(18, 18, 11) },
  md: { color: 'blue-400', mark: <path d="M19.5 22.5l-2 17M26.5 22.5l-2 17M14 28h16.5M13.5 34H30" /> },
  txt: { color: 'gray-400', mark: lines(18, 14, 18, 14) },
  doc: { color: 'blue-400', mark: lines(18, 18, 11) },
  pdf: { color: 'red-400', mark: lines(9, 18, 18, 13) },
  sheet: { color: 'green-400', mark: <path d="M13.5 23.5h17v15h-17zM13.5 28.5h17M13.5 33.5h17M19.5 23.5v15" /> },
  presentation: { color: 'orange-400', mark: <path d="M15.5 39v-7M22 39V23M28.5 39V28" strokeWidth="3.5" /> },
  code: { color: 'indigo-400', mark: <path d="M18.5 25l-6 6 6 6M25.5 25l6 6-6 6" /> },
  audio: { color: 'orange-400', mark: <path d="M13 30v2M17.5 27v8M22 23.5v15M26.5 27v8M31 30v2" /> },
  backup: { color: 'stone-400', mark: <path d="M15 31h.01M22 31h.01M29 31h.01" strokeWidth="3.5" /> },
  link: { color: 'blue-400', mark: <path d="M19.5 26.5h-2a4.5 4.5 0 0 0 0 9h2M24.5 26.5h2a4.5 4.5 0 0 1 0 9h-2M18.5 31h7" /> },
  note: { color: 'yellow-400', mark: <path d="M12 15.5h22M12 21h22M12 26.5h13" /> },
};

const PAPER = 'var(--zelu-file-paper)';

const PAGE = {
  width: 44,
  height: 56,
  sheet: 'M8 2h22l10 10v34a4 4 0 0 1-4 4H8a4 4 0 0 1-4-4V6a4 4 0 0 1 4-4z',
  fold: 'M30 2l10 10h-8a2 2 0 0 1-2-2z',
};
const NOTE = {
  width: 46,
  height: 46,
  sheet: 'M8 2h24l10 10v24a4 4 0 0 1-4 4H8a4 4 0 0 1-4-4V6a4 4 0 0 1 4-4z',
  fold: 'M32 2l10 10h-8a2 2 0 0 1-2-2z',
};

export function FileDrawing({ kind, className }: { kind: DrawnKind; className?: string }) {
  if (kind === 'loading') {
    return (
      <svg aria-hidden className={className} width="36" height="48" viewBox="0 0 36 48">
        <rect x="0.5" y="0.5" width="35" height="47" rx="3.5" fill={PAPER} stroke="var(--zelu-separator)" />
      </svg>
    );
  }
  const { color, mark } = DRAWINGS[kind];
  const { width, height, sheet, fold } = kind === 'note' ? NOTE : PAGE;
  return (
    <svg aria-hidden className={className} width={width} height={height} viewBox={`0 0 ${width} ${height}`}>
      {/* A soft shadow without a filter, which would cost long lists their smooth scrolling. */}
      {[1, 2, 3].map((blur) => (
        <path key={blur} d={sheet} transform="translate(0 1)" fill="none" stroke="#3c2d1e" strokeOpacity="0.05" strokeWidth={blur} />
      ))}
      <path d={sheet} fill={PAPER} />
      <g style={{ color: `var(--zelu-color-${color})` }}>
        <path d={fold} fill="currentColor" fillOpacity="0.34" />
        <g fill="none" stroke="currentColor" strokeWidth="1.8" strokeLinecap="round" strokeLinejoin="round">
          {mark}
        </g>
      </g>
    </svg>
  );
}
