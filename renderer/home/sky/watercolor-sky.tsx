import { memo, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { classNames } from '../../ui/class-names.ts';
import { useGlassColorScheme } from '../../ui/color-scheme.ts';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { type SkyLook, watercolorSkyArt } from './sky-art.ts';
import { hourOf, useSkyTravel } from './sky-travel.ts';
import styles from './watercolor-sky.module.css';
import { WatercolorSkyLayers } from './watercolor-sky-layers.tsx';

export interface WatercolorSkyProps extends Partial<SkyLook> {
  time: Date;
  /** Where the sky starts, to travel to its time from there. Null lets it only travel later on, and without it, it never does. */
  from?: Date | null | undefined;
  motion?: boolean;
  className?: string | undefined;
}

export const watercolorSkyDefaults: SkyLook & { readonly motion: boolean } = {
  ...{ horizon: 39, glow: 55, softness: 80, streaks: 35, grain: 47, edgeFade: 69, bodyBright: 88 },
  motion: true,
};

const MOMENT_MS = 4000;

/** A painted sky behind a page, which follows the day. It is as large as its style makes it. */
export const WatercolorSky = memo(({ time, from, className, ...props }: WatercolorSkyProps) => {
  const { motion, horizon, glow, softness, streaks, grain, edgeFade, bodyBright } = { ...watercolorSkyDefaults, ...props };
  const root = useRef<HTMLDivElement>(null);
  const moment = useRef(0);
  const [{ width, height }, setSize] = useState({ width: 1, height: 1 });
  const [isActive, setActive] = useState(false);
  useLayoutEffect(() => {
    const element = root.current;
    if (!element) return;
    const stopMeasuring = followSize(element, (width, height) => setSize({ width, height }));
    const stopWatching = followActivity(element, setActive);
    return () => {
      stopMeasuring();
      stopWatching();
    };
  }, []);

  const isMoving = isActive && motion;
  useEffect(() => {
    if (!isMoving) return;
    const timer = setInterval(() => {
      if (prefersReducedMotion()) return;
      moment.current += 1;
      root.current?.style.setProperty('--sky-moment', String(moment.current));
    }, MOMENT_MS);
    return () => clearInterval(timer);
  }, [isMoving]);

  const hour = hourOf(useSkyTravel(time, from));
  const scheme = useGlassColorScheme();
  const art = useMemo(
    () => watercolorSkyArt(hour, { width, height }, { horizon, glow, softness, streaks, grain, edgeFade, bodyBright }, scheme),
    [hour, width, height, horizon, glow, softness, streaks, grain, edgeFade, bodyBright, scheme],
  );
  return (
    <div ref={root} className={classNames(styles.sky, className)} data-active={isMoving} aria-hidden>
      <WatercolorSkyLayers art={art} />
    </div>
  );
});

function followSize(element: HTMLElement, onSize: (width: number, height: number) => void) {
  const { width, height } = element.getBoundingClientRect();
  onSize(width, height);
  if (typeof ResizeObserver !== 'function') return () => {};
  const observer = new ResizeObserver((entries) => {
    const size = entries.at(-1)?.contentRect;
    if (size) onSize(size.width, size.height);
  });
  observer.observe(element);
  return () => observer.disconnect();
}

/** Nothing moves that nobody sees. */
function followActivity(element: HTMLElement, onChange: (isActive: boolean) => void) {
  if (typeof IntersectionObserver !== 'function') return () => {};
  let isInSight = false;
  const look = () => onChange(isInSight && !document.hidden && document.hasFocus());
  const observer = new IntersectionObserver((entries) => {
    isInSight = entries.at(-1)?.isIntersecting ?? false;
    look();
  });
  observer.observe(element);
  document.addEventListener('visibilitychange', look);
  window.addEventListener('focus', look);
  window.addEventListener('blur', look);
  return () => {
    observer.disconnect();
    document.removeEventListener('visibilitychange', look);
    window.removeEventListener('focus', look);
    window.removeEventListener('blur', look);
  };
}
