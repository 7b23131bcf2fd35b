import { useCallback, useEffect, useMemo } from 'react';
import { i18n } from '../../common/i18n/i18n.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { useSignedInAccountId } from '../server/auth-state.tsx';
import { Store, useStore } from '../store.ts';
import { notify } from '../ui/notices/notify.ts';
import { type TimelineRow, timelineRowIsPlaceholder } from './timeline-rows.ts';

/** What the user thinks of what routines have written and made during a listening. */

export type TimelineRating = 'positive' | 'negative';

/** As the service names what is rated. */
export interface TimelineFeedbackTarget {
  readonly type: 'routine_output';
  readonly routine_id: string;
  readonly output_id: string;
  readonly listening_chat_id: number;
  readonly object_type: 'listening_message' | 'task';
}

interface FeedbackEntry {
  /** Null when the service has none, absent until it has said so. */
  readonly confirmed?: TimelineRating | null;
  readonly pending?: TimelineRating;
  /** The last attempt, if it failed. It may have arrived all the same. */
  readonly failed?: { readonly rating: TimelineRating; readonly eventId: string };
}

interface FeedbackApi {
  current(targets: readonly TimelineFeedbackTarget[]): Promise<unknown>;
  content(request: object): Promise<unknown>;
}

interface CurrentRatings {
  readonly items: readonly { readonly target: TimelineFeedbackTarget; readonly feedback?: { readonly feedback_kind?: string } | null }[];
}

const ID = /^[\w.:-]{1,128}$/;
const MAX_CURRENT_TARGETS = 50;

/** Nothing for a row that can't be rated. */
export function timelineFeedbackTarget(row: TimelineRow, chatId: number): TimelineFeedbackTarget | null {
  const { kind, actorType, actorId, source } = row;
  if (actorType !== 'sidekick' || !ID.test(actorId)) return null;
  if (kind !== 'listening_message' && kind !== 'task') return null;
  const isAdvice = source.kind === 'insight' && actorId === 'zelu.advisor';
  if (kind === 'listening_message' && (timelineRowIsPlaceholder(row) || (source.kind !== 'sidekick' && !isAdvice))) return null;
  const outputId = (kind === 'listening_message' && row.outputId) || row.objectId;
  if (!ID.test(outputId)) return null;
  return { type: 'routine_output', routine_id: actorId, output_id: outputId, listening_chat_id: chatId, object_type: kind };
}

export const timelineFeedbackKey = ({ routine_id, output_id, listening_chat_id, object_type }: TimelineFeedbackTarget): string =>
  [listening_chat_id, object_type, routine_id, output_id].join('/');

type Entries = ReadonlyMap<string, FeedbackEntry>;

const asRating = (kind: string | undefined) => (kind === 'positive' || kind === 'negative' ? kind : null);

/** The ratings of one listening. What is read never takes the place of what the user has said here. */
export class TimelineFeedbackStore extends Store<Entries> {
  readonly #api: FeedbackApi | undefined;
  readonly #requested = new Set<string>();

  constructor(api: FeedbackApi | undefined) {
    super(new Map());
    this.#api = api;
  }

  /** Reads the ratings of those that are new. */
  load(targets: readonly TimelineFeedbackTarget[]): void {
    if (!this.#api) return;
    const known = this.getSnapshot();
    const unread = [...new Map(targets.map((target) => [timelineFeedbackKey(target), target]))].filter(
      ([key]) => !this.#requested.has(key) && known.get(key)?.confirmed === undefined,
    );
    for (const [key] of unread) this.#requested.add(key);
    for (let start = 0; start < unread.length; start += MAX_CURRENT_TARGETS)
      void this.#read(this.#api, new Map(unread.slice(start, start + MAX_CURRENT_TARGETS)));
  }

  async #read(api: FeedbackApi, targets: ReadonlyMap<string, TimelineFeedbackTarget>): Promise<void> {
    try {
      const { items } = (await api.current([...targets.values()])) as CurrentRatings;
      const entries = new Map(this.getSnapshot());
      for (const { target, feedback } of items) {
        const key = timelineFeedbackKey(target);
        const entry = entries.get(key);
        if (target.type !== 'routine_output' || entry?.confirmed !== undefined) continue;
        entries.set(key, { ...entry, confirmed: asRating(feedback?.feedback_kind) });
      }
      this.set(entries);
    } catch {
      // They are asked for again with the next ones.
      for (const key of targets.keys()) this.#requested.delete(key);
    }
  }

  /** Fails when the rating can't be stored; the last one then holds again. */
  async rate(target: TimelineFeedbackTarget, rating: TimelineRating): Promise<void> {
    const key = timelineFeedbackKey(target);
    const { confirmed, pending, failed } = this.#entry(key);
    if (!this.#api || pending || confirmed === rating) return;
    // So that the service counts it once, should the first attempt have arrived after all.
    const eventId = failed?.rating === rating ? failed.eventId : crypto.randomUUID();
    this.#update(key, { ...this.#entry(key), pending: rating });
    try {
      await this.#api.content({ client_event_id: eventId, target, source_surface: 'rating_bar', feedback_kind: rating });
      this.#update(key, { confirmed: rating });
    } catch (error) {
      const { confirmed } = this.#entry(key);
      this.#update(key, { ...(confirmed !== undefined && { confirmed }), failed: { rating, eventId } });
      throw error;
    }
  }

  #entry(key: string): FeedbackEntry {
    return this.getSnapshot().get(key) ?? {};
  }

  #update(key: string, entry: FeedbackEntry): void {
    this.set(new Map(this.getSnapshot()).set(key, entry));
  }
}

export interface RowFeedback {
  readonly target: TimelineFeedbackTarget;
  readonly rating: TimelineRating | null;
  /** On its way to the service. */
  readonly submitting: boolean;
}

export interface TimelineFeedback {
  /** Nothing for a row that can't be rated. */
  readonly forRow: (row: TimelineRow) => RowFeedback | null;
  readonly rate: (target: TimelineFeedbackTarget, rating: TimelineRating) => void;
}

export function useTimelineFeedback(
  rows: readonly TimelineRow[],
  ownerChatId: number | null,
  api: FeedbackApi = zeluServerSdk.feedback,
): TimelineFeedback {
  const accountId = useSignedInAccountId();
  const chatId = accountId === null ? null : ownerChatId;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another user has other ratings
  const store = useMemo(() => new TimelineFeedbackStore(chatId === null ? undefined : api), [accountId, chatId, api]);
  const entries = useStore(store);
  const targets = useMemo(() => {
    const rated = rows.map((row) => [row.id, chatId === null ? null : timelineFeedbackTarget(row, chatId)] as const);
    return new Map(rated.flatMap(([id, target]) => (target ? [[id, target] as const] : [])));
  }, [rows, chatId]);
  useEffect(() => store.load([...targets.values()]), [store, targets]);

  const rate = useCallback(
    (target: TimelineFeedbackTarget, rating: TimelineRating) => {
      store.rate(target, rating).catch(() => {
        notify.error(i18n.t('chat.action.feedbackFailed'), { id: `timeline-feedback-${timelineFeedbackKey(target)}` });
      });
    },
    [store],
  );
  const forRow = (row: TimelineRow): RowFeedback | null => {
    const target = targets.get(row.id);
    if (!target) return null;
    const { pending, confirmed } = entries.get(timelineFeedbackKey(target)) ?? {};
    return { target, rating: pending ?? confirmed ?? null, submitting: pending !== undefined };
  };
  return { forRow, rate };
}
