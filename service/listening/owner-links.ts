import type { Disposer } from '../../common/disposers.ts';
import type { ListeningSessions, Session } from './sessions.ts';

export interface Patience {
  /** How long an owner may be without a line before it counts as offline. */
  readonly offlineMs: number;
  /** When its session is closed. */
  readonly closeMs: number;
}

const PATIENCE: Patience = { offlineMs: 10_000, closeMs: 2 * 60 * 60 * 1000 };

/** Knows which devices have a line, and what becomes of a session whose owner has none. */
export class OwnerLinks {
  readonly #sessions: ListeningSessions;
  readonly #patience: () => Patience;
  /** How many lines a device has; the old one may end after the new one has begun. */
  readonly #lines = new Map<string, number>();
  readonly #timers = new Map<number, NodeJS.Timeout>();

  constructor(sessions: ListeningSessions, patience: () => Patience | undefined = () => undefined) {
    this.#sessions = sessions;
    this.#patience = () => patience() ?? PATIENCE;
    // Nobody has a line yet. What has lasted while the service was down counts.
    for (const session of sessions.allOpen()) this.#expect(session);
  }

  /** Notes a device's line, and answers its end. */
  connect(account: number, device: string): Disposer {
    const key = `${account} ${device}`;
    this.#lines.set(key, (this.#lines.get(key) ?? 0) + 1);
    const session = this.#sessions.open(account);
    if (session?.device_id === device) {
      clearTimeout(this.#timers.get(account));
      this.#sessions.setLinkStage(session, 'online');
    }
    return () => {
      const left = (this.#lines.get(key) ?? 1) - 1;
      if (left > 0) return void this.#lines.set(key, left);
      this.#lines.delete(key);
      const open = this.#sessions.open(account);
      if (open?.device_id === device) this.#expect(open);
    };
  }

  /** Waits for the owner to come back. */
  #expect({ account, link_stage, link_stage_at }: Session): void {
    const { offlineMs, closeMs } = this.#patience();
    const wait = (ms: number, act: (session: Session) => void) => {
      clearTimeout(this.#timers.get(account));
      const look = () => {
        const session = this.#sessions.open(account);
        if (session && !this.#lines.has(`${account} ${session.device_id}`)) act(session);
      };
      this.#timers.set(account, setTimeout(look, ms).unref());
    };
    const waitForEnd = (ms: number) => wait(ms, (session) => this.#sessions.close(session, true));
    if (link_stage === 'offline_paused') return waitForEnd(Math.max(0, link_stage_at * 1000 + closeMs - Date.now()));
    wait(offlineMs, (session) => {
      this.#sessions.setLinkStage(session, 'offline_paused');
      waitForEnd(closeMs - offlineMs);
    });
  }
}
