import * as v from 'valibot';
import { requiredText } from '../input.ts';
import type { HomeSnapshots } from './snapshots.ts';

const MOST_ROWS = 64;
const Time = v.pipe(v.number(), v.integer(), v.minValue(0));
const Shown = {
  ...{ feed_session_id: requiredText, snapshot_id: requiredText, candidate_id: requiredText },
  candidate_version: v.union([v.string(), v.number()]),
};

/** What pages tell of the items that the user has seen or pressed. */
export const Observations = v.object({
  rows: v.pipe(
    v.array(v.union([v.object({ ...Shown, impression_at: Time }), v.object({ ...Shown, click_at: Time })])),
    v.maxLength(MOST_ROWS),
  ),
});
type Observation = v.InferOutput<typeof Observations>['rows'][number];

/** So many are kept for the control interface. */
const MOST_KEPT = 1000;

/** Home is in the order of time, whatever the user looks at. So nothing of this is stored. */
export class HomeObservations {
  readonly #snapshots: HomeSnapshots;
  #last: readonly (Observation & { readonly account: number })[] = [];

  constructor(snapshots: HomeSnapshots) {
    this.#snapshots = snapshots;
  }

  get last() {
    return this.#last;
  }

  /** Rows about a snapshot that the account doesn't have are dropped: it has expired. */
  add(account: number, rows: readonly Observation[]): void {
    const known = rows.filter(({ snapshot_id }) => this.#snapshots.find(account, snapshot_id));
    this.#last = [...this.#last, ...known.map((row) => ({ ...row, account }))].slice(-MOST_KEPT);
  }

  forget(account: number): void {
    this.#last = this.#last.filter((row) => row.account !== account);
  }
}
