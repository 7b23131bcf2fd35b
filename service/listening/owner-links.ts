import type { Disposer } from '../../common/concurrency/disposers.ts';
import { SESSION_BREAK_MS } from '../../common/listening-line.ts';
import { createLogger } from '../../common/logger.ts';
import type { ListeningSessions, Session } from './sessions.ts';

const logger = createLogger('service');

/** How long nothing happens before anything is concluded from it: a device may come back, or more sound may come. */
const PATIENCE_MS = 10_000;

interface Line {
  readonly account: number;
  readonly device: string;
  /** What the device records; empty while it doesn't. */
  readonly run: string;
}

/** Knows which devices have a line and what they record, and what becomes of a session whose recording has broken off. */
export class OwnerLinks {
  readonly #sessions: ListeningSessions;
  /** A device may have several: the old one can end after the new one has begun. */
  readonly #lines = new Set<Line>();
  readonly #timers = new Map<number, NodeJS.Timeout>();

  constructor(sessions: ListeningSessions) {
    this.#sessions = sessions;
    // No device has connected yet.
    for (const { account } of sessions.allOpen()) this.wait(account);
  }

  hasLine({ account, device_id }: Session): boolean {
    return this.#has((line) => line.account === account && line.device === device_id);
  }

  /** Also while the microphone is muted, and no sound comes. */
  isRecorded({ account, run }: Session): boolean {
    return this.#has((line) => line.account === account && line.run === run);
  }

  /** Whether the recording broke off so long ago that what is recorded now is something else. */
  isOver(session: Session): boolean {
    return !this.isRecorded(session) && Date.now() >= session.heard_at * 1000 + SESSION_BREAK_MS;
  }

  /** Notes a device's line, and answers its end. */
  connect(account: number, device: string, run = ''): Disposer {
    const line = { account, device, run };
    this.#lines.add(line);
    const session = this.#sessions.open(account);
    if (session?.device_id === device) this.#attempt(() => this.#sessions.setLinkStage(session, 'online'));
    return () => {
      this.#lines.delete(line);
      this.wait(account);
    };
  }

  /** Something has happened to the account's session: what becomes of it is seen when it has been quiet for a while. */
  wait(account: number): void {
    clearTimeout(this.#timers.get(account));
    this.#timers.set(account, setTimeout(() => this.#look(account), PATIENCE_MS).unref());
  }

  #look(account: number): void {
    this.#timers.delete(account);
    const session = this.#sessions.open(account);
    if (!session || this.isRecorded(session)) return;
    this.#attempt(() => {
      if (this.isOver(session)) this.#sessions.close(session, true, session.heard_at);
      else if (!this.hasLine(session)) this.#sessions.setLinkStage(session, 'offline_paused');
    });
    // A timer for the whole time would stand still while the computer sleeps.
    this.wait(account);
  }

  #has(isWanted: (line: Line) => boolean): boolean {
    return [...this.#lines].some(isWanted);
  }

  /** A full disk keeps nobody from following their session. */
  #attempt(write: () => void): void {
    try {
      write();
    } catch (failure) {
      logger.warn('What became of the owner of a listening session could not be stored:', failure);
    }
  }
}
