import { useEffect, useState } from 'react';

const MODAL = ':is([role="dialog"], [role="alertdialog"]):not([aria-modal="false"], [data-state="closed"], [data-state="leaving"])';

/** Whether a dialog lies over the page, whoever has opened it. */
export function useModalOpen(enabled: boolean): boolean {
  const [isOpen, setIsOpen] = useState(false);
  useEffect(() => {
    if (!enabled) return;
    let frame = 0;
    // An answer that arrives changes the page hundreds of times a second. One look in a frame is enough.
    const observer = new MutationObserver(() => {
      observer.disconnect();
      frame = requestAnimationFrame(look);
    });
    const look = () => {
      setIsOpen(document.querySelector(MODAL) !== null);
      observer.observe(document.body, { subtree: true, childList: true, attributeFilter: ['role', 'aria-modal'] });
    };
    look();
    return () => {
      observer.disconnect();
      cancelAnimationFrame(frame);
    };
  }, [enabled]);
  return enabled && isOpen;
}
