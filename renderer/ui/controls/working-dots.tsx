import styles from './working-dots.module.css';

/** Says without words that Zelu is at work. The words beside it are for everybody. */
export const WorkingDots = () => (
  <span className={styles.dots} aria-hidden>
    <i />
    <i style={{ animationDelay: '0.2s' }} />
    <i style={{ animationDelay: '0.4s' }} />
  </span>
);
