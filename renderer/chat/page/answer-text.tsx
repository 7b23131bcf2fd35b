import styles from './chat-feed.module.css';

/** What Zelu wrote, as plain text. While it grows, only its last paragraph is laid out anew. */
export function AnswerText({ text }: { text: string }) {
  return (
    <div className={styles.answer}>
      {withoutMarkdown(text)
        .split(/\n{2,}/)
        .map((paragraph, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a text only grows at its end
          <p key={index}>{paragraph}</p>
        ))}
    </div>
  );
}

/** Quotes in quotation marks, links by their words, and signs without the backslashes that protect them. */
const withoutMarkdown = (text: string) =>
  text
    .replace(/<quote>|<\/quote>/g, (tag) => (tag === '<quote>' ? '“' : '”'))
    .replace(/^> ?/gm, '')
    .replace(/\[([^\]]+)\]\([^)]*\)/g, '$1')
    .replace(/\\([^\w\s])/g, '$1');
