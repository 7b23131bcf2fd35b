import styles from './chat-feed.module.css';

/** What Zelu wrote, as it was written. */
export function AnswerText({ text }: { text: string }) {
  return <div className={styles.answer}>{text}</div>;
}
