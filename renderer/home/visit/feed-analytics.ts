import { admitServerAnalyticsProperties, SERVER_ANALYTICS_PROPERTY } from '../../../common/analytics/properties.ts';
import type { HomeCredential, HomeFeedSnapshot } from '../../../common/home-feed.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { type HomeCandidate, homeCandidates, homeItemType, shownIn, shownReminders } from './candidates.ts';
import type { FeedRowMeasurement } from './feed-visibility.ts';

/** How the user came to home: with the application, or from another page. */
export type HomeVisitEntry = 'launch' | 'tab';
export type HomeOpenTarget = 'detail' | 'artifact' | 'template' | 'chat' | 'start_listening' | 'adopt';

const FEED = { feed_schema_version: 'home_v1', surface: 'for_you_home' };
const IMPRESSION_MS = 1000;
const HOME_CARD_HEIGHT_THRESHOLDS = { m: 120, l: 240 };

/** Product analytics of one visit to home. */
export class HomeFeedAnalytics {
  readonly #sessionId: string;
  readonly #canReport: () => boolean;
  readonly #reported = new Set<string>();
  readonly #measurements = new Map<string, FeedRowMeasurement>();
  #snapshot: HomeFeedSnapshot | null = null;
  #visibleSince: number | null = null;
  #visibleMs = 0;
  #maxVisibleRank = 0;
  #isFinished = false;

  constructor(sessionId: string, canReport: () => boolean) {
    this.#sessionId = sessionId;
    this.#canReport = canReport;
  }

  update(snapshot: HomeFeedSnapshot): void {
    this.#snapshot = snapshot;
  }

  setVisible(visible: boolean): void {
    const now = performance.now();
    if (this.#visibleSince !== null) this.#visibleMs += now - this.#visibleSince;
    this.#visibleSince = visible ? now : null;
  }

  measured(id: string, measurement: FeedRowMeasurement): void {
    this.#measurements.set(id, measurement);
  }

  impression(snapshot: HomeFeedSnapshot, id: string, visibleMs: number): void {
    const candidate = homeCandidates(snapshot).get(id);
    if (this.#isFinished || !this.#canReport() || !candidate || visibleMs < IMPRESSION_MS) return;
    this.#maxVisibleRank = Math.max(this.#maxVisibleRank, candidate.visibleRank);
    const context = this.#contextOf(snapshot, candidate);
    const key = JSON.stringify([candidate.credential?.candidate_id, candidate.credential?.candidate_version]);
    if (!context || this.#reported.has(key)) return;
    this.#reported.add(key);
    const seen = { visible_ms: Math.floor(visibleMs), exposure_method: 'viewable_50pct_1000ms' };
    trackEvent(ANALYTICS_EVENTS.FOR_YOU_ITEM_IMPRESSION, { ...context, ...seen });
  }

  opened(snapshot: HomeFeedSnapshot, id: string, target: HomeOpenTarget): void {
    const candidate = homeCandidates(snapshot).get(id);
    const context = !this.#isFinished && this.#canReport() && candidate && this.#contextOf(snapshot, candidate);
    if (!context) return;
    const isDetail = target === 'detail' || target === 'artifact' || target === 'template';
    trackEvent(ANALYTICS_EVENTS.FOR_YOU_ITEM_OPENED, { ...context, open_target: isDetail ? 'detail' : 'action', open_action: target });
  }

  /** From which card a page was opened, for that page's own reports. */
  origin(snapshot: HomeFeedSnapshot, id: string): object | null {
    const { credential } = homeCandidates(snapshot).get(id) ?? {};
    if (!credential?.candidate_id || this.#isFinished) return null;
    return { from_feed_session_id: this.#sessionId, from_candidate_id: credential.candidate_id, ...fromServer(credential) };
  }

  finish(entry: HomeVisitEntry): void {
    if (this.#isFinished) return;
    this.setVisible(false);
    this.#isFinished = true;
    const snapshot = this.#snapshot;
    if (!snapshot || !this.#canReport()) return;
    trackEvent(ANALYTICS_EVENTS.FOR_YOU_FEED_VIEWED, {
      ...this.#feedOf(snapshot),
      item_count: snapshot.items.flatMap(shownIn).length,
      pinned_count: shownReminders(snapshot).length,
      max_visible_rank: this.#maxVisibleRank,
      duration_ms: Math.floor(this.#visibleMs),
      entry,
    });
  }

  #feedOf({ feed_id, policy_version }: HomeFeedSnapshot) {
    return { ...FEED, feed_session_id: this.#sessionId, feed_id, policy_version };
  }

  /** Nothing for what the server doesn't count. */
  #contextOf(snapshot: HomeFeedSnapshot, { id, kind, section, credential, visibleRank, card }: HomeCandidate) {
    if (!credential?.candidate_id || !credential.candidate_version) return undefined;
    const { height = 0, thumbnailShown } = this.#measurements.get(id) ?? {};
    return {
      ...this.#feedOf(snapshot),
      ...{ item_id: id, candidate_id: credential.candidate_id, item_kind: 'card', item_type: homeItemType(kind), content_kind: kind },
      ...{ rank: credential.rank, section, visible_rank: visibleRank, ...card, ...fromServer(credential) },
      ...(kind === 'insight' && { thumbnail_shown: thumbnailShown === true }),
      ...(height > 0 && { card_height_bucket: heightBucket(height) }),
    };
  }
}

/** What the service wants to be told again of the item. */
function fromServer(credential: HomeCredential): object {
  const admitted = admitServerAnalyticsProperties(credential);
  return Object.keys(admitted).length > 0 ? { [SERVER_ANALYTICS_PROPERTY]: admitted } : {};
}

function heightBucket(height: number): string {
  const { m, l } = HOME_CARD_HEIGHT_THRESHOLDS;
  if (height < m) return 's';
  return height < l ? 'm' : 'l';
}
