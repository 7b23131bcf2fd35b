import { useEffect } from 'react';
import { pendingMeetingPrepView, trackPrepDocumentViewed } from '../../home/preparation-reports.ts';

/** Reports that the user reads what was prepared for a meeting, if they came for that. */
export function usePreparationViewed(resourceId: string, isRendered: boolean): void {
  useEffect(() => {
    const context = isRendered ? pendingMeetingPrepView(resourceId) : undefined;
    if (!context) return;
    const stop = () => document.removeEventListener('visibilitychange', report);
    const report = () => {
      if (document.hidden) return;
      stop();
      void trackPrepDocumentViewed(resourceId, context);
    };
    document.addEventListener('visibilitychange', report);
    report();
    return stop;
  }, [resourceId, isRendered]);
}
