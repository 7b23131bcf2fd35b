import PanelLeft from 'lucide-react/icons/panel-left';
import type { MouseEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { classNames } from '../ui/class-names.ts';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Tooltip } from '../ui/controls/tooltip.tsx';
import { shortcutLabel } from '../workspace/navigation/shortcut-keys.ts';
import { usePressActivation } from './press-activation.ts';
import styles from './top-strip.module.css';

export interface TopStripProps {
  platform: string;
  /** There is no docked sidebar. */
  collapsed: boolean;
  /** Something new waits in the sidebar that doesn't show. */
  sidebarHasUpdates?: boolean;
  onDoubleClick(event: MouseEvent): void;
  onToggleSidebar(): void;
  onSidebarToggleHoverStart(): void;
  onSidebarToggleHoverEnd(): void;
}

/** The bar at the window's upper left. Its button keeps its place whatever the sidebar does. */
export function TopStrip({
  platform,
  collapsed,
  sidebarHasUpdates = false,
  onDoubleClick,
  onToggleSidebar,
  onSidebarToggleHoverStart,
  onSidebarToggleHoverEnd,
}: TopStripProps) {
  const { t } = useTranslation();
  const activation = usePressActivation(onToggleSidebar);
  const state = { 'data-platform': platform, 'data-collapsed': collapsed };
  return (
    <header
      role="toolbar"
      className={styles.strip}
      data-shell-part="top-strip"
      data-app-region="drag"
      aria-label={t('menu.tabs.app')}
      onDoubleClick={onDoubleClick}
      {...state}
    >
      <div className={styles.lead} {...state}>
        <button
          type="button"
          className={classNames(styles.toggle, 'zelu-tooltip')}
          data-shell-part="sidebar-toggle"
          data-has-updates={sidebarHasUpdates || undefined}
          aria-label={t(sidebarHasUpdates ? 'menu.view.toggleSidebarWithUpdates' : 'menu.view.toggleSidebar')}
          aria-pressed={collapsed}
          onPointerEnter={onSidebarToggleHoverStart}
          onPointerLeave={onSidebarToggleHoverEnd}
          {...activation}
        >
          <PanelLeft {...iconStroke(16)} aria-hidden />
          {sidebarHasUpdates && <span className={styles.updates} />}
          <Tooltip label={t('menu.view.toggleSidebar')} shortcut={shortcutLabel(platform, 'B')} />
        </button>
      </div>
    </header>
  );
}
