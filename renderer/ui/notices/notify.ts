import type { ReactNode } from 'react';
import { type ToastAction, type ToastContent, type ToastTone, toastQueue } from './toast-queue.ts';

export interface NotifyOptions {
  /** Names the concern: a later notice with the same id takes this one's place. */
  readonly id?: string | number;
  readonly description?: string;
  readonly action?: ToastAction;
  /** Milliseconds; 0 stays until it is closed. */
  readonly duration?: number;
  readonly closable?: boolean;
  readonly tone?: ToastTone;
  readonly onActivate?: () => unknown;
  readonly onDismiss?: () => void;
}

const DEFAULT_TIMEOUT_MS = 4000;
/** Time to read a long text, or to reach a button. */
const LONG_TIMEOUT_MS = 8000;

/** How page code tells the user what happened. Each call answers the notice's key, for `dismiss`. */
export const notify = {
  error: entry({ tone: 'error' }),
  success: entry({ tone: 'success' }),
  info: entry({ tone: 'info' }),
  warning: entry({ tone: 'warning' }),
  /** Stays until its result takes its place under the same `id`, or it is dismissed. */
  loading: entry({ tone: 'default', isLoading: true }),
  show: entry({ tone: 'default' }),
  /** Without a key, all notices go. */
  dismiss(key?: string | number): void {
    if (key === undefined) toastQueue.clear();
    else toastQueue.close(String(key));
  },
};

function entry(traits: { tone: ToastTone; isLoading?: boolean }) {
  return (title: ReactNode, options: NotifyOptions = {}): string => {
    const { id, duration, tone = traits.tone, closable = true, ...others } = options;
    const content = { ...others, title, tone, closable, isLoading: traits.isLoading === true };
    return toastQueue.add(content, { id, timeout: duration ?? timeoutOf(content) });
  };
}

function timeoutOf({ title, description = '', action, isLoading }: ToastContent): number {
  if (isLoading) return 0;
  const isLong = (typeof title === 'string' && characters(title) > 48) || characters(description) > 96;
  return action || isLong ? LONG_TIMEOUT_MS : DEFAULT_TIMEOUT_MS;
}

/** Counts an emoji once, unlike `length`. */
function characters(text: string): number {
  return [...text].length;
}
