import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { InsightFeedback as FeedbackRequest } from '../../../common/insights.ts';
import { isByKey, moveFocus } from '../../ui/move-focus.ts';
import { useLatest } from '../../use-latest.ts';
import styles from './insight-feedback.module.css';

const FEEDBACK_ASK_PILLS = [
  {
    id: 'be_specific',
    labelKey: 'forYou.insightDetail.feedback.beSpecific',
    openerKey: 'forYou.insightDetail.feedback.beSpecificOpener',
  },
  { id: 'raise_bar', labelKey: 'forYou.insightDetail.feedback.raiseBar', openerKey: 'forYou.insightDetail.feedback.raiseBarOpener' },
] as const;

const FEEDBACK_CLOSE_PILLS = [
  { id: 'already_thinking', labelKey: 'forYou.insightDetail.feedback.alreadyThinking' },
  { id: 'not_now', labelKey: 'forYou.insightDetail.feedback.notNow' },
  { id: 'not_relevant', labelKey: 'forYou.insightDetail.feedback.notRelevant' },
  { id: 'known', labelKey: 'forYou.insightDetail.feedback.known' },
  { id: 'weak_sources', labelKey: 'forYou.insightDetail.feedback.weakSources' },
] as const;

const FEEDBACK_UNDO_SECONDS = 3;

export type CloseReason = FeedbackRequest['reason_codes'][0];
export type FeedbackPhase = 'clicked' | 'committed' | 'undone';

export interface InsightFeedbackProps {
  onAskMore: (text: string) => void;
  /** What it answers for a committed choice rejects when that could not be stored. */
  onFeedback?: ((reason: string, phase: FeedbackPhase) => Promise<void> | void) | undefined;
}

/** The pill that was pressed can't keep it. */
const takeFocusByKey = (button: HTMLButtonElement | null) => {
  if (isByKey()) moveFocus(button);
};

interface ClosePill {
  readonly id: CloseReason;
  readonly label: string;
}

/** Asks what the user thinks of an insight. What ends it can be undone for a moment; whoever leaves the page meanwhile means it. */
export function InsightFeedback({ onAskMore, onFeedback }: InsightFeedbackProps) {
  const { t } = useTranslation();
  const [closing, setClosing] = useState<ClosePill>();
  const [committed, setCommitted] = useState<ClosePill>();
  const [secondsLeft, setSecondsLeft] = useState(FEEDBACK_UNDO_SECONDS);
  const block = useRef<HTMLDivElement>(null);
  const [height, setHeight] = useState<number>();
  const report = useLatest(onFeedback);
  const pending = useRef<ClosePill>(undefined);

  useEffect(() => {
    if (!closing) return;
    const commit = () => {
      if (pending.current !== closing) return;
      pending.current = undefined;
      setHeight(block.current?.offsetHeight);
      setClosing(undefined);
      setCommitted(closing);
      Promise.resolve(report.current?.(closing.id, 'committed')).catch(() => setCommitted(undefined));
    };
    let left = FEEDBACK_UNDO_SECONDS;
    const timer = setInterval(() => {
      left = Math.max(0, left - 1);
      setSecondsLeft(left);
      if (left === 0) commit();
    }, 1000);
    return () => {
      clearInterval(timer);
      commit();
    };
  }, [closing, report]);

  const choose = (pill: ClosePill) => {
    void report.current?.(pill.id, 'clicked');
    pending.current = pill;
    setSecondsLeft(FEEDBACK_UNDO_SECONDS);
    setClosing(pill);
  };
  const undo = () => {
    if (closing) void report.current?.(closing.id, 'undone');
    pending.current = undefined;
    setClosing(undefined);
  };

  if (committed) {
    return (
      <p className={styles.summary} style={{ minHeight: height }} role="status">
        {t('forYou.insightDetail.feedback.summary', { label: committed.label })}
      </p>
    );
  }
  return (
    <div ref={block} className={styles.feedback}>
      <div className={styles.head} role="status">
        {t(closing ? 'forYou.insightDetail.feedback.recorded' : 'forYou.insightDetail.feedback.prompt')}
        {closing && (
          <button ref={takeFocusByKey} type="button" className={styles.undo} onClick={undo}>
            {`${t('forYou.insightDetail.feedback.undo')} · ${secondsLeft}`}
          </button>
        )}
      </div>
      <div className={styles.pills}>
        {FEEDBACK_ASK_PILLS.map(({ id, labelKey, openerKey }) => (
          <button
            key={id}
            type="button"
            data-tone="accent"
            disabled={closing !== undefined}
            onClick={() => {
              void report.current?.(id, 'clicked');
              onAskMore(t(openerKey));
            }}
          >
            {t(labelKey)}
          </button>
        ))}
        {FEEDBACK_CLOSE_PILLS.map(({ id, labelKey }) => (
          <button
            key={id}
            type="button"
            aria-pressed={closing?.id === id}
            disabled={closing !== undefined}
            onClick={() => choose({ id, label: t(labelKey) })}
          >
            {t(labelKey)}
          </button>
        ))}
      </div>
    </div>
  );
}
