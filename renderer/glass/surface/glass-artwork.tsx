import { type CSSProperties, type Ref, useId } from 'react';
import { GLASS_SMALL_GLOW_GAIN, GLASS_SMALL_GLOW_SATURATION, type LiquidGlassOptics } from '../material/constants.ts';
import { GLASS_GLOW_SATURATION_TABLE, GLASS_HIGHLIGHT_LIMIT_TABLE } from '../material/transfer-tables.ts';
import { DarkGlassFaceFilter } from './dark-glass-face-filter.tsx';
import styles from './glass-artwork.module.css';

/** The layers of drawn glass. `GlassSurfaceRenderer` gives them their shape and their light. */

export interface GlassArtworkProps {
  planeRef: Ref<HTMLSpanElement>;
  optics: LiquidGlassOptics;
}

/** Everything below the light on the edges. Its layers are filters of what lies beneath them, cut to the shape. */
export function GlassArtwork({ planeRef, optics: { scheme, blur, saturation } }: GlassArtworkProps) {
  const id = `glass-mask-${useId().replaceAll(':', '')}`;
  const reference = (part = '') => `url(#${id}${part})`;
  const isDark = scheme === 'dark';
  const variables = {
    '--glass-face-filter': isDark ? reference('-face') : 'blur(var(--glass-button-blur)) saturate(var(--glass-button-saturation))',
    '--glass-mask': reference(),
    '--glass-local-glow-mask': reference('-glows'),
    '--glass-local-glow-gain': GLASS_SMALL_GLOW_GAIN,
    '--glass-glow-saturation-mask': reference('-saturation'),
    '--glass-glow-saturation-filter': reference('-glow-color'),
    '--glass-highlight-limit-filter': reference('-highlight-limit'),
  };
  const mask = { maskUnits: 'userSpaceOnUse', x: 0, y: 0, style: { maskType: 'alpha' } } as const;
  return (
    <span
      ref={planeRef}
      className={styles.plane}
      style={variables as CSSProperties}
      data-glass-layer="plane"
      data-glass-scheme={scheme}
      aria-hidden
    >
      <svg width="0" height="0" role="presentation">
        <defs>
          {isDark && <DarkGlassFaceFilter id={`${id}-face`} blur={blur} saturation={saturation} />}
          <mask id={id} {...mask}>
            <path fill="white" data-glass-mask-path="true" />
          </mask>
          <mask id={`${id}-glows`} {...mask} data-glass-glow-mask="true">
            <g id={`${id}-sprites`} data-glass-glow-sprites="true" />
          </mask>
          <filter id={`${id}-weight`}>
            <feComponentTransfer>
              <feFuncA type="table" tableValues={GLASS_GLOW_SATURATION_TABLE} />
            </feComponentTransfer>
          </filter>
          <filter id={`${id}-glow-color`} colorInterpolationFilters="sRGB">
            <feColorMatrix type="saturate" values={String(GLASS_SMALL_GLOW_SATURATION)} data-glass-glow-color-matrix="true" />
          </filter>
          <filter id={`${id}-highlight-limit`} colorInterpolationFilters="sRGB">
            <feComponentTransfer>
              <feFuncR type="table" tableValues={GLASS_HIGHLIGHT_LIMIT_TABLE} />
              <feFuncG type="table" tableValues={GLASS_HIGHLIGHT_LIMIT_TABLE} />
              <feFuncB type="table" tableValues={GLASS_HIGHLIGHT_LIMIT_TABLE} />
            </feComponentTransfer>
          </filter>
          <mask id={`${id}-saturation`} {...mask} data-glass-saturation-mask="true">
            <use href={`#${id}-sprites`} filter={reference('-weight')} />
          </mask>
        </defs>
      </svg>
      <span className={styles.backdrop} data-glass-layer="backdrop" />
      <span className={styles.glow} data-glass-layer="glow" data-glass-glow="saturation" />
      <span className={styles.glow} data-glass-layer="glow" data-glass-glow="big" />
      <span className={styles.glow} data-glass-layer="glow" data-glass-glow="local" />
      <span className={styles.highlightLimit} data-glass-layer="optics" data-glass-highlight-limit="true" />
    </span>
  );
}

/** The light on the edges, and the shadow around them. */
export const GlassKeyFillCanvas = ({ canvasRef }: { canvasRef: Ref<HTMLCanvasElement> }) => (
  <canvas ref={canvasRef} className={styles.keyFill} data-glass-layer="optics" data-glass-key-fill="true" aria-hidden />
);
