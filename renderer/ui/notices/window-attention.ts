import { useSyncExternalStore } from 'react';

function subscribe(onChange: () => void): () => void {
  window.addEventListener('focus', onChange);
  window.addEventListener('blur', onChange);
  document.addEventListener('visibilitychange', onChange);
  return () => {
    window.removeEventListener('focus', onChange);
    window.removeEventListener('blur', onChange);
    document.removeEventListener('visibilitychange', onChange);
  };
}

/** Whether the user works in this window, and whether it can be seen at all. */
export function useWindowAttention(): { readonly focused: boolean; readonly hidden: boolean } {
  const focused = useSyncExternalStore(subscribe, () => document.hasFocus());
  const hidden = useSyncExternalStore(subscribe, () => document.hidden);
  return { focused, hidden };
}
