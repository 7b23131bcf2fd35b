import { type ComponentProps, useImperativeHandle, useLayoutEffect, useMemo, useRef } from 'react';
import { classNames } from '../ui/class-names.ts';
import { useGlassColorScheme } from '../ui/color-scheme.ts';
import styles from './liquid-glass-container.module.css';
import { opticsVariables } from './mac-liquid-glass.tsx';
import { GlassArtwork, GlassKeyFillCanvas } from './surface/glass-artwork.tsx';
import { GlassMerger } from './surface/glass-merger.ts';
import { GlassGroupContext } from './surface/glass-surface.ts';
import { type GlassOpticsOverrides, resolveLiquidGlassOptics } from './surface/optics.ts';

export interface MacLiquidGlassContainerProps extends ComponentProps<'div'> {
  /** In pixels. Surfaces that come closer than this flow together. */
  spacing?: number | undefined;
  optics?: GlassOpticsOverrides | undefined;
}

/** One piece of glass in the shape of all surfaces in it. Each of them stretches and glows by itself. */
export function MacLiquidGlassContainer({
  spacing = 12,
  optics: overrides,
  className,
  style,
  children,
  ref,
  ...attributes
}: MacLiquidGlassContainerProps) {
  const host = useRef<HTMLDivElement>(null);
  const plane = useRef<HTMLSpanElement>(null);
  const keyFill = useRef<HTMLCanvasElement>(null);
  useImperativeHandle(ref, () => host.current as HTMLDivElement, []);
  const optics = resolveLiquidGlassOptics(overrides, useGlassColorScheme());
  const merger = useMemo(() => new GlassMerger(), []);

  useLayoutEffect(() => {
    if (host.current && plane.current && keyFill.current) return merger.start(host.current, plane.current, keyFill.current);
  }, [merger]);
  const reach = Number.isFinite(spacing) ? Math.max(0, spacing) : 24;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text stands for the optics
  useLayoutEffect(() => merger.show(optics, reach), [merger, reach, JSON.stringify(optics)]);
  return (
    <GlassGroupContext value={merger}>
      <div
        {...attributes}
        ref={host}
        className={classNames(styles.container, className)}
        style={{ ...opticsVariables(optics), ...style }}
        data-glass-container="true"
        data-glass-material="regular"
      >
        <GlassArtwork planeRef={plane} optics={optics} />
        <GlassKeyFillCanvas canvasRef={keyFill} />
        {children}
      </div>
    </GlassGroupContext>
  );
}
