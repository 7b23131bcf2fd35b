import { type CSSProperties, type ReactNode, type Ref, useCallback, useLayoutEffect, useMemo, useState } from 'react';
import { routineDockMotion } from '../../ui/choreographies.ts';
import { classNames } from '../../ui/class-names.ts';
import { DockController, type DockSprings } from './dock-controller.ts';
import { type DockEntry, routineDockEntries } from './dock-entries.ts';
import { routineDockVisibleCount } from './dock-layout.ts';
import styles from './routine-dock.module.css';

interface DockItemState {
  /** Among all that are drawn. */
  readonly index: number;
  readonly leaving: boolean;
  readonly focused: boolean;
  readonly size: number;
}

export interface RoutineDockProps<Item> {
  items: readonly Item[];
  /** Ends the row, after as many of the others as there is room for. Without it, all are shown, closer together if need be. */
  moreItem?: Item | undefined;
  /** Unique among the items. */
  itemKey: (item: Item) => string;
  itemLabel: (item: Item) => string;
  renderItem: (item: Item, state: DockItemState) => ReactNode;
  /** All sizes are in pixels. */
  maxWidth: number;
  itemSize?: number;
  gap?: number;
  /** So close the items may stand before one of them gives its place to the last. */
  minGap?: number;
  /** The scale of the item under the pointer. */
  magnification?: number;
  /** So many places away from it, items keep their size. */
  influence?: number;
  focusGap?: number;
  springs?: Partial<DockSprings>;
  /** Which end of the row flies first when the dock has moved. */
  flightLeader?: 'first' | 'last';
  /** Whether icons fade in and out, close up, and fly when the dock has moved. */
  animateLayout?: boolean;
  /** Without it, the icons are pictures. */
  onItemClick?: (item: Item, index: number) => void;
  className?: string;
  'aria-label'?: string;
}

/** A row of round icons that grow under the pointer and say their names. */
export function RoutineDock<Item>({
  items,
  moreItem,
  itemKey,
  itemLabel,
  renderItem,
  maxWidth,
  itemSize = 36,
  gap = 8,
  minGap = 4,
  magnification = 1.35,
  influence = 1.5,
  focusGap = 8,
  springs,
  flightLeader = 'first',
  animateLayout = true,
  onItemClick,
  className,
  'aria-label': label,
}: RoutineDockProps<Item>) {
  const live = useMemo(() => {
    const room = { itemSize, maxWidth, minGap: Math.min(minGap, gap) };
    const shown = moreItem === undefined ? items : [...items.slice(0, routineDockVisibleCount(items.length, room)), moreItem];
    return shown.map((item) => ({ key: itemKey(item), item }));
  }, [items, moreItem, itemKey, itemSize, maxWidth, minGap, gap]);
  const [entries, drop] = useEntries(live);
  const [focusKey, setFocusKey] = useState<string | null>(null);
  const [dock] = useState(() => new DockController({ onLeft: drop, onFocus: setFocusKey }));

  useLayoutEffect(() => {
    const keys = live.map(({ key }) => key);
    const geometry = { count: keys.length, itemSize, maxWidth, gap, magnification, influence, focusGap };
    const order = entries.map(({ key }) => key);
    dock.show({ keys, order, geometry, springs: { ...routineDockMotion, ...springs }, flightLeader }, animateLayout);
  });
  useRebasing(dock);

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
    <div
      ref={useCallback((element: HTMLElement | null) => dock.attach(element), [dock])}
      role="group"
      aria-label={label}
      className={classNames(styles.dock, className)}
      data-routine-dock
      onPointerEnter={() => dock.enter()}
      onPointerMove={({ clientX }) => dock.point(clientX)}
      onPointerLeave={() => dock.leave()}
    >
      {entries.map(({ key, item, leaving }, index) => {
        const place = live.findIndex((each) => each.key === key);
        const focused = key === focusKey;
        return (
          <DockIcon
            key={key}
            ref={(element) => dock.animator.attachItem(key, element)}
            label={leaving ? undefined : itemLabel(item)}
            focused={focused}
            // In a crowded row, a press must reach the icon that the label names.
            style={{ width: itemSize, height: itemSize, zIndex: entries.length - (focused ? 0 : index) }}
            onClick={onItemClick && (() => onItemClick(item, place))}
            onFocus={() => dock.focusByKeyboard(place)}
            onBlur={() => dock.focusByKeyboard(null)}
          >
            {renderItem(item, { index, leaving, focused, size: itemSize })}
          </DockIcon>
        );
      })}
      {entries.map(({ key, item }) => (
        <span
          key={key}
          ref={(element) => dock.animator.attachTooltip(key, element)}
          className={styles.tooltip}
          style={{ zIndex: entries.length + 1 }}
          aria-hidden
        >
          {itemLabel(item)}
        </span>
      ))}
    </div>
  );
}

interface DockIconProps {
  ref: Ref<HTMLElement>;
  /** Icons that leave have none. */
  label: string | undefined;
  focused: boolean;
  style: CSSProperties;
  onClick: (() => void) | undefined;
  onFocus: () => void;
  onBlur: () => void;
  children: ReactNode;
}

function DockIcon({ ref, label, focused, style, onClick, onFocus, onBlur, children }: DockIconProps) {
  const shared = { className: styles.item, style, 'data-focused': focused || undefined };
  const content = <span className={styles.content}>{children}</span>;
  if (label === undefined) {
    return (
      <span ref={ref} {...shared} aria-hidden data-leaving>
        {content}
      </span>
    );
  }
  if (!onClick) {
    return (
      <span ref={ref} {...shared} role="img" aria-label={label}>
        {content}
      </span>
    );
  }
  return (
    <button
      ref={ref as Ref<HTMLButtonElement>}
      {...shared}
      type="button"
      aria-label={label}
      onClick={onClick}
      onFocus={({ target }) => target.matches(':focus-visible') && onFocus()}
      onBlur={onBlur}
    >
      {content}
    </button>
  );
}

/** The icons to draw, and what drops one that has faded out. */
function useEntries<Item>(live: readonly Omit<DockEntry<Item>, 'leaving'>[]) {
  const [shown, setShown] = useState(() => ({ live, entries: routineDockEntries<Item>([], live) }));
  const drop = useCallback((left: string) => {
    setShown((last) => ({ ...last, entries: last.entries.filter(({ key, leaving }) => !(leaving && key === left)) }));
  }, []);
  if (shown.live === live) return [shown.entries, drop] as const;
  const entries = routineDockEntries(shown.entries, live);
  setShown({ live, entries });
  return [entries, drop] as const;
}

/** Where the page was scrolled or has another size, the icons move with the dock, and don't fly. */
function useRebasing(dock: DockController): void {
  useLayoutEffect(() => {
    const observer = new ResizeObserver(dock.rebase);
    for (let at = dock.parent; at; at = at.parentElement) observer.observe(at);
    const scrolling = { capture: true, passive: true };
    addEventListener('resize', dock.rebase);
    addEventListener('scroll', dock.rebase, scrolling);
    return () => {
      observer.disconnect();
      removeEventListener('resize', dock.rebase);
      removeEventListener('scroll', dock.rebase, scrolling);
      dock.animator.dispose();
    };
  }, [dock]);
}
