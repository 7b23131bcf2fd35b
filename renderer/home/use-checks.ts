import { useEffect } from 'react';
import { Paced } from '../../common/concurrency/paced.ts';
import { onReturnToWindow } from '../on-return.ts';
import { getZeluEventHub } from '../server/event-hub.ts';
import type { HomeFeedStore } from './feed/home-feed-store.ts';

/** Many events come together. All that follow the first share one more check. */
const PAUSE_MS = 1000;

/** Keeps the feed going while the page is shown, and has it and the calendar look at the server whenever something may have changed there. */
export function useHomeFeedChecks(feed: HomeFeedStore, enabled: boolean, calendar: { readonly current: { refresh(): void } }): void {
  useEffect(() => {
    if (!enabled) return;
    feed.start();
    const checks = new Paced(() => {
      void feed.check();
      calendar.current.refresh();
    }, PAUSE_MS);
    const ask = () => {
      if (!document.hidden) checks.request();
    };
    const hub = getZeluEventHub();
    const sources = [hub.onTask, hub.onListening, hub.onInsight, hub.onSidekick, hub.onConnector, hub.onReconnected];
    const ends = [...sources.map((subscribe) => subscribe(ask)), onReturnToWindow(ask)];
    return () => {
      for (const end of ends) end();
      checks.cancel();
      feed.stop();
    };
  }, [feed, enabled, calendar]);
}
