import { memo } from 'react';
import styles from './text-content.module.css';

/** Parts of a text that end with a line, of about this length. */
const PART = /[\s\S]{1,8000}(?:\n|$)|[^\n]+(?:\n|$)|\n/g;

/**
 * A text as it is written. Its parts are laid out when they come near: a long one would hold up the page for as long as
 * it takes to find all its line ends.
 */
export const PlainText = memo(function PlainText({ text, prose = false }: { text: string; prose?: boolean }) {
  return (
    <div className={styles.plain} data-prose={prose || undefined}>
      {(text.match(PART) ?? []).map((part, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: Parts have no state and no other name.
        <div key={index} style={{ containIntrinsicBlockSize: `auto ${part.split('\n').length - 1}lh` }}>
          {part}
        </div>
      ))}
    </div>
  );
});
