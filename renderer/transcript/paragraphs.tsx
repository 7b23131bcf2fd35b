import { useTranslation } from 'react-i18next';
import { ScrollToBottomButton, useScrollToBottomPresence } from '../chat/feed/scroll-buttons.tsx';
import type { PageLoad, RecapTranscript } from '../recaps/recap-state.ts';
import { useListeningScrollFade } from '../recaps/scroll-fade.ts';
import styles from './paragraphs.module.css';
import { type AssignSpeaker, TranscriptRow } from './transcript-row.tsx';
import { useVirtualTranscript } from './virtual-transcript.ts';

export interface ParagraphsProps {
  /** With at least one paragraph. */
  transcript: RecapTranscript;
  onLoadOlder: () => Promise<PageLoad>;
  onAssignSpeaker?: AssignSpeaker;
}

/** The paragraphs of a transcript, with a way back to the newest one. */
export function Paragraphs({ transcript, onLoadOlder, onAssignSpeaker }: ParagraphsProps) {
  const { t } = useTranslation();
  const { scrollerRef, virtualizer, onScroll, awayFromLiveEdge, scrollToBottom } = useVirtualTranscript(transcript, onLoadOlder);
  const jump = useScrollToBottomPresence(awayFromLiveEdge);
  useListeningScrollFade(scrollerRef);
  return (
    <div className={styles.paragraphs}>
      {transcript.loadingMore && (
        <p role="status" className={styles.loading}>
          {t('common.loading')}
        </p>
      )}
      <div
        ref={scrollerRef}
        className={styles.scroller}
        // What the user scrolls into view is nothing new.
        aria-live={awayFromLiveEdge ? 'off' : 'polite'}
        data-text-selectable="true"
        data-rows={transcript.segments.length}
        onScroll={onScroll}
      >
        <ol style={{ height: virtualizer.getTotalSize() }}>
          {virtualizer.getVirtualItems().map(({ index, key, start }) => {
            const row = transcript.segments[index];
            return (
              row && (
                <li key={key} ref={virtualizer.measureElement} data-index={index} style={{ transform: `translateY(${start}px)` }}>
                  <TranscriptRow row={row} onAssignSpeaker={onAssignSpeaker} />
                </li>
              )
            );
          })}
        </ol>
      </div>
      <ScrollToBottomButton
        presence={jump}
        className={styles.jump}
        label={t('listening.workspace.scrollToLatest')}
        onClick={scrollToBottom}
      />
    </div>
  );
}
