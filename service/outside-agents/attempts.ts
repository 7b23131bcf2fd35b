/*
 * Allows each account ten tries within any 60 seconds, counted in memory, so a restart begins
 * anew.
 */
import { AgentRefusal } from './refusal.ts';

const MOST_ATTEMPTS = 10;
const PERIOD_MS = 60_000;

/** Keeps an account from guessing the codes of agents. */
export class Attempts {
  readonly #times = new Map<number, readonly number[]>();
  readonly #now: () => number;

  constructor(now: () => number = Date.now) {
    this.#now = now;
  }

  /** Counts one, or refuses it. */
  take(account: number): void {
    const time = this.#now();
    // Also drops the times that have left the period, which keeps the list at ten or fewer.
    const recent = (this.#times.get(account) ?? []).filter((each) => each > time - PERIOD_MS);
    const [oldest = time] = recent;
    if (recent.length >= MOST_ATTEMPTS) {
      // Thrown before the time is stored, so refused tries don't prolong the wait. If the oldest
      // was 20 seconds ago, the wait is 40.
      throw new AgentRefusal('RATE_LIMITED', 'Too many codes were tried.', Math.ceil((oldest + PERIOD_MS - time) / 1000));
    }
    this.#times.set(account, [...recent, time]);
  }
}
