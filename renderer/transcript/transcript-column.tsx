import ChevronDown from 'lucide-react/icons/chevron-down';
import { type MouseEvent, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { FocusState } from '../listening/focus-state.tsx';
import type { RecapTranscript } from '../recaps/recap-state.ts';
import { Button } from '../ui/controls/button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import { SkeletonStack } from '../ui/surfaces/skeleton.tsx';
import styles from './transcript-column.module.css';
import { type AssignSpeaker, TranscriptRow } from './transcript-row.tsx';
import type { RecapTranscriptRow } from './transcript-rows.ts';

export interface TranscriptColumnProps {
  transcript: RecapTranscript;
  onLoadMore?: () => void;
  onRetry?: () => void;
  /** Without it, names can't be pressed. */
  onAssignSpeaker?: AssignSpeaker;
}

/** A transcript to read, from its first paragraph on. */
export function TranscriptColumn({ transcript, onLoadMore, onRetry, onAssignSpeaker }: TranscriptColumnProps) {
  const { t } = useTranslation();
  const { status, segments, hasMore, loadingMore, live } = transcript;
  const { column, noteRequest } = useFocusOnNewRows(segments.length);
  if (segments.length === 0) {
    if (status === 'loading') return <TranscriptSkeleton />;
    if (status === 'error') return <FocusState message={t('recap.transcriptFailed')} {...(onRetry && { onRetry })} />;
    return <FocusState message={t('recap.transcriptEmpty')} />;
  }
  return (
    <section ref={column} className={styles.transcript} aria-label={t('recap.tab.transcript')} data-text-selectable="true">
      {/* What the user has asked for is nothing new. */}
      <div aria-live={live ? 'polite' : 'off'}>
        {blocksOf(segments).map((rows, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: paragraphs are added at the end alone
          <div key={index} className={styles.block}>
            {rows.map((row) => (
              <TranscriptRow key={row.key} row={row} {...(onAssignSpeaker && { onAssignSpeaker })} />
            ))}
          </div>
        ))}
      </div>
      {!live && hasMore && (
        <Button
          size="compact"
          className={styles.more}
          disabled={loadingMore || !onLoadMore}
          onClick={(event) => {
            noteRequest(event);
            onLoadMore?.();
          }}
        >
          {loadingMore ? <Spinner size={14} /> : <ChevronDown {...iconStroke(14)} aria-hidden />}
          {t(loadingMore ? 'common.loading' : 'common.loadMore')}
        </Button>
      )}
    </section>
  );
}

/** Whoever has asked for more by a key goes on with what came: the button, which rests meanwhile, then stands far below. */
function useFocusOnNewRows(count: number) {
  const column = useRef<HTMLElement>(null);
  const lastCount = useRef<number>(undefined);
  useEffect(() => {
    const first = lastCount.current;
    if (first === undefined || count <= first) return;
    lastCount.current = undefined;
    if (![document.body, column.current?.lastElementChild].includes(document.activeElement as HTMLElement)) return;
    const row = column.current?.querySelectorAll('[data-transcript-row]')[first];
    row?.querySelector<HTMLElement>('button:not([tabindex="-1"])')?.focus();
  }, [count]);
  return {
    column,
    noteRequest({ detail }: MouseEvent) {
      lastCount.current = detail === 0 ? count : undefined;
    },
  };
}

const PARAGRAPHS_OF_BLOCK = 20;

/** Blocks out of sight cost nothing, however many there are. */
const blocksOf = (rows: readonly RecapTranscriptRow[]) =>
  Array.from({ length: Math.ceil(rows.length / PARAGRAPHS_OF_BLOCK) }, (_, index) =>
    rows.slice(index * PARAGRAPHS_OF_BLOCK, (index + 1) * PARAGRAPHS_OF_BLOCK),
  );

const LINE = { width: '92%', height: 20 };

const TranscriptSkeleton = () => (
  <div aria-busy>
    <SkeletonStack lines={[LINE, LINE, LINE, LINE]} />
  </div>
);
