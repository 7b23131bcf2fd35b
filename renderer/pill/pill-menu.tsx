import { type ReactNode, useEffectEvent, useLayoutEffect, useRef } from 'react';
import type { FloatingWindowPart } from '../../common/pill.ts';
import { useRevealMenu } from '../listening/use-reveal-menu.ts';
import styles from './floating-window.module.css';
import { floatingWindowRectOf } from './geometry.ts';

const MENU_RADIUS = 12;

/** The controls move when the pill expands. What comes under a resting pointer that way isn't pointed at. */
export function usePillMenu(expanded: boolean) {
  const menu = useRevealMenu();
  const close = useEffectEvent(menu.close);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the controls move with it.
  useLayoutEffect(() => close(), [expanded]);
  const { onPointerEnter: _, onPointerOver, ...others } = menu.containerProps;
  return { ...menu, containerProps: { ...others, onPointerMove: onPointerOver, ...(menu.open && { onPointerOver }) } };
}

export interface PillMenuProps {
  /** Told where the menu stands, and when it has gone. Give a function that stays the same. */
  onPartChange: (part: FloatingWindowPart | undefined) => void;
  children: ReactNode;
}

/** An open menu below the controls. The window takes the mouse there only once it knows of it. */
export function PillMenu({ onPartChange, children }: PillMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const element = menu.current;
    if (!element) return;
    const measure = () => {
      const place = floatingWindowRectOf(element);
      if (place.width > 0 && place.height > 0) onPartChange({ ...place, cornerRadius: MENU_RADIUS });
    };
    measure();
    // Its rows change with what they do.
    const size = new ResizeObserver(measure);
    size.observe(element);
    return () => {
      size.disconnect();
      onPartChange(undefined);
    };
  }, [onPartChange]);
  return (
    <div ref={menu} className={styles.menuPlace} data-pill-menu="true">
      {children}
    </div>
  );
}
