import styles from './agenda-card.module.css';

/** A sheet of paper with a folded corner, and a strip along its left edge. */
export const FileSheet = ({ hollow }: { hollow: boolean }) => (
  <svg className={styles.sheet} viewBox="0 0 60 40" aria-hidden data-hollow={hollow || undefined}>
    <path
      className={styles.paper}
      d="M5 .5h41.6a4 4 0 0 1 2.8 1.2l8.9 8.9a4 4 0 0 1 1.2 2.8V35a4.5 4.5 0 0 1-4.5 4.5H5A4.5 4.5 0 0 1 .5 35V5A4.5 4.5 0 0 1 5 .5Z"
    />
    {!hollow && <path className={styles.strip} d="M2.5 1.3v37.4A4.5 4.5 0 0 1 .5 35V5a4.5 4.5 0 0 1 2-3.7Z" />}
    <path className={styles.fold} d="M48 .9v7.6a3.5 3.5 0 0 0 3.5 3.5h7.6" />
  </svg>
);

/** An empty leaf of a calendar. */
export const CalendarPicture = () => (
  <svg className={styles.picture} viewBox="0 0 64 56" aria-hidden>
    <rect x="8" y="10" width="48" height="40" rx="8" />
    <path d="M8 22h48M22 5v9M42 5v9" />
    <path d="M20 32h6M33 32h12M20 40h14" opacity=".5" />
  </svg>
);
