import { useTranslation } from 'react-i18next';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { useRoutineList } from '../../routines/use-routine-list.ts';
import styles from './chat-titles.module.css';
import type { PageRoutine } from './page-chat.ts';

/** What the title bar says about a chat that is no routine's own. */

export function ChatSessionTitle({ title }: { title: string }) {
  return (
    <span className={styles.title} title={title}>
      {title}
    </span>
  );
}

export interface ChatRoutineHeaderProps {
  routine: PageRoutine;
  onOpen: (routine: PageRoutine) => void;
}

/** Names the routine that the chat comes from, and leads to it. */
export function ChatRoutineHeader({ routine, onOpen }: ChatRoutineHeaderProps) {
  const { t } = useTranslation();
  const known = useRoutineList().data?.sidekicks.find(({ id }) => id === routine.id);
  return (
    <button type="button" className={styles.origin} onClick={() => onOpen(routine)}>
      {t('chat.sidekick.from')}
      <SidekickIcon icon={known?.icon ?? ''} iconUrl={known?.iconUrl ?? routine.iconUrl} size={18} />
      <span className={styles.title} title={routine.name}>
        {routine.name}
      </span>
    </button>
  );
}
