import type { HomeFeedSnapshot } from '../../../common/home-feed.ts';
import { credentialOf } from './candidates.ts';
import { HomeFeedAnalytics, type HomeOpenTarget, type HomeVisitEntry } from './feed-analytics.ts';
import type { FeedRowMeasurement } from './feed-visibility.ts';
import { HomeObservations } from './observations.ts';

/** An item that was in sight so long, or what the user has opened of it. */
type Observation = { readonly visibleMs: number } | { readonly target: HomeOpenTarget };

interface CurrentVisit {
  readonly observations: HomeObservations;
  readonly analytics: HomeFeedAnalytics;
  readonly entry: HomeVisitEntry;
}

/** The user's visits to home, of which there is one at a time: what they see and press there. */
export class HomeFeedVisit {
  readonly #canReport: () => boolean;
  readonly #makeQueue: () => HomeObservations;
  #current: CurrentVisit | undefined;
  #nextEntry: HomeVisitEntry;
  #snapshot: HomeFeedSnapshot | undefined;
  #isVisible = false;

  constructor(entry: HomeVisitEntry, canReport: () => boolean, makeQueue = () => new HomeObservations()) {
    this.#canReport = canReport;
    this.#nextEntry = entry;
    this.#makeQueue = makeQueue;
  }

  enter(): void {
    if (this.#current) return;
    const observations = this.#makeQueue();
    const analytics = new HomeFeedAnalytics(observations.sessionID, this.#canReport);
    this.#current = { observations, analytics, entry: this.#nextEntry };
    this.#nextEntry = 'tab';
    if (this.#snapshot) analytics.update(this.#snapshot);
    analytics.setVisible(this.#isVisible);
  }

  /** Without `flush`, what wasn't sent yet is dropped. */
  leave(flush = true): void {
    const visit = this.#current;
    this.#current = undefined;
    visit?.analytics.finish(visit.entry);
    if (flush && this.#canReport()) void visit?.observations.finish();
    else visit?.observations.stop();
  }

  update(snapshot: HomeFeedSnapshot): void {
    this.#snapshot = snapshot;
    this.#current?.analytics.update(snapshot);
  }

  setVisible(visible: boolean): void {
    this.#isVisible = visible;
    this.#current?.analytics.setVisible(visible);
  }

  observe(id: string, observation: Observation): void {
    const snapshot = this.#snapshot;
    if (!this.#current || !this.#isVisible || !snapshot) return;
    const { analytics, observations } = this.#current;
    const isClick = 'target' in observation;
    if (isClick) analytics.opened(snapshot, id, observation.target);
    else analytics.impression(snapshot, id, observation.visibleMs);
    const credential = credentialOf(snapshot, id);
    if (credential) observations.record(credential, isClick);
  }

  measure(id: string, measurement: FeedRowMeasurement): void {
    this.#current?.analytics.measured(id, measurement);
  }

  /** What a page that is opened from the item says of where it was opened. */
  origin(id: string): object | null {
    return (this.#snapshot && this.#current?.analytics.origin(this.#snapshot, id)) ?? null;
  }

  flush(): void {
    void this.#current?.observations.flush();
  }
}
