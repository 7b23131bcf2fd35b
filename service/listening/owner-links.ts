import type { Disposer } from '../../common/disposers.ts';
import { createLogger } from '../../common/logger.ts';
import type { ListeningSessions, Session } from './sessions.ts';

const logger = createLogger('service');

/** How long an owner may be without a line before it counts as offline, and before its session is closed. */
const OFFLINE_MS = 10_000;
const CLOSE_MS = 2 * 60 * 60 * 1000;

/** Knows which devices have a line, and what becomes of a session whose owner has none. */
export class OwnerLinks {
  readonly #sessions: ListeningSessions;
  /** How many lines a device has; the old one may end after the new one has begun. */
  readonly #lines = new Map<string, number>();
  readonly #timers = new Map<number, NodeJS.Timeout>();

  constructor(sessions: ListeningSessions) {
    this.#sessions = sessions;
    // No device has connected yet. How long an owner was offline before this start counts, too.
    for (const session of sessions.allOpen()) this.#expect(session);
  }

  hasLine({ account, device_id }: Session): boolean {
    return this.#lines.has(`${account} ${device_id}`);
  }

  /** Notes a device's line, and answers its end. */
  connect(account: number, device: string): Disposer {
    const key = `${account} ${device}`;
    this.#lines.set(key, (this.#lines.get(key) ?? 0) + 1);
    const session = this.#sessions.open(account);
    if (session?.device_id === device) {
      clearTimeout(this.#timers.get(account));
      this.#attempt(() => this.#sessions.setLinkStage(session, 'online'));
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
    const isOffline = link_stage === 'offline_paused';
    const wait = isOffline ? link_stage_at * 1000 + CLOSE_MS - OFFLINE_MS - Date.now() : OFFLINE_MS;
    const look = () => {
      const session = this.#sessions.open(account);
      if (!session || this.hasLine(session)) return;
      const isDone = this.#attempt(() => {
        if (isOffline) this.#sessions.close(session, true);
        else this.#expect(this.#sessions.setLinkStage(session, 'offline_paused'));
      });
      if (!isDone) this.#timers.set(account, setTimeout(look, OFFLINE_MS).unref());
    };
    clearTimeout(this.#timers.get(account));
    this.#timers.set(account, setTimeout(look, Math.max(0, wait)).unref());
  }

  /** A full disk keeps nobody from following their session. */
  #attempt(write: () => void): boolean {
    try {
      write();
      return true;
    } catch (failure) {
      logger.warn('What became of the owner of a listening session could not be stored:', failure);
      return false;
    }
  }
}
