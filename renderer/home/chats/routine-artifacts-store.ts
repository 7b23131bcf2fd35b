import type { HomeRoutineArtifact, HomeRoutineArtifacts, HomeRoutineArtifactsRequest } from '../../../common/home-feed.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { ChatValue } from '../../chat/chat-value.ts';
import { homeFailureReason } from '../feed/failures.ts';

export interface HomeRoutineArtifactsState {
  readonly items: readonly HomeRoutineArtifact[];
  readonly loaded: boolean;
  readonly loading: boolean;
  readonly failed: boolean;
  readonly nextCursor: string | null;
}

interface ReadPage extends HomeRoutineArtifacts {
  readonly isFirst: boolean;
}

type Reader = (request: HomeRoutineArtifactsRequest, signal: AbortSignal) => Promise<HomeRoutineArtifacts>;

const readArtifacts: Reader = (request, signal) => zeluServerSdk.forYou.homeRoutineArtifacts(request, { signal });

const EMPTY: HomeRoutineArtifactsState = { items: [], loaded: false, loading: false, failed: false, nextCursor: null };

export const routineArtifactId = ({ delivery, artifact }: HomeRoutineArtifact): string => `${delivery.delivery_id}:${artifact.artifact_id}`;

/** All that a routine has made, page by page. */
export class HomeRoutineArtifactsStore extends ChatValue<HomeRoutineArtifactsState> {
  readonly #routineId: string;
  readonly #read: Reader;
  /** Where the user has left the list. */
  #scrollTop = 0;
  #isActive = false;
  #reading: AbortController | undefined;
  /** The list has changed so much that it must be read from its start. */
  #isExpired = false;

  constructor(routineId: string, reader = readArtifacts) {
    super(EMPTY);
    this.#routineId = routineId;
    this.#read = reader;
  }

  get scrollTop(): number {
    return this.#scrollTop;
  }

  readonly rememberScroll = (top: number): void => {
    this.#scrollTop = top;
  };

  start(): void {
    if (this.#isActive) return;
    this.#isActive = true;
    if (!this.getSnapshot().loaded) void this.#load(null);
  }

  stop(): void {
    this.#isActive = false;
    this.#reading?.abort();
    this.#reading = undefined;
    this.#change({ loading: false });
  }

  readonly next = (): void => {
    const { nextCursor } = this.getSnapshot();
    if (nextCursor) void this.#load(nextCursor);
  };

  readonly retry = (): void => void this.#load(this.#isExpired ? null : this.getSnapshot().nextCursor);

  async #load(cursor: string | null): Promise<void> {
    if (!this.#isActive || this.#reading) return;
    const reading = new AbortController();
    this.#reading = reading;
    this.#change({ loading: true, failed: false });
    try {
      const page = await this.#readPage(cursor, reading.signal);
      if (this.#reading === reading) this.#apply(page);
    } catch {
      if (this.#reading === reading) this.#change({ failed: true });
    } finally {
      if (this.#reading === reading) {
        this.#reading = undefined;
        this.#change({ loading: false });
      }
    }
  }

  async #readPage(cursor: string | null, signal: AbortSignal): Promise<ReadPage> {
    const request = { routine_id: this.#routineId };
    if (!cursor) return { ...(await this.#read(request, signal)), isFirst: true };
    try {
      const page = await this.#read({ ...request, cursor }, signal);
      if (page.next_cursor === cursor) throw new Error('Routine artifact cursor did not advance');
      return { ...page, isFirst: false };
    } catch (failure) {
      if (signal.aborted || homeFailureReason(failure) !== 'snapshot_expired') throw failure;
      this.#isExpired = true;
      return this.#readPage(null, signal);
    }
  }

  #apply({ routine_id, items, next_cursor: nextCursor, isFirst }: ReadPage): void {
    const owners = [routine_id, ...items.map(({ delivery }) => delivery.routine_id)];
    if (owners.some((owner) => owner !== this.#routineId)) throw new Error('Routine artifact ownership mismatch');
    const all = new Map<string, HomeRoutineArtifact>();
    for (const item of [...(isFirst ? [] : this.getSnapshot().items), ...items]) {
      const id = routineArtifactId(item);
      if (!all.has(id)) all.set(id, item);
    }
    if (isFirst) this.#scrollTop = 0;
    this.#isExpired = false;
    this.#change({ items: [...all.values()], loaded: true, nextCursor });
  }

  #change(changes: Partial<HomeRoutineArtifactsState>): void {
    this.set({ ...this.getSnapshot(), ...changes });
  }
}
