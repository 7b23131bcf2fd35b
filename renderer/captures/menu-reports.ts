import { useRef } from 'react';
import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';
import type { QuickCaptureEntry } from './quick-capture-controls.ts';

/** Reports what becomes of each opening of the menu: nothing, an entry that is given up, or a capture. */
export function useMenuReports(chatId: number | undefined) {
  const opening = useRef<{ entrySelected: boolean }>(undefined);
  const listening_active = chatId !== undefined;
  const dismiss = (entry_selected: boolean) => {
    if (opening.current?.entrySelected !== entry_selected) return;
    opening.current = undefined;
    trackEvent(ANALYTICS_EVENTS.QUICK_CAPTURE_DISMISSED, { entry_selected });
  };
  return {
    onOpenChange(open: boolean) {
      if (!open) return dismiss(false);
      opening.current = { entrySelected: false };
      trackEvent(ANALYTICS_EVENTS.QUICK_CAPTURE_OPENED, { listening_active, ...(chatId !== undefined && { chat_id: String(chatId) }) });
    },
    onEntrySelected(entry?: QuickCaptureEntry) {
      if (opening.current) opening.current.entrySelected = true;
      if (entry) trackEvent(ANALYTICS_EVENTS.QUICK_CAPTURE_ENTRY_SELECTED, { entry, listening_active });
    },
    onNoteClosed: () => dismiss(true),
    /** It has become a capture. */
    settle() {
      opening.current = undefined;
    },
  };
}
