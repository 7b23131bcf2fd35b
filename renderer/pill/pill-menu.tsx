import { type ReactNode, useEffectEvent, useLayoutEffect, useRef } from 'react';
import type { FloatingWindowGrowth, FloatingWindowPart } from '../../common/pill.ts';
import { useRevealMenu } from '../listening/use-reveal-menu.ts';
import styles from './floating-window.module.css';
import { floatingWindowRectOf } from './geometry.ts';

const MENU_RADIUS = 12;

/** What the menus of the strip have in common: they open at the same place. */
export interface PillMenus {
  /** The pill can be seen, and stands still. */
  readonly mayOpen: boolean;
  readonly expanded: boolean;
  readonly growth: FloatingWindowGrowth;
  /** The menu that the pointer or the focus came to last. Only this one shows. */
  readonly front: string | undefined;
  readonly toFront: (menu: string) => void;
}

/**
 * Opens a menu of the strip by pointer or focus. A button that only moves under a resting pointer, as when the pill expands,
 * opens nothing.
 */
export function usePillMenu(name: string, { mayOpen, expanded, front, toFront }: PillMenus) {
  const menu = useRevealMenu();
  const close = useEffectEvent(menu.close);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the controls move with it.
  useLayoutEffect(() => close(), [expanded]);
  const { onPointerEnter: _, onPointerOver, onFocusCapture, ...others } = menu.containerProps;
  const containerProps = {
    ...others,
    onPointerMove() {
      toFront(name);
      onPointerOver();
    },
    ...(menu.open && { onPointerOver }),
    onFocusCapture() {
      toFront(name);
      onFocusCapture();
    },
  };
  return { ...menu, open: menu.open && mayOpen && front === name, containerProps };
}

export interface PillMenuProps {
  /** Told where the menu stands, and when it has gone. Give a function that stays the same. */
  onPartChange: (part: FloatingWindowPart | undefined) => void;
  /** The menu has another place when it changes. */
  growth: FloatingWindowGrowth;
  children: ReactNode;
}

/** An open menu beside the controls. The window takes the mouse there only once it knows of it. */
export function PillMenu({ onPartChange, growth, children }: PillMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: its place depends on the growth.
  useLayoutEffect(() => {
    const element = menu.current;
    if (!element) return;
    const measure = () => {
      const place = floatingWindowRectOf(element);
      if (place.width > 0 && place.height > 0) onPartChange({ ...place, cornerRadius: MENU_RADIUS });
    };
    measure();
    // The menu's size changes with its rows.
    const size = new ResizeObserver(measure);
    size.observe(element);
    return () => {
      size.disconnect();
      onPartChange(undefined);
    };
  }, [onPartChange, growth]);
  return (
    <div ref={menu} className={styles.menuPlace} data-pill-menu="true">
      {children}
    </div>
  );
}
