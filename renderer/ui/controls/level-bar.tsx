import { useLayoutEffect, useRef } from 'react';
import styles from './level-bar.module.css';

/** The quietest level that shows. */
const FLOOR_DB = -60;

/** The place of an amplitude on the bar, from 0 to 1. */
export function toMeterFraction(amplitude: number): number {
  if (amplitude <= 0) return 0;
  const decibels = 20 * Math.log10(Math.min(1, amplitude));
  return Math.max(0, 1 - decibels / FLOOR_DB);
}

const percent = (amplitude: number) => `${(toMeterFraction(amplitude) * 100).toFixed(1)}%`;

export interface LevelBarProps {
  /** Both are amplitudes; 1 is full scale. */
  rms: number;
  peak: number;
  /** False until the first level has come. */
  active: boolean;
}

/** How loud a microphone hears. Its highest point rises at once and falls back slowly. */
export function LevelBar({ rms, peak, active }: LevelBarProps) {
  const mark = useRef<HTMLSpanElement>(null);
  const highest = percent(peak);
  useLayoutEffect(() => {
    const element = mark.current;
    if (!element) return;
    const { left } = getComputedStyle(element);
    const width = element.parentElement?.clientWidth ?? 0;
    element.toggleAttribute('data-falling', Number.parseFloat(left) > (Number.parseFloat(highest) / 100) * width);
    element.style.left = highest;
  }, [highest]);
  return (
    <span className={styles.bar} data-active={active} aria-hidden>
      <span className={styles.fill} style={{ width: percent(rms) }} />
      <span ref={mark} className={styles.peak} />
    </span>
  );
}
