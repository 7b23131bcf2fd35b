import { useState } from 'react';
import type { RecapTab } from '../../workspace/navigation/targets.ts';

/** In the order in which they stand on the page. Links can name all but the last. */
export const RECAP_PAGE_TABS = ['summary', 'timeline', 'routine', 'transcript', 'quickCapture'] as const satisfies (
  | RecapTab
  | 'quickCapture'
)[];
export type RecapPageTab = (typeof RECAP_PAGE_TABS)[number];

/** The tab that shows: the one that the link names, until the user chooses another one. */
export function useRecapTab(initialTab: RecapTab = 'summary') {
  const begin = (tab: RecapPageTab) => ({ initialTab, tab, timelineOpened: tab === 'timeline' });
  const [shown, setShown] = useState(() => begin(initialTab));
  if (shown.initialTab !== initialTab) setShown(begin(initialTab));
  return {
    tab: shown.tab,
    /** The timeline is followed from then on, so that it is there at once when its tab is opened again. */
    timelineOpened: shown.timelineOpened,
    setTab: (tab: RecapPageTab) => setShown((last) => ({ ...last, tab, timelineOpened: last.timelineOpened || tab === 'timeline' })),
    resetTab: () => setShown((last) => ({ ...last, tab: initialTab })),
  };
}
