import ListFilter from 'lucide-react/icons/list-filter';
import Pencil from 'lucide-react/icons/pencil';
import SquarePen from 'lucide-react/icons/square-pen';
import Trash from 'lucide-react/icons/trash-2';
import { type FocusEvent, type KeyboardEvent, type MouseEvent, useCallback, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChatSessionActions } from '../../chat/chat-session-actions.ts';
import { type ChatSessionSummary, isUnreadOrRespondingChat, useChatSidebar } from '../../chat/chat-sidebar.ts';
import { useRoutineRowMenu } from '../../routines/use-routine-row-menu.ts';
import { cyclicTarget } from '../../ui/controls/arrow-keys.ts';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import type { ContextMenuItem } from '../../ui/menus/context-menu.tsx';
import { useLatest } from '../../use-latest.ts';
import { shortcutLabel } from '../../workspace/navigation/shortcut-keys.ts';
import type { RouteDetailTarget } from '../../workspace/navigation/targets.ts';
import styles from './recent-chats.module.css';
import { useRoutinesById } from './routine-avatars.tsx';
import { SidebarSessionRow, sidebarSessionKind } from './session-row.tsx';

const NOTHING_OPENED: ReadonlySet<number> = new Set();

/** The chats to list: all, or only those that wait for the user. */
export function useVisibleSessions() {
  const { sessions } = useChatSidebar().chatList;
  const [unreadOnly, setUnreadOnly] = useState(false);
  /**
   * Unread chats that were opened here. They count as read now, but stay in the filtered list until the filter is switched,
   * so that no row vanishes under the pointer.
   */
  const [opened, setOpened] = useState(NOTHING_OPENED);
  return {
    unreadOnly,
    visible: unreadOnly ? sessions.filter((session) => opened.has(session.chatId) || isUnreadOrRespondingChat(session)) : sessions,
    toggleUnreadOnly() {
      setUnreadOnly(!unreadOnly);
      setOpened(NOTHING_OPENED);
    },
    keep: useCallback((chatId: number) => setOpened((ids) => new Set(ids).add(chatId)), []),
  };
}

export interface RecentChatsProps extends ReturnType<typeof useVisibleSessions> {
  platform: string;
  /** The chat page is the active one. */
  isChatActive: boolean;
  onOpenChat(target: RouteDetailTarget): void;
  onNewChat(): void;
  onOpenMenu(event: MouseEvent, items: readonly ContextMenuItem[]): void;
}

export function RecentChats({
  platform,
  isChatActive,
  unreadOnly,
  visible,
  toggleUnreadOnly,
  keep,
  onOpenChat,
  onNewChat,
  onOpenMenu,
}: RecentChatsProps) {
  const { t } = useTranslation();
  const { selectedChatId, chatList } = useChatSidebar();
  const hasRoutineChats = chatList.sessions.some((session) => sidebarSessionKind(session) === 'routine');
  const routines = useRoutinesById(hasRoutineChats);
  const routineMenu = useRoutineRowMenu(hasRoutineChats);
  const { tabStop, ...keys } = useTabStop(visible, selectedChatId);
  const { requestRename, requestDelete } = useChatSessionActions({ selectedChatId, onDeletedSelected: onNewChat });

  const open = useCallback(
    ({ chatId, chatType }: ChatSessionSummary) => {
      keep(chatId);
      onOpenChat({ routeId: 'chat', chatId, chatType });
    },
    [keep, onOpenChat],
  );
  const menuOf = useCallback(
    (session: ChatSessionSummary): ContextMenuItem[] => {
      const { routine } = session;
      const routineItems = sidebarSessionKind(session) === 'routine' ? routineMenu(routine?.id, routine?.capabilities) : undefined;
      // The chat of a deleted routine is one like any other.
      return (
        routineItems ?? [
          { label: t('chat.session.rename.action'), icon: Pencil, onClick: () => requestRename(session) },
          { label: t('common.delete'), icon: Trash, danger: true, onClick: () => requestDelete(session) },
        ]
      );
    },
    [t, routineMenu, requestRename, requestDelete],
  );
  // It stays the same when routines change, so that the rows needn't be drawn again.
  const latestMenu = useLatest({ onOpenMenu, menuOf });
  const openMenu = useCallback(
    (event: MouseEvent, session: ChatSessionSummary) => latestMenu.current.onOpenMenu(event, latestMenu.current.menuOf(session)),
    [latestMenu],
  );

  return (
    <section>
      <header className={styles.header}>
        <h2>{t('chat.session.recent')}</h2>
        <IconButton
          label={t('chat.session.filterUnread')}
          variant="ghost"
          size="xs"
          className="zelu-tooltip"
          data-shell-part="chat-session-unread-filter"
          data-active={unreadOnly}
          aria-pressed={unreadOnly}
          onClick={toggleUnreadOnly}
        >
          <ListFilter {...iconStroke(16)} aria-hidden />
          <Tooltip label={t('chat.session.filterUnread')} />
        </IconButton>
        <IconButton
          label={t('chat.session.new')}
          variant="ghost"
          size="xs"
          className="zelu-tooltip"
          data-shell-part="chat-session-new"
          onClick={onNewChat}
        >
          <SquarePen {...iconStroke(16)} aria-hidden />
          <Tooltip label={t('chat.session.new')} shortcut={shortcutLabel(platform, 'N')} />
        </IconButton>
      </header>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form */}
      <div role="group" aria-label={t('chat.session.list')} data-shell-part="chat-session-list" {...keys}>
        {visible.map((session) => (
          <SidebarSessionRow
            key={session.chatId}
            session={session}
            active={isChatActive && session.chatId === selectedChatId}
            isTabStop={session.chatId === tabStop}
            routineIcon={routines.get(session.routine?.id ?? '')?.icon}
            paused={routines.get(session.routine?.id ?? '')?.status === 'paused'}
            onOpen={open}
            onContextMenu={sidebarSessionKind(session) !== 'routine' || menuOf(session).length > 0 ? openMenu : undefined}
          />
        ))}
        {unreadOnly && visible.length === 0 && (
          <p className={styles.empty} data-shell-part="chat-session-empty">
            {t('chat.session.filterEmpty')}
          </p>
        )}
      </div>
    </section>
  );
}

const ROW = '[data-chat-session-id]';

/** The Tab key stops at one chat, however many there are. Arrow keys lead to the others. */
function useTabStop(visible: readonly ChatSessionSummary[], selectedChatId: number | null) {
  const [focused, setFocused] = useState<number | null>(null);
  const stop = [focused, selectedChatId].find((id) => visible.some(({ chatId }) => chatId === id));
  const rowOf = (target: EventTarget) => (target as Element).parentElement?.querySelector<HTMLElement>(ROW);
  return {
    tabStop: stop ?? visible[0]?.chatId,
    onFocus: ({ target }: FocusEvent) => setFocused(Number(rowOf(target)?.dataset.chatSessionId)),
    onKeyDown(event: KeyboardEvent) {
      const rows = [...event.currentTarget.querySelectorAll<HTMLElement>(ROW)];
      const target = cyclicTarget(event.key, rows.indexOf(rowOf(event.target) as HTMLElement), rows.length);
      if (target === undefined) return;
      event.preventDefault();
      rows[target]?.focus();
    },
  };
}

/** Tells whether an unread chat waits, which the hidden sidebar's button shows. */
export function useUnreadReport(onHasUpdatesChange: (hasUpdates: boolean) => void): void {
  const hasUpdates = useChatSidebar().chatList.sessions.some(({ unread }) => unread);
  useEffect(() => onHasUpdatesChange(hasUpdates), [hasUpdates, onHasUpdatesChange]);
}
