import { Fragment, type KeyboardEvent, type ReactNode } from 'react';
import { classNames } from '../class-names.ts';
import { useHiddenEdges } from '../hidden-edges.ts';
import { cyclicTarget, focusButton } from './arrow-keys.ts';
import styles from './segmented-tabs.module.css';

export interface SegmentedTab<Id extends string> {
  readonly id: Id;
  readonly label: ReactNode;
  readonly icon?: ReactNode;
  readonly count?: number | string;
}

export interface SegmentedTabsProps<Id extends string> {
  tabs: readonly SegmentedTab<Id>[];
  activeId: Id | undefined;
  label: string;
  /** "tablist" for tabs that switch panels, "group" for filters. */
  semantics?: 'group' | 'tablist';
  /** One tab stop for the whole tab list; arrow keys move and choose. */
  rovingFocus?: boolean;
  dividerAfterId?: Id;
  size?: 'md' | 'sm';
  appearance?: 'flat' | 'outlined' | 'underline';
  countAppearance?: 'chip' | 'plain';
  scrollable?: boolean;
  /** Ties each tab to its panel: "<prefix>-tab-<id>" and "<prefix>-tabpanel-<id>". */
  idPrefix?: string;
  className?: string;
  /** Also called for the tab that is active already. */
  onChange(id: Id): void;
}

export function SegmentedTabs<Id extends string>({
  tabs,
  activeId,
  label,
  semantics = 'group',
  rovingFocus = false,
  dividerAfterId,
  size = 'md',
  appearance = 'flat',
  countAppearance = 'chip',
  scrollable = false,
  idPrefix,
  className,
  onChange,
}: SegmentedTabsProps<Id>) {
  const { ref, edges, onScroll } = useHiddenEdges<HTMLDivElement>('x', scrollable && tabs);
  const isTabList = semantics === 'tablist';
  const isRoving = isTabList && rovingFocus;

  const onKeyDown = (event: KeyboardEvent<HTMLElement>, index: number) => {
    const target = cyclicTarget(event.key, index, tabs.length);
    const tab = target === undefined ? undefined : tabs[target];
    if (target === undefined || !tab) return;
    event.preventDefault();
    onChange(tab.id);
    focusButton(event.currentTarget.parentElement, target);
  };

  const tabAttributes = (id: Id) => {
    const isActive = id === activeId;
    return {
      'data-active': isActive,
      id: idPrefix && `${idPrefix}-tab-${id}`,
      ...(isTabList
        ? { role: 'tab', 'aria-selected': isActive, 'aria-controls': idPrefix && `${idPrefix}-tabpanel-${id}` }
        : { 'aria-pressed': isActive }),
      ...(isRoving && { tabIndex: isActive ? 0 : -1 }),
    };
  };

  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: Both roles take a name.
    <div
      ref={scrollable ? ref : undefined}
      role={semantics}
      aria-label={label}
      className={classNames(styles.tabs, size === 'sm' ? styles.small : undefined, className)}
      data-appearance={appearance}
      data-count-appearance={countAppearance}
      data-scrollable={scrollable || undefined}
      data-hidden-left={(scrollable && edges.start) || undefined}
      data-hidden-right={(scrollable && edges.end) || undefined}
      onScroll={scrollable ? onScroll : undefined}
    >
      {tabs.map(({ id, label: text, icon, count }, index) => (
        <Fragment key={id}>
          <button
            type="button"
            {...tabAttributes(id)}
            onClick={() => onChange(id)}
            onKeyDown={isRoving ? (event) => onKeyDown(event, index) : undefined}
          >
            {icon && (
              <span aria-hidden className={styles.icon}>
                {icon}
              </span>
            )}
            {text}
            {count !== undefined && <span className={styles.count}>{count}</span>}
          </button>
          {id === dividerAfterId && <span aria-hidden className={styles.divider} />}
        </Fragment>
      ))}
    </div>
  );
}
