import { useEffect, useRef } from 'react';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';

/** How long an insight was really in front of the user. */

export class InsightDetailDwell {
  readonly #now: () => number;
  #visibleSince: number | undefined;
  #total = 0;
  #finished = false;

  constructor(now = () => performance.now()) {
    this.#now = now;
  }

  setVisible(visible: boolean): void {
    if (this.#finished) return;
    const now = this.#now();
    if (this.#visibleSince !== undefined) this.#total += Math.max(0, now - this.#visibleSince);
    this.#visibleSince = visible ? now : undefined;
  }

  /** Answers the whole milliseconds, but only the first time. */
  finish(): number | undefined {
    if (this.#finished) return undefined;
    this.setVisible(false);
    this.#finished = true;
    return Math.floor(this.#total);
  }
}

export type ExitProperties = Readonly<Record<string, string | number | boolean>>;

interface Visit {
  readonly insightId: string;
  readonly dwell: InsightDetailDwell;
  resumed: boolean;
}

/** The visit whose page has just gone. One that comes back at once goes on with it. */
let suspended: Visit | undefined;

function beginVisit(insightId: string): Visit {
  if (suspended?.insightId !== insightId) return { insightId, dwell: new InsightDetailDwell(), resumed: false };
  const visit = suspended;
  suspended = undefined;
  visit.resumed = true;
  return visit;
}

function endVisit({ dwell }: Visit, properties: ExitProperties | undefined): void {
  const dwellMs = dwell.finish();
  if (dwellMs === undefined || !properties) return;
  trackEvent(ANALYTICS_EVENTS.INSIGHT_DETAIL_EXITED, { ...properties, surface: 'insight_detail', dwell_ms: dwellMs });
}

function suspendVisit(visit: Visit, properties: ExitProperties | undefined): void {
  visit.resumed = false;
  suspended = visit;
  queueMicrotask(() => {
    if (suspended === visit) suspended = undefined;
    if (!visit.resumed) endVisit(visit, properties);
  });
}

/** Reports once for each visit how long it was. */
export function useInsightDetailExit(insightId: string | undefined, properties: ExitProperties | undefined): void {
  const latest = useRef(properties);
  useEffect(() => {
    if (!insightId) return;
    const visit = beginVisit(insightId);
    const sample = () => visit.dwell.setVisible(!document.hidden);
    const end = () => endVisit(visit, latest.current);
    sample();
    document.addEventListener('visibilitychange', sample);
    window.addEventListener('pagehide', end);
    return () => {
      document.removeEventListener('visibilitychange', sample);
      window.removeEventListener('pagehide', end);
      suspendVisit(visit, latest.current);
    };
  }, [insightId]);
  // Not while drawing: a visit that ends because another insight is shown still needs those of its own.
  useEffect(() => {
    latest.current = properties;
  });
}
