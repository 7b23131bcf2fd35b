import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { isAnalyticsUserIdentified } from '../../analytics/analytics.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { useLatest } from '../../use-latest.ts';
import { watchPageInFront } from './page-in-front.ts';
import { HomeFeedVisit } from './visit.ts';

const HomeFeedVisitContext = createContext<HomeFeedVisit | null>(null);

/** Null outside the workspace. */
export const useHomeFeedVisit = (): HomeFeedVisit | null => useContext(HomeFeedVisitContext);

const FLUSH_MS = 30_000;

/** Knows when the user comes to home and leaves it. Another account gets another one. */
export function HomeFeedVisitBoundary({ active, children }: { active: boolean; children: ReactNode }) {
  const { enabled, userinfo } = useServerRoute();
  const analyticsUserId = useLatest(userinfo?.analyticsUserId);
  const [visit] = useState(() => new HomeFeedVisit(active ? 'launch' : 'tab', () => isAnalyticsUserIdentified(analyticsUserId.current)));
  // Runs before the cleanup below when the account leaves, with whom nothing can be sent any more.
  useEffect(() => () => visit.leave(false), [visit]);
  useEffect(() => {
    if (!active || !enabled) return;
    visit.enter();
    const unwatch = watchPageInFront((isInFront) => visit.setVisible(isInFront));
    const flushes = setInterval(() => !document.hidden && visit.flush(), FLUSH_MS);
    const end = () => visit.leave(false);
    window.addEventListener('pagehide', end);
    return () => {
      window.removeEventListener('pagehide', end);
      clearInterval(flushes);
      unwatch();
      visit.setVisible(false);
      visit.leave();
    };
  }, [visit, active, enabled]);
  return <HomeFeedVisitContext value={visit}>{children}</HomeFeedVisitContext>;
}
