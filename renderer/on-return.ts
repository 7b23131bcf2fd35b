import type { Disposer } from '../common/concurrency/disposers.ts';

/** Calls when the user may be back at this window: what the page shows may be old by then. */
export function onReturnToWindow(listener: () => void): Disposer {
  const returned = () => {
    if (!document.hidden) listener();
  };
  window.addEventListener('focus', returned);
  document.addEventListener('visibilitychange', returned);
  return () => {
    window.removeEventListener('focus', returned);
    document.removeEventListener('visibilitychange', returned);
  };
}
