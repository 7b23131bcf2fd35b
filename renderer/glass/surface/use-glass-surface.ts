import { type RefObject, useContext, useLayoutEffect, useRef } from 'react';
import { GlassGroupContext, GlassSurface, type GlassSurfaceLook } from './glass-surface.ts';

/** Draws a surface of glass into elements that take these references. */
export function useGlassSurface(host: RefObject<HTMLElement | null>, look: GlassSurfaceLook) {
  const visual = useRef<HTMLDivElement>(null);
  const plane = useRef<HTMLSpanElement>(null);
  const keyFill = useRef<HTMLCanvasElement>(null);
  const surface = useRef<GlassSurface>(null);
  const group = useContext(GlassGroupContext);
  const lookKey = JSON.stringify(look);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the other effect tells it of a new look
  useLayoutEffect(() => {
    if (!host.current || !visual.current || !plane.current || !keyFill.current) return;
    const elements = { host: host.current, visual: visual.current, plane: plane.current, keyFill: keyFill.current };
    surface.current = new GlassSurface(elements, look, group);
    return () => surface.current?.dispose();
  }, [host, group]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the look
  useLayoutEffect(() => surface.current?.show(look), [lookKey]);
  return { visualRef: visual, planeRef: plane, keyFillRef: keyFill, grouped: group !== null };
}
