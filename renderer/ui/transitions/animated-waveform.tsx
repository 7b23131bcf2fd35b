import { classNames } from '../class-names.ts';
import styles from './animated-waveform.module.css';

/** Two bars that swing while something is heard. */
export function AnimatedWaveform({ className }: { className?: string }) {
  return (
    <span aria-hidden className={classNames(styles.waveform, className)}>
      <span />
      <span />
    </span>
  );
}
