import { type ReactNode, useLayoutEffect, useRef } from 'react';
import type { FloatingWindowPart } from '../../common/pill.ts';
import styles from './floating-window.module.css';

const MENU_RADIUS = 12;

export interface PillMenuProps {
  /** Told where the menu stands, and when it has gone. Give a function that stays the same. */
  onPartChange: (part: FloatingWindowPart | undefined) => void;
  children: ReactNode;
}

/** An open menu below the controls. The window takes the mouse there only once it knows of it. */
export function PillMenu({ onPartChange, children }: PillMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { left, top, right, bottom } = menu.current?.getBoundingClientRect() ?? new DOMRect();
    const [x, y] = [Math.floor(left), Math.floor(top)];
    const [width, height] = [Math.ceil(right) - x, Math.ceil(bottom) - y];
    if (width > 0 && height > 0) onPartChange({ x, y, width, height, cornerRadius: MENU_RADIUS });
    return () => onPartChange(undefined);
  }, [onPartChange]);
  return (
    <div ref={menu} className={styles.menuPlace} data-pill-menu="true">
      {children}
    </div>
  );
}
