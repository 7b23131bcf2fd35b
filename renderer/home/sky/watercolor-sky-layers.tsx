import { type CSSProperties, memo, type SVGProps, useId } from 'react';
import { type Box, type SkyArt, TILT_DEGREES } from './sky-art.ts';
import styles from './watercolor-sky.module.css';

/** The sky's layers, each above the one before. What can't be seen isn't there at all. */
export const WatercolorSkyLayers = memo(({ art }: { art: SkyArt }) => {
  const { origin, ...washBox } = art.washBounds;
  const tilted: CSSProperties = { ...washBox, transformOrigin: origin, rotate: `${TILT_DEGREES}deg`, scale: '1.06' };
  return (
    <div
      className={styles.painting}
      style={{ height: art.paintHeight, maskImage: art.edgeMask, maskSize: art.canvasSize, maskRepeat: 'no-repeat' }}
    >
      <div style={{ ...tilted, background: art.skyWash, filter: `blur(${art.washFilter})` }} />
      {art.bandOp > 0 && (
        <div
          className={styles.drift}
          style={{
            ...{ ...tilted, background: art.bands, backgroundSize: art.originalWashSize },
            ...{ opacity: art.bandOp, filter: 'blur(22px)', maskImage: art.skyMask },
          }}
        />
      )}
      {art.cloudOp > 0 && (
        <div
          className={styles.secondDrift}
          style={{ ...tilted, background: art.clouds, opacity: art.cloudOp, filter: `blur(${art.cloudBlur})`, maskImage: art.skyMask }}
        />
      )}
      {art.starOp > 0 && (
        <div data-sky-part="stars" className={styles.stars} style={{ inset: '0 0 auto', height: art.skyHeight, opacity: art.starOp }}>
          <div className={styles.twinkleA} style={{ inset: 0, background: art.starsA, filter: 'blur(0.4px)' }} />
          <div className={styles.twinkleB} style={{ inset: 0, background: art.starsB, filter: 'blur(0.5px)' }} />
          <div className={styles.twinkleC} style={{ inset: 0, background: art.starsC, filter: 'blur(0.3px)' }} />
        </div>
      )}
      {art.sunDiscOp > 0 && <Sun art={art} />}
      <Textures height={art.skyHeight} mask={art.rootMask} brush={art.brushOp} grain={art.grainOp} />
      <div style={{ inset: 0, background: `${art.veil} no-repeat`, backgroundSize: art.canvasSize }} />
    </div>
  );
});

function Sun({ art }: { art: SkyArt }) {
  return (
    <div style={{ inset: '0 0 auto', height: art.bodyHeight, maskImage: art.bodyMask }}>
      <Glow className={styles.breathe} box={art.sunHaloBounds} fill={art.sunHalo} opacity={art.sunHaloOp} blur={art.haloBlur} />
      <Glow box={art.sunRingBounds} fill={art.sunRing} opacity={art.sunRingOp} blur="14px" />
      <Glow box={art.sunDiscBounds} fill={art.sunDisc} opacity={art.sunDiscOp} blur="8px" part="sun-disc" />
      <Streak className={styles.shimmer} art={art} top={art.streak1Top} size={[art.sw1, art.sh1]} opacity={art.sunStreak1Op} />
      <Streak className={styles.secondShimmer} art={art} top={art.streak2Top} size={[art.sw2, art.sh2]} opacity={art.sunStreak2Op} />
      <Streak art={art} top={art.streak3Top} size={[art.sw3, art.sh3]} opacity={art.sunStreak3Op} />
    </div>
  );
}

interface GlowProps {
  box: Box;
  fill: string;
  opacity: number;
  blur: string;
  className?: string | undefined;
  part?: string;
}

const Glow = ({ box, fill, opacity, blur, className, part }: GlowProps) =>
  opacity > 0 && <div data-sky-part={part} className={className} style={{ ...box, background: fill, opacity, filter: `blur(${blur})` }} />;

interface StreakProps {
  art: SkyArt;
  top: number;
  size: readonly [width: number, height: number];
  opacity: number;
  className?: string | undefined;
}

/** Light on the water below the sun. */
const Streak = ({ art, top, size: [width, height], opacity, className }: StreakProps) =>
  opacity > 0 && (
    <div
      className={className}
      style={{
        ...{ left: art.sunLeft - width / 2, top: top - height / 2, width, height, opacity },
        ...{ background: art.reflection, borderRadius: '50%', filter: 'blur(5px)' },
      }}
    />
  );

interface TexturesProps {
  height: number;
  mask: string;
  brush: number;
  grain: number;
}

/** Long brush strokes and the grain of paper. They are costly to draw, so they stay while the colours change. */
const Textures = memo(({ height, mask, brush, grain }: TexturesProps) => (
  <>
    <Noise baseFrequency="0.003 0.09" numOctaves={2} seed={7} style={{ height, opacity: brush, maskImage: mask }} />
    <Noise baseFrequency="0.9" numOctaves={3} seed={3} style={{ height, opacity: grain, maskImage: mask }} />
  </>
));

function Noise({ style, ...noise }: SVGProps<SVGFETurbulenceElement>) {
  // Skies on the same page have noises of their own.
  const id = useId();
  return (
    <svg className={styles.texture} style={style} aria-hidden>
      <filter id={id} x="0" y="0" width="100%" height="100%" colorInterpolationFilters="sRGB">
        <feTurbulence type="fractalNoise" stitchTiles="stitch" {...noise} />
        <feColorMatrix type="saturate" values="0" />
      </filter>
      <rect width="100%" height="100%" filter={`url(#${id})`} />
    </svg>
  );
}
