import styles from './chat-feed.module.css';

/** What Zelu wrote, as it was written. While it grows, only its last paragraph is laid out anew. */
export function AnswerText({ text }: { text: string }) {
  return (
    <div className={styles.answer}>
      {text.split(/\n{2,}/).map((paragraph, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a text only grows at its end
        <p key={index}>{paragraph}</p>
      ))}
    </div>
  );
}
