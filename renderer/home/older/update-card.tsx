import ArrowRight from 'lucide-react/icons/arrow-right';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { StatusLabel } from '../../tasks/status-line.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import type { RecentTask, RoutineOutput } from './desktop-home.ts';
import styles from './older-home.module.css';

/** A list of news in a frame. */
export function ForYouUpdateCard({ children, onViewMore }: { children: ReactNode; onViewMore?: (() => void) | undefined }) {
  const { t } = useTranslation();
  return (
    <div className={styles.card}>
      {children}
      {onViewMore && (
        <button type="button" className={styles.more} onClick={onViewMore}>
          {t('forYou.home.viewMore')}
          <ArrowRight {...iconStroke(14)} aria-hidden />
        </button>
      )}
    </div>
  );
}

type Opening = { onOpen?: (() => void) | undefined };

export function ForYouTaskItem({ title, timeLabel, status, onOpen }: Pick<RecentTask, 'title' | 'timeLabel' | 'status'> & Opening) {
  const { t } = useTranslation();
  return (
    <button type="button" className={styles.task} disabled={!onOpen} onClick={onOpen}>
      <StatusLabel status={status} textOnly {...(status === 'need' && { label: t('forYou.home.needsInput') })} />
      <span className={styles.title}>{title}</span>
      {timeLabel && <time>{timeLabel}</time>}
    </button>
  );
}

export const ForYouOutputItem = ({ item: { title, summary, timeLabel }, onOpen }: { item: RoutineOutput } & Opening) => (
  <button type="button" className={styles.output} disabled={!onOpen} onClick={onOpen}>
    <span className={styles.title}>{title}</span>
    {timeLabel && <time>{timeLabel}</time>}
    {summary && <span className={styles.summary}>{summary}</span>}
  </button>
);
