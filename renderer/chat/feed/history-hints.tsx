import { useTranslation } from 'react-i18next';
import { SkeletonLine, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import type { SessionView } from '../session/session-view.ts';
import styles from './history-hints.module.css';

const HISTORY_HINT_LABEL_KEY = {
  loading: 'chat.history.loadingOlder',
  error: 'chat.history.loadOlderError',
  atStart: 'chat.history.start',
} as const;
export type HistoryHintPhase = keyof typeof HISTORY_HINT_LABEL_KEY;

export const historyHintPhase = (older: SessionView['older']): HistoryHintPhase | undefined =>
  older === 'none' || older === 'available' ? undefined : older;

/** Above the oldest message: how the history goes on. */
export function ChatHistoryTopHint({ phase, onRetry }: { phase: HistoryHintPhase; onRetry: (() => void) | undefined }) {
  const { t } = useTranslation();
  return (
    <p
      className={styles.hint}
      data-chat-motion-key="chat-history-hint"
      data-state={phase === 'atStart' ? 'start' : phase}
      role={phase === 'atStart' ? undefined : 'status'}
    >
      <i aria-hidden />
      {t(HISTORY_HINT_LABEL_KEY[phase])}
      {phase === 'error' && onRetry && (
        <button type="button" onClick={onRetry}>
          {t('chat.history.retryOlder')}
        </button>
      )}
    </p>
  );
}

const SKELETON_TURNS = [
  { role: 'user', widths: [42] },
  { role: 'assistant', widths: [92, 84, 56] },
  { role: 'user', widths: [28] },
  { role: 'assistant', widths: [88, 94, 71, 38] },
] as const;
const SKELETON_BUBBLE_HEIGHT = 36;
const SKELETON_BUBBLE_RADIUS = '2xl';
const SKELETON_LINE_HEIGHT = 10;
const SKELETON_LINE_RADIUS = 'full';

/** In the place of messages that are still to come. */
export function ChatHistorySkeleton({ label }: { label: string }) {
  return (
    <div className={styles.skeleton} role="status" aria-label={label}>
      {SKELETON_TURNS.map(({ role, widths }) => (
        <div key={widths.join()} data-role={role} aria-hidden>
          {role === 'user' ? (
            <SkeletonLine width={`${widths[0]}%`} height={SKELETON_BUBBLE_HEIGHT} radius={SKELETON_BUBBLE_RADIUS} />
          ) : (
            <SkeletonStack
              lines={widths.map((width) => ({ width: `${width}%`, height: SKELETON_LINE_HEIGHT, radius: SKELETON_LINE_RADIUS }))}
            />
          )}
        </div>
      ))}
    </div>
  );
}
