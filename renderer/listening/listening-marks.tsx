import styles from './listening-marks.module.css';

/** Here something can be started. */
export const PlaySign = ({ size }: { size: number }) => (
  <svg width={size} height={size} viewBox="0 0 9 9" fill="currentColor" aria-hidden>
    <path d="M2.3 1.2c0-.5.5-.8.9-.5l4.6 3.2c.4.3.4.9 0 1.2L3.2 8.3c-.4.3-.9 0-.9-.5z" />
  </svg>
);

/** The same on a disc, for a line of text. */
export const PlayMark = () => (
  <span className={styles.play} aria-hidden>
    <PlaySign size={9} />
  </span>
);

/** A glowing dot: the user records a clip. */
export function RecordingMark() {
  return <i className={styles.recording} aria-hidden />;
}

/** A wave that moves while something is recorded, and lies flat while recording starts or stops. */
export function ListeningWave({ loading }: { loading: boolean }) {
  return (
    <span className={styles.wave} data-loading={loading || undefined} aria-hidden>
      <span />
      <span data-bar="high" />
      <span data-bar="middle" />
      <span data-bar="high" />
      <span />
    </span>
  );
}
