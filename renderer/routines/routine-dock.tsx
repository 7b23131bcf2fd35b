import type { CSSProperties, ReactNode } from 'react';
import { classNames } from '../ui/class-names.ts';
import { Tooltip } from '../ui/controls/tooltip.tsx';
import styles from './routine-dock.module.css';

export interface RoutineDockProps<Item> {
  items: readonly Item[];
  /** Ends the row, after as many of the others as there is room for. Without it, all are shown, closer together if need be. */
  moreItem?: Item | undefined;
  itemKey: (item: Item) => string;
  itemLabel: (item: Item) => string;
  renderItem: (item: Item, state: { readonly size: number }) => ReactNode;
  /** All sizes are in pixels. */
  maxWidth: number;
  itemSize: number;
  gap: number;
  onItemClick: (item: Item) => void;
  className?: string;
  'aria-label': string;
}

/** A row of round buttons, which say their names when they are pointed at. */
export function RoutineDock<Item>({
  items,
  moreItem,
  itemKey,
  itemLabel,
  renderItem,
  maxWidth,
  itemSize,
  gap,
  onItemClick,
  className,
  'aria-label': label,
}: RoutineDockProps<Item>) {
  const room = { itemSize, gap, maxWidth };
  const shown = moreItem === undefined ? items : [...items.slice(0, routineDockVisibleCount(items.length, room)), moreItem];
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
    <div
      role="group"
      aria-label={label}
      className={classNames(styles.dock, className)}
      style={{ '--dock-gap': `${routineDockGap(shown.length, room)}px` } as CSSProperties}
      data-routine-dock
    >
      {shown.map((item) => (
        <button
          key={itemKey(item)}
          type="button"
          className={classNames('zelu-tooltip', styles.item)}
          aria-label={itemLabel(item)}
          onClick={() => onItemClick(item)}
        >
          {renderItem(item, { size: itemSize })}
          <Tooltip label={itemLabel(item)} />
        </button>
      ))}
    </div>
  );
}

interface Room {
  readonly itemSize: number;
  readonly gap: number;
  readonly maxWidth: number;
}

/** How many items fit before the one that ends the row. */
export const routineDockVisibleCount = (count: number, { itemSize, gap, maxWidth }: Room): number =>
  Math.max(0, Math.min(count, Math.floor((maxWidth - itemSize) / (itemSize + gap))));

/** The space between items: below zero they overlap, so that the row keeps its width. */
export function routineDockGap(count: number, { itemSize, gap, maxWidth }: Room): number {
  if (count < 2) return gap;
  return Math.min(gap, Math.max(4 - itemSize, (maxWidth - count * itemSize) / (count - 1)));
}
