import Search from 'lucide-react/icons/search';
import { type MouseEvent, type RefObject, useCallback, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useChatSidebar } from '../../chat/chat-sidebar.ts';
import { SidebarListeningControl } from '../../listening/sidebar-listening-control.tsx';
import type { OpenListening } from '../../listening/use-sidebar-listening-control.ts';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import { useHiddenEdges } from '../../ui/hidden-edges.ts';
import { useContextMenu } from '../../ui/menus/context-menu.tsx';
import { shortcutLabel } from '../../workspace/navigation/shortcut-keys.ts';
import type { WorkspaceOpenTarget, WorkspaceRouteId } from '../../workspace/navigation/targets.ts';
import { SidebarAccountMenu, type SidebarAccountMenuProps } from './account-menu.tsx';
import { KeepAwakeButton } from './keep-awake.tsx';
import { NavigationTree } from './navigation-tree.tsx';
import { useNewChatShortcut } from './new-chat-shortcut.ts';
import styles from './primary-sidebar.module.css';
import { RecentChats, useUnreadReport, useVisibleSessions } from './recent-chats.tsx';
import { UpdateBadge } from './update-badge.tsx';

/** At this distance from the end of the list, older chats are loaded. */
const LOAD_MORE_DISTANCE_PX = 32;

export interface PrimarySidebarProps extends Omit<SidebarAccountMenuProps, 'settingsShortcut'> {
  platform: string;
  /** There is no room for it beside the page, or the user has hidden it. */
  collapsed: boolean;
  /** It can't be seen at all. */
  sidebarHidden: boolean;
  /** It lies over the page for a while. */
  peek: boolean;
  /** The route of the active tab, whatever page lies on top of it. */
  activeRouteId: WorkspaceRouteId;
  memoryExpanded: boolean;
  shortcutModifierDown: boolean;
  sidebarRef: RefObject<HTMLElement | null>;
  onToggleMemoryExpanded(): void;
  onPeekPointerEnter(): void;
  onPeekPointerLeave(): void;
  /** Give a function that stays the same. */
  onHasUpdatesChange: (hasUpdates: boolean) => void;
  /** Give a function that stays the same, or all chats are drawn again. */
  onOpenTab: (target: WorkspaceOpenTarget) => void;
  onOpenListening: OpenListening;
  onOpenGlobalSearch(): void;
}

/** The places of the workspace, the latest chats and the account. */
export function PrimarySidebar({
  platform,
  collapsed,
  sidebarHidden,
  peek,
  activeRouteId,
  memoryExpanded,
  shortcutModifierDown,
  sidebarRef,
  onToggleMemoryExpanded,
  onPeekPointerEnter,
  onPeekPointerLeave,
  onHasUpdatesChange,
  onOpenTab,
  onOpenListening,
  onOpenGlobalSearch,
  ...account
}: PrimarySidebarProps) {
  const { t } = useTranslation();
  const sessions = useVisibleSessions();
  const menu = useContextMenu();
  const scroller = useSessionScroller(sessions.visible.length, sessions.unreadOnly);
  const openNewChat = useCallback(() => onOpenTab('chat'), [onOpenTab]);
  useNewChatShortcut(platform, openNewChat);
  useUnreadReport(onHasUpdatesChange);

  return (
    <aside
      ref={sidebarRef}
      className={styles.sidebar}
      aria-label={t('navigation.aria.primarySidebar')}
      data-shell-part="primary-sidebar"
      data-platform={platform}
      data-collapsed={collapsed}
      data-peek={peek || undefined}
      inert={sidebarHidden}
      onMouseDown={leaveFocusToPage}
      onPointerEnter={peek ? onPeekPointerEnter : undefined}
      onPointerLeave={peek ? onPeekPointerLeave : undefined}
    >
      <div className={styles.surface} data-shell-part="sidebar-surface">
        <div className={styles.tools} data-shell-part="sidebar-tools">
          <IconButton
            label={t('navigation.globalSearch.label')}
            variant="ghost"
            size="sm"
            className="zelu-tooltip"
            data-toolbar
            data-shell-part="sidebar-search-button"
            onClick={onOpenGlobalSearch}
          >
            <Search {...iconStroke(16)} aria-hidden />
            <Tooltip label={t('navigation.globalSearch.label')} shortcut={shortcutLabel(platform, 'K')} />
          </IconButton>
          <KeepAwakeButton />
        </div>
        <SidebarListeningControl onOpenListening={onOpenListening} />
        <nav
          ref={scroller.ref}
          className={styles.scroller}
          aria-label={t('navigation.aria.main')}
          data-shell-part="primary-nav"
          data-fade-top={scroller.edges.start ? '' : undefined}
          data-fade-bottom={scroller.edges.end ? '' : undefined}
          data-app-region-viewport="true"
          onScroll={scroller.onScroll}
        >
          <NavigationTree
            platform={platform}
            activeRouteId={activeRouteId}
            memoryExpanded={memoryExpanded}
            showShortcuts={shortcutModifierDown && !sidebarHidden}
            onToggleMemoryExpanded={onToggleMemoryExpanded}
            onOpen={onOpenTab}
          />
          <RecentChats
            {...sessions}
            platform={platform}
            isChatActive={activeRouteId === 'chat'}
            onOpenChat={onOpenTab}
            onNewChat={openNewChat}
            onOpenMenu={menu.open}
          />
        </nav>
        <footer className={styles.footer} data-shell-part="sidebar-footer">
          <SidebarAccountMenu {...account} settingsShortcut={shortcutLabel(platform, ',')} />
          <UpdateBadge />
        </footer>
      </div>
      {menu.node}
    </aside>
  );
}

/** A press with the pointer leaves the focus in the page: the next space belongs to the user's text, not to the button that was pressed. */
function leaveFocusToPage(event: MouseEvent): void {
  const { activeElement } = document;
  const isHere = activeElement instanceof HTMLElement && event.currentTarget.contains(activeElement);
  const opensPage = event.button === 0 && (event.target as Element).closest('[data-route-id], [data-chat-session-id]') !== null;
  // The button that already has the focus keeps it: a menu that opens now gives the focus back to it.
  if (isHere && !opensPage) return;
  event.preventDefault();
  if (isHere) activeElement.blur();
}

/** Scrolls through places and chats, and asks for older chats in time. */
function useSessionScroller(length: number, unreadOnly: boolean) {
  const { loadMore, sessions } = useChatSidebar().chatList;
  const { ref, edges, onScroll } = useHiddenEdges<HTMLElement>('y', length);
  const askedAt = useRef(0);

  // When all chats fit into a tall window, the user can't scroll to load more, so they are loaded without that.
  useEffect(() => {
    const isFilled = !ref.current || ref.current.scrollHeight > ref.current.clientHeight;
    if (isFilled || unreadOnly || edges.end || sessions.length === askedAt.current) return;
    askedAt.current = sessions.length;
    loadMore();
  }, [ref, edges.end, unreadOnly, sessions.length, loadMore]);

  return {
    ref,
    edges,
    onScroll() {
      onScroll();
      const { scrollHeight, scrollTop, clientHeight } = ref.current as HTMLElement;
      if (scrollHeight - scrollTop - clientHeight <= LOAD_MORE_DISTANCE_PX) loadMore();
    },
  };
}
