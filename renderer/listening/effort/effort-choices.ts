import type { Disposer } from '../../../common/concurrency/disposers.ts';
import type { EffortState } from '../../../common/listening.ts';
import type { ListeningEffort } from '../../../common/services/listening.ts';
import { onLanguageSynced } from '../../i18n/language.ts';
import { PageStream } from '../../page-stream.ts';
import { Store } from '../../store.ts';

/** What the user chooses: a level, a model or both, by their ids. */
interface Choice {
  level?: string;
  model?: string;
}

export interface EffortSnapshot {
  /** What the service has told last. */
  readonly state: EffortState;
  /** With what was chosen since, unless the service has refused it. */
  readonly effort: ListeningEffort | null;
  /** Rises when a level was refused: the slider stands at it, though the level in force has never changed. */
  readonly syncNonce: number;
}

const INITIAL_STATE: EffortState = { listeningId: '', ready: false, unavailable: false, effort: null, lastCause: '' };

/** The choices for one listening, or for new ones. */
interface Writes {
  readonly listeningId: string;
  /** Not sent yet. A newer one takes the place of an older one. */
  queued: Choice;
  /** Not answered yet. */
  shown: Choice;
  isBusy: boolean;
}

const startWrites = (listeningId = ''): Writes => ({ listeningId, queued: {}, shown: {}, isBusy: false });

/** Follows the effort of the listening, and changes it: what the user chooses shows at once, and is sent one after the other. */
export class EffortChoices extends Store<EffortSnapshot> {
  /** Another object for another listening. What is sent for an old one has no effect here any more. */
  #writes = startWrites();

  constructor() {
    super({ state: INITIAL_STATE, effort: null, syncNonce: 0 });
  }

  /** Follows until the disposer is called. */
  follow(): Disposer {
    const listening = window.zelu?.listening;
    if (!listening?.onEffortEvent || !listening.subscribeEffort) return () => {};
    /** Asked anew, the service doesn't know at once what is on the screen already. */
    let isAskedAnew = false;
    const stream = new PageStream<EffortState>({
      listen: (listener) =>
        listening.onEffortEvent((push) => {
          if (push.type !== 'state') return listener(push);
          listener({ subscriptionId: push.subscriptionId, type: 'batch', batch: push.state });
        }),
      subscribe: (subscriptionId) => listening.subscribeEffort({ subscriptionId }),
      unsubscribe: (subscriptionId) => listening.unsubscribeEffort(subscriptionId),
      onBatch: (state) => {
        if (isAskedAnew && !state.ready && !state.unavailable) return;
        isAskedAnew = false;
        this.#take(state);
      },
      // The last effort stays on the screen until the stream is open again.
      onLost: () => {},
    });
    stream.open();
    // The service has named the models.
    const unfollow = onLanguageSynced(() => {
      isAskedAnew = true;
      stream.close();
      stream.open();
    });
    return () => {
      unfollow();
      stream.close();
      this.#writes = startWrites();
      this.#show();
    };
  }

  /** Without a listening, it counts for new ones. */
  choose(choice: Choice, listeningId: string): void {
    if (!window.zelu?.listening || !this.getSnapshot().state.effort) return;
    if (this.#writes.listeningId !== listeningId) this.#writes = startWrites(listeningId);
    const writes = this.#writes;
    writes.queued = { ...writes.queued, ...choice };
    writes.shown = { ...writes.shown, ...choice };
    this.#show();
    if (!writes.isBusy) void this.#send(writes);
  }

  #take(incoming: EffortState): void {
    const { state } = this.getSnapshot();
    if (incoming.listeningId !== state.listeningId) this.#writes = startWrites(incoming.listeningId);
    else if (incoming.unavailable) {
      delete this.#writes.queued.level;
      delete this.#writes.shown.level;
    }
    this.#show({ state: isOutdated(incoming, state) ? { ...incoming, effort: state.effort } : incoming });
  }

  /** Sends all that is queued, also when the page is closed meanwhile. */
  async #send(writes: Writes): Promise<void> {
    const { listeningId } = writes;
    writes.isBusy = true;
    while (Object.keys(writes.queued).length > 0) {
      const sent = writes.queued;
      writes.queued = {};
      const answer = await window.zelu?.listening.updateEffort({ ...(listeningId && { listeningId }), ...sent }).catch(() => undefined);
      if (writes !== this.#writes) continue;
      for (const key of Object.keys(sent) as (keyof Choice)[]) if (writes.queued[key] === undefined) delete writes.shown[key];
      const { state, syncNonce } = this.getSnapshot();
      const answered = { ...INITIAL_STATE, listeningId, ready: true, effort: answer?.effort ?? null };
      const isNews = answered.effort !== null && state.listeningId === listeningId && !isOutdated(answered, state);
      this.#show({
        state: isNews ? answered : state,
        syncNonce: !answer?.ok && sent.level !== undefined ? syncNonce + 1 : syncNonce,
      });
    }
    writes.isBusy = false;
  }

  #show(change: Partial<EffortSnapshot> = {}): void {
    const next = { ...this.getSnapshot(), ...change };
    const { effort, listeningId } = next.state;
    const isMeant = this.#writes.listeningId === listeningId;
    this.set({ ...next, effort: effort && isMeant ? withChoice(effort, this.#writes.shown) : effort });
  }
}

/** Within one listening, an older revision never takes the place of a newer one. */
function isOutdated(incoming: EffortState, { listeningId, effort }: EffortState): boolean {
  if (!listeningId || listeningId !== incoming.listeningId || !effort || !incoming.effort) return false;
  return incoming.effort.revision > 0 && incoming.effort.revision < effort.revision;
}

/** A level or model that the service doesn't offer changes nothing. */
function withChoice(effort: ListeningEffort, { level, model }: Choice): ListeningEffort {
  const isLevel = effort.levels.some(({ id }) => id === level);
  const isModel = effort.models.some(({ id }) => id === model);
  return { ...effort, ...(isLevel && { level, effectiveLevel: level }), ...(isModel && { model }) };
}
