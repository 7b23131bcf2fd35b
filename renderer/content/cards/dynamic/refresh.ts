import { useCallback, useEffect, useMemo, useRef } from 'react';
import type { InvalidationKeys } from '../../../server/invalidation.ts';
import type { CacheSettings } from '../../../server/query-cache.ts';
import type { RevalidationOptions } from '../../../server/revalidation.ts';
import { useLatest } from '../../../use-latest.ts';

/**
 * When a card that names its content reads it. A long chat holds many such cards, so none reads because it is there:
 * only what the user has looked at is fetched, and only what is in view follows the servers' events.
 */

type Refetch = () => Promise<unknown>;

const VISIBLE_CARD_POLL_INTERVAL_MS = 5000;

/** A card shows what is known of its object, and reads only through the hooks below. */
export const CARD_QUERY_SETTINGS: CacheSettings = { revalidateOnMount: false, revalidateOnFocus: false, keepPreviousData: false };

const run = (refetch: Refetch) => void refetch().catch(() => {});

/** The queries of cards that the user has looked at. The others follow no changes: they are read at the first look. */
const lookedAt = new WeakSet<Refetch>();

/** Reads once, when the card has been in view for long enough or `claimPendingRevalidation` asks for it. */
export function useRevalidateOnDwell(refetch: Refetch, dwelled: boolean, claimPendingRevalidation?: () => boolean): void {
  useEffect(() => () => void lookedAt.delete(refetch), [refetch]);
  useEffect(() => {
    const isClaimed = claimPendingRevalidation?.() ?? false;
    if (lookedAt.has(refetch) || !(dwelled || isClaimed)) return;
    lookedAt.add(refetch);
    run(refetch);
  }, [dwelled, claimPendingRevalidation, refetch]);
}

type Matcher = (keys: InvalidationKeys) => boolean;

/**
 * The `revalidate` options of a card's query: out of sight, the card only remembers that its data is old, and reads when it
 * is back. `matchesHidden` names what is read at once all the same. `bindMutate` gets the query's `mutate`.
 */
export function useVisibleCardRevalidation(matches: Matcher, visible: boolean, matchesHidden?: Matcher) {
  const latest = useLatest({ matches, visible, matchesHidden });
  const refetch = useRef<Refetch>(async () => {});
  const isStale = useRef(false);
  const bindMutate = useCallback((mutate: Refetch) => {
    refetch.current = mutate;
  }, []);
  const postpone = useCallback(() => {
    isStale.current = true;
    return false;
  }, []);
  const options = useMemo<RevalidationOptions>(
    () => ({
      onReconnect: () => latest.current.visible || postpone(),
      onInvalidation(keys) {
        const { matches, visible, matchesHidden } = latest.current;
        return matches(keys) && (visible || matchesHidden?.(keys) === true || postpone());
      },
    }),
    [latest, postpone],
  );
  useEffect(() => {
    if (!visible || !isStale.current) return;
    isStale.current = false;
    if (lookedAt.has(refetch.current)) run(refetch.current);
  }, [visible]);
  return { options, bindMutate };
}

export function useVisiblePolling(refetch: Refetch, enabled: boolean): void {
  const latest = useLatest(refetch);
  useEffect(() => {
    if (!enabled) return;
    const timer = setInterval(() => run(latest.current), VISIBLE_CARD_POLL_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [enabled, latest]);
}
