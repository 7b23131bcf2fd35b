import { useDrawsGlass } from './draws-glass.ts';
import { FallbackLiquidGlass } from './fallback-liquid-glass.tsx';
import { MacLiquidGlass, type MacLiquidGlassProps } from './mac-liquid-glass.tsx';

export type LiquidGlassProps = MacLiquidGlassProps;

/** The material of controls that float above text. It is as large as its class says. */
export function LiquidGlass({
  shape,
  cornerSmoothing,
  tint,
  optics,
  flex,
  flexProfile,
  flexIntensity,
  flexSource,
  movementTracking,
  ...shared
}: LiquidGlassProps) {
  const drawn = { shape, cornerSmoothing, tint, optics, flex, flexProfile, flexIntensity, flexSource, movementTracking };
  return useDrawsGlass() ? <MacLiquidGlass {...drawn} {...shared} /> : <FallbackLiquidGlass {...shared} />;
}
