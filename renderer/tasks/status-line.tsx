import Hash from 'lucide-react/icons/hash';
import { useTranslation } from 'react-i18next';
import { STATUS_META } from '../content/cards/frame/card-status.ts';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import styles from './status-line.module.css';

/** What stands above the title of a task, wherever one is shown: how it stands, and what it belongs to. */

export interface StatusLabelProps {
  /** A word of `STATUS_META`. Others show like "active". */
  status: string;
  compact?: boolean;
  textOnly?: boolean;
  /** In place of the status's own name. */
  label?: string;
}

export function StatusLabel({ status, compact = false, textOnly = false, label }: StatusLabelProps) {
  const { t } = useTranslation();
  const shown = Object.hasOwn(STATUS_META, status) ? (status as keyof typeof STATUS_META) : 'active';
  const { icon: Icon, labelKey, color } = STATUS_META[shown];
  return (
    <span className={styles.status} style={{ color }}>
      {!textOnly && (
        <Icon
          {...iconStroke(14)}
          {...(!compact && { strokeWidth: 2 })}
          className={status === 'active' ? 'zelu-spin' : undefined}
          aria-hidden
        />
      )}
      {label ?? t(labelKey)}
    </span>
  );
}

export function TopicPill({ topic, onOpen }: { topic: string; onOpen?: (() => void) | undefined }) {
  const { t } = useTranslation();
  const content = (
    <>
      <Hash {...iconStroke(14)} aria-hidden />
      <span>{topic}</span>
    </>
  );
  if (!onOpen) return <span className={styles.topic}>{content}</span>;
  return (
    <button type="button" className={styles.topic} aria-label={t('task.a11y.openTopic', { topic })} onClick={onOpen}>
      {content}
    </button>
  );
}

export const MetaDot = () => <span className={styles.dot} aria-hidden />;
