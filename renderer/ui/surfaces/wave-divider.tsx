import { useId } from 'react';
import styles from './wave-divider.module.css';

/** Parts what is new from what came before it. */
export function WaveDivider() {
  const wave = useId();
  return (
    <svg className={styles.wave} width="100%" height="8" aria-hidden>
      <defs>
        <pattern id={wave} width="24" height="8" patternUnits="userSpaceOnUse">
          <path d="M-6 4q6 5 12 0t12 0 12 0" fill="none" stroke="currentColor" />
        </pattern>
      </defs>
      <rect width="100%" height="8" fill={`url(#${wave})`} />
    </svg>
  );
}
