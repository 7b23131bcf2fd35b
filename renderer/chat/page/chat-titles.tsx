import { useTranslation } from 'react-i18next';
import type { SidekickEntry } from '../../routines/models.ts';
import { RoutineChatTitle } from '../../routines/routine-chat-title.tsx';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { WorkspacePanelActions } from '../../ui/workspace/panel-actions.tsx';
import type { OpenSidekick } from '../feed/assistant-message.tsx';
import styles from './chat-titles.module.css';
import type { PageChat, PageRoutine } from './page-chat.ts';

export interface ChatPageTitleProps extends Pick<PageChat, 'title' | 'isRoutineChat' | 'routine'> {
  /** All that is known of the routine. */
  record: SidekickEntry | undefined;
  /** The routine is writing in the chat. */
  working: boolean;
  onOpenSidekick?: OpenSidekick | undefined;
  /** Beside the chat of a routine. */
  detailsOpen: boolean;
  onToggleDetails: (() => void) | undefined;
}

/** What the title bar says about a chat. */
export function ChatPageTitle({ title, isRoutineChat, routine, record, working, onOpenSidekick, ...details }: ChatPageTitleProps) {
  const content = () => {
    if (!routine) return title && <ChatSessionTitle title={title} />;
    const picture = { icon: record?.icon, iconUrl: routine.iconUrl || record?.iconUrl };
    if (!isRoutineChat) return <ChatRoutineHeader routine={routine} {...picture} onOpen={onOpenSidekick} />;
    return <RoutineChatTitle name={title} {...picture} working={working} paused={record?.status === 'paused'} glass {...details} />;
  };
  const shown = content();
  return (
    <WorkspacePanelActions slot="title" hideTitle={Boolean(shown)}>
      {shown}
    </WorkspacePanelActions>
  );
}

function ChatSessionTitle({ title }: { title: string }) {
  return (
    <span className={styles.title} data-tooltip={title}>
      {title}
    </span>
  );
}

interface ChatRoutineHeaderProps {
  routine: PageRoutine;
  icon?: string | undefined;
  iconUrl?: string | undefined;
  onOpen: OpenSidekick | undefined;
}

/** Names the routine that the chat comes from, and leads to it. */
function ChatRoutineHeader({ routine, icon = '', iconUrl, onOpen }: ChatRoutineHeaderProps) {
  const { t } = useTranslation();
  return (
    <button type="button" className={styles.origin} onClick={() => onOpen?.(routine)}>
      {t('chat.sidekick.from')}
      <SidekickIcon icon={icon} iconUrl={iconUrl} size={18} />
      <span className={styles.title} data-tooltip={routine.name}>
        {routine.name}
      </span>
    </button>
  );
}
