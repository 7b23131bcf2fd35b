import type { HomeConfirmRequest, HomeFeedSnapshot, HomeSuggestion } from '../../../common/home-feed.ts';

/** A suggested routine as the user has seen it, with what is sent when they agree. */
export interface HomeRoutineReview {
  readonly suggestion: HomeSuggestion;
  readonly request: HomeConfirmRequest;
}

/** Freezes what is confirmed: the list may change while the user reads. */
export function captureReview(snapshot: HomeFeedSnapshot, itemId: string): HomeRoutineReview | null {
  const suggestion = snapshot.items
    .flatMap((item) => (item.kind === 'recommendations' ? item.children : []))
    .find(({ item_id, kind }) => item_id === itemId && kind === 'routine');
  const { presentation_snapshot_id, candidate_id, candidate_version, suggestion_id } = suggestion?.confirm_target ?? {};
  if (!suggestion || !presentation_snapshot_id || !candidate_id || candidate_version === undefined || !suggestion_id) return null;
  const request = {
    request_id: crypto.randomUUID(),
    presented_snapshot_id: snapshot.snapshot_id,
    target_snapshot_id: presentation_snapshot_id,
    recommendation_item_id: itemId,
    ...{ candidate_id, candidate_version, suggestion_id },
  };
  return { suggestion, request };
}
