import { type CSSProperties, useImperativeHandle, useRef } from 'react';
import { clamp } from '../../common/clamp.ts';
import { classNames } from '../ui/class-names.ts';
import { useGlassColorScheme } from '../ui/color-scheme.ts';
import type { FallbackLiquidGlassProps } from './fallback-liquid-glass.tsx';
import styles from './mac-liquid-glass.module.css';
import type { LiquidGlassOptics } from './material/constants.ts';
import { GlassArtwork, GlassKeyFillCanvas } from './surface/glass-artwork.tsx';
import type { GlassSurfaceLook } from './surface/glass-surface.ts';
import { type GlassOpticsOverrides, resolveLiquidGlassOptics } from './surface/optics.ts';
import { useGlassSurface } from './surface/use-glass-surface.ts';

type FlexProps = Pick<GlassSurfaceLook, 'flex' | 'flexProfile' | 'flexIntensity' | 'flexSource' | 'movementTracking'>;

export interface MacLiquidGlassProps extends FallbackLiquidGlassProps, Partial<{ [Name in keyof FlexProps]: FlexProps[Name] | undefined }> {
  shape?: 'capsule' | 'circle' | undefined;
  /** From 0 for corners that are parts of a circle to 1 for the softest ones. */
  cornerSmoothing?: number | undefined;
  tint?: 'neutral' | 'accent' | undefined;
  optics?: GlassOpticsOverrides | undefined;
}

/** For the style sheets of a surface and of a group. */
export const opticsVariables = ({ blur, saturation, brightness }: LiquidGlassOptics) =>
  ({
    '--glass-button-blur': `${blur}px`,
    '--glass-button-saturation': saturation,
    '--glass-button-brightness': brightness,
  }) as CSSProperties;

/** Glass that is drawn: it bends the light, stretches under a press and glows where it is touched. */
export function MacLiquidGlass({
  radius,
  interactive = false,
  contentClassName,
  className,
  style,
  children,
  ref,
  shape = 'capsule',
  cornerSmoothing = 1,
  tint = 'neutral',
  optics: overrides,
  flex = true,
  flexProfile = 'macOS',
  flexIntensity = 1,
  flexSource = 'gestureDisplacement',
  movementTracking = false,
  ...attributes
}: MacLiquidGlassProps) {
  const host = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => host.current as HTMLDivElement, []);
  const optics = resolveLiquidGlassOptics(overrides, useGlassColorScheme());
  const smoothing = Number.isFinite(cornerSmoothing) ? clamp(cornerSmoothing, 0, 1) : 1;
  const { visualRef, planeRef, keyFillRef, grouped } = useGlassSurface(host, {
    optics,
    smoothing: shape === 'circle' ? 0 : smoothing,
    cornerRadius: radius && `--zelu-radius-${radius}`,
    flex: flex && interactive,
    flexProfile,
    flexIntensity,
    flexSource,
    movementTracking,
  });
  const variables = { '--liquid-glass-radius': `var(--zelu-radius-${radius ?? 'full'})`, ...opticsVariables(optics) };
  return (
    <div
      data-surface
      {...attributes}
      ref={host}
      className={classNames(styles.glass, className)}
      style={{ ...variables, ...style } as CSSProperties}
      data-liquid-glass="true"
      data-glass-surface="true"
      data-glass-material="regular"
      data-glass-tint={tint}
      data-glass-grouped={grouped}
      data-interactive={interactive}
    >
      <div ref={visualRef} className={styles.visual} data-glass-visual="true">
        <GlassArtwork planeRef={planeRef} optics={optics} />
        <div className={classNames(styles.content, contentClassName)}>{children}</div>
      </div>
      <GlassKeyFillCanvas canvasRef={keyFillRef} />
    </div>
  );
}
