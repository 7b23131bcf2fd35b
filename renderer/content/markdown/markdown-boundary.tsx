import { Component, type ErrorInfo, type ReactNode } from 'react';
import { createLogger } from '../../../common/logger.ts';
import styles from './markdown.module.css';

const logger = createLogger('markdown');

interface MarkdownBoundaryProps {
  /** Another key gives the children another chance. */
  resetKey: string;
  fallback: ReactNode;
  children: ReactNode;
}

/** Keeps a text that can't be drawn from taking the page down. */
export class MarkdownBoundary extends Component<MarkdownBoundaryProps, { failed: boolean; resetKey: string }> {
  override state = { failed: false, resetKey: this.props.resetKey };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  static getDerivedStateFromProps({ resetKey }: MarkdownBoundaryProps, state: { resetKey: string }) {
    return resetKey === state.resetKey ? null : { failed: false, resetKey };
  }

  override componentDidCatch(error: Error, { componentStack }: ErrorInfo) {
    logger.error('render failed; falling back to plain markdown', error, componentStack);
  }

  override render() {
    return this.state.failed ? this.props.fallback : this.props.children;
  }
}

export function PlainMarkdownFallback({ text, className }: { text: string; className: string }) {
  return (
    <div className={className} data-markdown-fallback="true">
      <p className={styles.markdownFallbackText}>{text}</p>
    </div>
  );
}
