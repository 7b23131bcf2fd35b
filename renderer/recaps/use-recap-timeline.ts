import { useMemo } from 'react';
import { useAutoLoadOlderTimeline } from '../timeline/use-auto-load-older.ts';
import { type ListeningTimeline, useListeningTimeline } from '../timeline/use-listening-timeline.ts';
import { placeMessages, useMessagePlacements } from './message-placements.ts';
import {
  type EpisodeItemIds,
  type EpisodeWindow,
  type RecapCaptures,
  type RecapTimelineEnd,
  recapEpisodeScope,
  recapTimelineEnd,
  recapTimelineNeedsOlder,
  recapTimelineVM,
} from './recap-timeline.ts';

export interface RecapTimelineInputs {
  readonly listeningChatId: number | null;
  /** Without it, the recap is of the whole session. */
  readonly recapId?: string | undefined;
  /** Null until the recap knows it. */
  readonly episodeWindow: EpisodeWindow | null;
  readonly episodeItemIds: EpisodeItemIds | null;
  readonly captures: RecapCaptures;
  /** When what the recap covers ended. */
  readonly shellEndMs: number | null;
  /** The timeline has been asked for. */
  readonly enabled: boolean;
}

/** What happened during the stretch of a listening that a recap covers. Older rows are loaded until it is whole. */
export function useRecapTimeline(inputs: RecapTimelineInputs): ListeningTimeline & { readonly end: RecapTimelineEnd | null } {
  const { listeningChatId, recapId, episodeWindow, episodeItemIds, captures, shellEndMs, enabled } = inputs;
  const episode = recapId !== undefined;
  const { timeline: source, retry, loadOlder } = useListeningTimeline(enabled ? listeningChatId : null);
  const isBounded = !episode || episodeWindow !== null;
  const needsOlder = enabled && isBounded && recapTimelineNeedsOlder(source, episodeWindow);
  const stalled = useAutoLoadOlderTimeline(needsOlder, source.olderBeforeSeq, loadOlder);
  const placedChatId = enabled && episode ? listeningChatId : null;
  const { placements, placing } = useMessagePlacements(placedChatId, source.rows, source.status !== 'loading');

  const timeline = useMemo(() => {
    const scope = recapId === undefined ? null : recapEpisodeScope(recapId, episodeWindow, episodeItemIds, captures);
    const placed = { ...source, rows: placeMessages(source.rows, placements) };
    return recapTimelineVM(placed, { episode, scope, placing, autoPaging: needsOlder && !stalled, stalled });
  }, [source, placements, placing, recapId, episode, episodeWindow, episodeItemIds, captures, needsOlder, stalled]);
  const end = recapTimelineEnd(timeline, { episode, window: episodeWindow, shellEndMs });
  return { timeline, end, retry, loadOlder };
}
