import { useEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import type { ComposerVoice } from './composer-controls.ts';
import styles from './voice-waveform.module.css';

const SLOTS = 40;
const TICK_MS = 80;
/** Quieter moments are dots, so that speech stands out. */
const SILENCE = 0.04;
const DOT_PX = 3;
const MAX_BAR_PX = 18;

const barHeight = (sample: number) => (sample < SILENCE ? DOT_PX : Math.round(DOT_PX + sample * (MAX_BAR_PX - DOT_PX)));

/** How loud the last seconds of a dictation were, the newest at the end. */
export function VoiceWaveform({ voice: { status, level } }: { voice: Pick<ComposerVoice, 'status' | 'level'> }) {
  const [samples, setSamples] = useState<readonly number[]>(() => Array.from({ length: SLOTS }, () => 0));
  const currentLevel = useRef(level);
  useEffect(() => {
    currentLevel.current = level;
  }, [level]);
  useEffect(() => {
    if (status !== 'recording' || prefersReducedMotion()) return;
    const timer = setInterval(() => setSamples((last) => [...last.slice(1), Math.min(1, 3 * currentLevel.current)]), TICK_MS);
    return () => clearInterval(timer);
  }, [status]);
  return (
    <span className={styles.waveform} aria-hidden>
      {samples.map((sample, slot) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the slots stay, their samples move on
        <span key={slot} data-silent={sample < SILENCE || undefined} style={{ height: barHeight(sample) }} />
      ))}
    </span>
  );
}
