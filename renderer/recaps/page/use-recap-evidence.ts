import { useMemo } from 'react';
import { useListeningArtifacts } from '../../listening/outputs/use-listening-artifacts.ts';
import type { RecapStoreState } from '../recap-state.ts';
import { useRecapTimeline } from '../use-recap-timeline.ts';

export interface RecapEvidenceOptions extends Pick<RecapStoreState, 'episodeWindow' | 'episodeItemIds' | 'shellEndMs'> {
  readonly listeningChatId: number;
  readonly recapId: string | undefined;
  /** The timeline has been asked for. */
  readonly timelineEnabled: boolean;
}

/** What a recap was written from, besides the transcript: the user's captures, and what happened meanwhile. */
export function useRecapEvidence({ timelineEnabled, ...recap }: RecapEvidenceOptions) {
  const { listeningChatId: chatId, recapId } = recap;
  const artifacts = useListeningArtifacts({ chatId, open: true, ...(recapId && { recapId }) });
  const { captures: items, captureStatus: status, capturesLoaded: loaded, refreshCaptures } = artifacts;
  const captures = useMemo(
    () => ({ status, loaded, items, captureIds: items.flatMap(({ captureId }) => captureId ?? []) }),
    [status, loaded, items],
  );
  return { captures, refreshCaptures, timeline: useRecapTimeline({ ...recap, captures, enabled: timelineEnabled }) };
}
