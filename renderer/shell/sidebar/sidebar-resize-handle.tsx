import { useTranslation } from 'react-i18next';
import { Separator } from '../../workspace/separator.tsx';
import styles from './sidebar-resize-handle.module.css';
import { SIDEBAR_MIN_WIDTH } from './sidebar-width.ts';

export interface SidebarResizeHandleProps {
  width: number;
  maxWidth: number;
  resizing: boolean;
  onResizingChange(resizing: boolean): void;
  onResize(width: number): void;
  onReset(): void;
}

/** The edge between the docked sidebar and the page. */
export function SidebarResizeHandle({ width, maxWidth, resizing, onResizingChange, onResize, onReset }: SidebarResizeHandleProps) {
  const { t } = useTranslation();
  return (
    <Separator
      label={t('navigation.aria.resizeSidebar')}
      className={styles.handle}
      data-shell-part="sidebar-resize-handle"
      data-resizing={resizing || undefined}
      column="left"
      width={width}
      minWidth={SIDEBAR_MIN_WIDTH}
      maxWidth={maxWidth}
      widthFrom={(start) => (clientX) => width + clientX - start}
      onResizingChange={onResizingChange}
      onResize={onResize}
      onReset={onReset}
    />
  );
}
