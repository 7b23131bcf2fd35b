import { useEffect, useState } from 'react';
import { clamp } from '../../../common/clamp.ts';
import styles from './annotation-layer.module.css';

const WAVEFORM_BARS = 30;
const WAVEFORM_MIN_PX = 2;
const WAVEFORM_MAX_PX = 18;

const barHeight = (level: number) => Math.round(WAVEFORM_MIN_PX + (WAVEFORM_MAX_PX - WAVEFORM_MIN_PX) * clamp(3 * level, 0, 1));

/** How loud the last moments of a dictated comment were. */
export function VoiceLevelWaveform({ level }: { level: number }) {
  const [samples, setSamples] = useState<readonly number[]>(() => Array.from({ length: WAVEFORM_BARS }, () => 0));
  useEffect(() => setSamples(([, ...later]) => [...later, level]), [level]);
  return (
    <span className={styles.waveform} aria-hidden>
      {samples.map((sample, slot) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the slots stay, their samples move on
        <span key={slot} style={{ height: barHeight(sample) }} />
      ))}
    </span>
  );
}
