import ArrowRight from 'lucide-react/icons/arrow-right';
import BrushCleaning from 'lucide-react/icons/brush-cleaning';
import CircleAlert from 'lucide-react/icons/circle-alert';
import { useId } from 'react';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import type { HomePinnedBar, OnHomeAction } from '../records.ts';
import styles from './feed-pinned-bar.module.css';

/** The others are behind "View all". */
const SHOWN_REMINDERS = 2;

/** What waits for the user, above all that only wants to be read. */
export function FeedPinnedBar({ bar, onAction }: { bar: HomePinnedBar; onAction: OnHomeAction }) {
  const { id: pinnedId, title, actionTitle, dismissLabel, items } = bar;
  const heading = useId();
  return (
    <section className={styles.bar} aria-labelledby={heading}>
      <header className={styles.head}>
        <h2 id={heading}>{title}</h2>
        <IconButton
          label={dismissLabel}
          variant="ghost"
          size="xs"
          className="zelu-tooltip"
          onClick={() => onAction({ type: 'dismissPinned', pinnedId })}
        >
          <BrushCleaning {...iconStroke(14)} aria-hidden />
          <Tooltip label={dismissLabel} />
        </IconButton>
        <button type="button" className={styles.all} onClick={() => onAction({ type: 'tapPinned', pinnedId })}>
          {actionTitle}
          <ArrowRight {...iconStroke(14)} aria-hidden />
        </button>
      </header>
      {items.slice(0, SHOWN_REMINDERS).map(({ id, title }) => (
        <button key={id} type="button" className={styles.reminder} onClick={() => onAction({ type: 'openReminder', reminderId: id })}>
          <CircleAlert {...iconStroke(16)} aria-hidden />
          <span>{title}</span>
        </button>
      ))}
    </section>
  );
}
