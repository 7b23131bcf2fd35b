import ChevronRight from 'lucide-react/icons/chevron-right';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { classNames } from '../../../ui/class-names.ts';
import { iconStroke } from '../../../ui/controls/icon-stroke.ts';
import { CARD_STATUS_META, type CardStatus } from './card-status.ts';
import styles from './context-line.module.css';

export interface CardContextLineProps {
  status: CardStatus;
  statusLabel?: string | undefined;
  topic?: string | undefined;
  topicIcon?: ReactNode;
  onTopicClick?: (() => void) | undefined;
  time?: string | undefined;
}

/** The line above a headline: how things stand, what they belong to, and when. */
export function CardContextLine({ status, statusLabel, topic, topicIcon, onTopicClick, time }: CardContextLineProps) {
  const { t } = useTranslation();
  const { icon: Icon, labelKey, color, iconColor } = CARD_STATUS_META[status];
  return (
    <div className={styles.line}>
      <div className={styles.lead}>
        <span className={styles.status} style={{ color }}>
          <Icon
            {...iconStroke(14)}
            color={iconColor}
            className={status === 'inProgress' ? classNames(styles.turning, 'zelu-spin') : undefined}
            aria-hidden
          />
          {statusLabel ?? t(labelKey)}
        </span>
        {topic && (
          <>
            <span className={styles.dot} aria-hidden />
            {onTopicClick ? (
              <button
                type="button"
                className={styles.topic}
                onClick={(event) => {
                  event.stopPropagation();
                  onTopicClick();
                }}
              >
                {topicIcon}
                <span className={styles.topicText}>{topic}</span>
                <ChevronRight {...iconStroke(12)} aria-hidden />
              </button>
            ) : (
              <span className={styles.topic}>
                {topicIcon}
                <span className={styles.topicText}>{topic}</span>
              </span>
            )}
          </>
        )}
      </div>
      {time && <span className={styles.time}>{time}</span>}
    </div>
  );
}

export function CardHeadline({ subline, className, children }: { subline?: ReactNode; className?: string; children: ReactNode }) {
  return (
    <div className={styles.headlineBlock}>
      <div className={classNames(styles.headline, className)}>{children}</div>
      {subline && <p className={styles.subline}>{subline}</p>}
    </div>
  );
}
