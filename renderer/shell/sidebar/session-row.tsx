import AudioLines from 'lucide-react/icons/audio-lines';
import Ellipsis from 'lucide-react/icons/ellipsis';
import MessageCircle from 'lucide-react/icons/message-circle';
import { type MouseEvent, memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ChatSessionSummary } from '../../chat/chat-sidebar.ts';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { classNames } from '../../ui/class-names.ts';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import styles from './session-row.module.css';

type SessionKind = 'chat' | 'listening' | 'routine';

export function sidebarSessionKind({ chatType }: ChatSessionSummary): SessionKind {
  if (chatType === 'routine_chat') return 'routine';
  return chatType === 'listening_chat' ? 'listening' : 'chat';
}

export interface SidebarSessionRowProps {
  session: ChatSessionSummary;
  active: boolean;
  /** The Tab key stops here. */
  isTabStop: boolean;
  /** The glyph of its routine, once that is known. */
  routineIcon?: string | undefined;
  /** Its routine is paused. */
  paused: boolean;
  onOpen(session: ChatSessionSummary): void;
  /** Opens the row's menu, if it has one: at the pointer, or under the button that was clicked. */
  onContextMenu?: (event: MouseEvent, session: ChatSessionSummary) => void;
}

/** One chat in the sidebar. A list may have a thousand, so only those that have changed are drawn again. */
export const SidebarSessionRow = memo(function SidebarSessionRow({
  session,
  active,
  isTabStop,
  routineIcon = '',
  paused,
  onOpen,
  onContextMenu,
}: SidebarSessionRowProps) {
  const { t } = useTranslation();
  const { chatId, chatType, routine, unread, responding } = session;
  const kind = sidebarSessionKind(session);
  const title = (kind === 'routine' ? routine?.name : session.title.trim()) || t('chat.session.untitled');

  const name = () => {
    if (responding) return t('chat.session.respondingLabel', { title });
    return unread ? t('chat.session.unreadLabel', { title }) : title;
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the button at the row's end opens the same menu
    <div className={styles.session} onContextMenu={onContextMenu && ((event) => onContextMenu(event, session))}>
      <button
        type="button"
        className={styles.row}
        tabIndex={isTabStop ? 0 : -1}
        data-active={active}
        data-has-status={responding || unread}
        data-chat-session-id={chatId}
        data-chat-session-type={chatType}
        data-routine-id={kind === 'routine' ? routine?.id : undefined}
        aria-label={name()}
        aria-current={active ? 'page' : undefined}
        onClick={() => onOpen(session)}
      >
        <span className={styles.mark} data-kind={kind} data-paused={paused || undefined}>
          {kind === 'routine' && <SidekickIcon icon={routineIcon} iconUrl={routine?.iconUrl} size={18} paused={paused} />}
          {kind === 'listening' && <AudioLines {...iconStroke(16)} aria-hidden />}
          {kind === 'chat' && <MessageCircle {...iconStroke(16)} aria-hidden />}
        </span>
        <span className={styles.title} dir="auto" data-unread={unread || undefined}>
          {title}
        </span>
        <span className={styles.status}>{responding ? <Spinner size={12} /> : unread && <span className={styles.unread} />}</span>
      </button>
      {onContextMenu && (
        <IconButton
          label={t('common.more')}
          variant="ghost"
          size="xs"
          className={classNames(styles.more, 'zelu-tooltip')}
          tabIndex={isTabStop ? 0 : -1}
          data-shell-part="chat-session-more"
          onClick={(event) => onContextMenu(event, session)}
        >
          <Ellipsis {...iconStroke(16)} aria-hidden />
          <Tooltip label={t('common.more')} topLayer />
        </IconButton>
      )}
    </div>
  );
});
