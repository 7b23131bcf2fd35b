import { useEffect, useState } from 'react';
import type { CaptureMuteState } from '../../../common/capture.ts';
import type { TranscriptDrafts } from '../../../common/listening.ts';
import { PageStream } from '../../page-stream.ts';

/** The words that are being spoken. Each draft takes the place of the one before; what is final comes with the transcript. */

export const NO_DRAFTS: TranscriptDrafts = { primary: '', system: null };

export function useListeningLiveTranscript(enabled = true): TranscriptDrafts {
  const [drafts, setDrafts] = useState(NO_DRAFTS);
  useEffect(() => {
    const listening = window.zelu?.listening;
    if (!enabled || !listening) return;
    const stream = new PageStream<TranscriptDrafts>({
      listen: (listener) =>
        listening.onTranscriptEvent((push) => {
          if (push.type !== 'partial') return listener(push);
          listener({ subscriptionId: push.subscriptionId, type: 'batch', batch: push.drafts });
        }),
      subscribe: (subscriptionId) => listening.subscribeTranscript({ subscriptionId }),
      unsubscribe: (subscriptionId) => listening.unsubscribeTranscript(subscriptionId),
      onBatch: setDrafts,
      onLost: () => setDrafts(NO_DRAFTS),
    });
    stream.open();
    return () => {
      stream.close();
      setDrafts(NO_DRAFTS);
    };
  }, [enabled]);
  return drafts;
}

/**
 * What may be shown. Where the computer's own sound has no draft of its own, the primary one carries both sources,
 * and muting one of them hides nothing.
 */
export function visibleListeningTranscriptDrafts(drafts: TranscriptDrafts, muted: CaptureMuteState, hidden: boolean): TranscriptDrafts {
  if (hidden || (muted.microphone && muted.systemAudio)) return NO_DRAFTS;
  if (drafts.system === null) return drafts;
  return { primary: muted.microphone ? '' : drafts.primary, system: muted.systemAudio ? '' : drafts.system };
}

/** Both drafts as one line. */
export const liveCaptionText = ({ primary, system }: TranscriptDrafts): string =>
  [primary, system ?? ''].filter((words) => words.trim()).join(' ');
