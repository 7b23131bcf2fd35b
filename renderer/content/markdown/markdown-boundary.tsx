import type { ReactNode } from 'react';
import { createLogger } from '../../../common/logger.ts';
import { DrawingBoundary } from '../drawing-boundary.tsx';
import styles from './markdown.module.css';

const logger = createLogger('markdown');
const report = (...failure: unknown[]) => logger.error('render failed; falling back to plain markdown', ...failure);

/** Shows a text in another way when it can't be drawn. */
export const MarkdownBoundary = (props: { resetKey: string; fallback: ReactNode; children: ReactNode }) => (
  <DrawingBoundary {...props} onFailure={report} />
);

export function PlainMarkdownFallback({ text, className }: { text: string; className: string }) {
  return (
    <div className={className} data-markdown-fallback="true">
      <p className={styles.markdownFallbackText}>{text}</p>
    </div>
  );
}
