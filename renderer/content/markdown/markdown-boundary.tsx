import { createLogger } from '../../../common/logger.ts';
import { DrawingBoundary, type DrawingBoundaryProps } from '../../ui/drawing-boundary.tsx';
import styles from './markdown.module.css';

const logger = createLogger('markdown');

/** Shows a text that can't be drawn as it was written. */
export const MarkdownBoundary = (props: Omit<DrawingBoundaryProps, 'onError'>) => (
  <DrawingBoundary
    {...props}
    onError={(error, componentStack) => logger.error('render failed; falling back to plain markdown', error, componentStack)}
  />
);

export function PlainMarkdownFallback({ text, className }: { text: string; className: string }) {
  return (
    <div className={className} data-markdown-fallback="true">
      <p className={styles.markdownFallbackText}>{text}</p>
    </div>
  );
}
