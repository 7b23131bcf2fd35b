import { useTranslation } from 'react-i18next';
import { Spinner } from '../ui/controls/spinner.tsx';
import styles from './routine-chat-title.module.css';
import { SidekickIcon } from './sidekick-icon.tsx';

export interface RoutineChatTitleProps {
  name: string;
  icon?: string | undefined;
  iconUrl?: string | undefined;
  /** The routine is writing in the chat. */
  working: boolean;
  paused?: boolean;
  /** A capsule, for title bars. */
  glass?: boolean;
}

/** Whose chat this is. */
export function RoutineChatTitle({ name, icon = '', iconUrl, working, paused = false, glass = false }: RoutineChatTitleProps) {
  const { t } = useTranslation();
  const size = glass ? 24 : 32;
  return (
    <span className={styles.title} data-glass={glass || undefined} title={name}>
      <span className={styles.mark}>
        <SidekickIcon icon={icon} iconUrl={iconUrl} size={size} paused={paused} />
        {working && (
          <span className={styles.working}>
            <Spinner size={size + 6} strokeWidth={1} label={t('chat.routine.working')} />
          </span>
        )}
      </span>
      <span className={styles.name}>{name}</span>
      {paused && <span className={styles.status}>{t('chat.routine.paused')}</span>}
    </span>
  );
}
