import type { LucideProps } from 'lucide-react';
import { DropdownMenu as Menu } from 'radix-ui';
import {
  type ComponentProps,
  type ComponentType,
  memo,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { durationMs } from '../../../common/motion.ts';
import { classNames } from '../class-names.ts';
import { firstTabbable } from '../first-tabbable.ts';
import { isByKey } from '../move-focus.ts';
import { prefersReducedMotion } from '../reduced-motion.ts';
import styles from './menu.module.css';
import { DropdownMenuRow, subMenuMark } from './menu-row.tsx';
import { enterByKey, panelProps, RunCommand, useSubMenu } from './use-menu.ts';

/** Zelu's own menu in place of the system's: at the pointer, at a point, or under the button that was clicked. */

interface ContextRow {
  readonly label: string;
  readonly icon?: ComponentType<LucideProps>;
}

export type ContextMenuItem =
  | { readonly divider: true }
  /** Puts its content in the place of the rows. */
  | (ContextRow & { readonly content: ReactNode })
  | (ContextRow & {
      readonly items?: readonly ContextMenuItem[];
      readonly onClick?: () => void;
      readonly danger?: boolean;
      readonly disabled?: boolean;
    });

interface Point {
  readonly x: number;
  readonly y: number;
}

/** The part of a mouse event, the page's or the framework's, that says where a menu is wanted. */
type MenuEvent = Pick<MouseEvent, 'type' | 'detail' | 'currentTarget' | 'clientX' | 'clientY' | 'preventDefault'>;

interface ShownMenu extends Point {
  readonly key: number;
  readonly items: readonly ContextMenuItem[];
  /** The button that the menu belongs to. */
  readonly trigger: HTMLButtonElement | null;
  /** Where that button was; without it the menu stands at a point. */
  readonly buttonBounds: DOMRect | null;
  /** The button was pressed by a key, or a key has asked for the menu. */
  readonly byKey: boolean;
  /** What had the focus before. */
  readonly origin: Element | null;
}

/** A leaving menu stays for its animation before another takes its place. */
const MENU_EXIT_ANIMATION_MS = durationMs('tooltip');

export function useContextMenu() {
  const [menu, setMenu] = useState<ShownMenu | null>(null);
  const [leaving, setLeaving] = useState(false);
  const held = useRef(false);
  const pending = useRef<ReturnType<typeof setTimeout>>(undefined);
  const lastKey = useRef(0);

  const show = useCallback((next: ShownMenu | null) => {
    held.current = next !== null;
    setMenu(next);
    setLeaving(false);
  }, []);

  const replace = useCallback(
    (next: ShownMenu | null) => {
      clearTimeout(pending.current);
      if (!held.current || prefersReducedMotion()) return show(next);
      setLeaving(true);
      pending.current = setTimeout(show, MENU_EXIT_ANIMATION_MS, next);
    },
    [show],
  );

  const open = useCallback(
    (event: MenuEvent, items: readonly ContextMenuItem[], point?: Point) => {
      event.preventDefault();
      const { currentTarget } = event;
      const trigger = event.type === 'click' && currentTarget instanceof HTMLButtonElement ? currentTarget : null;
      const buttonBounds = point ? null : (trigger?.getBoundingClientRect() ?? null);
      const { x, y } = buttonBounds ?? point ?? { x: event.clientX, y: event.clientY };
      const isEmpty = items.every((item) => 'divider' in item);
      const key = ++lastKey.current;
      // A key causes a click event as well. Its `detail` is 0, while a mouse's counts the clicks.
      const byKey = event.type === 'click' ? event.detail === 0 : isByKey();
      replace(isEmpty ? null : { key, x, y, items, trigger, buttonBounds, byKey, origin: document.activeElement });
    },
    [replace],
  );
  const close = useCallback(() => replace(null), [replace]);

  useEffect(
    () => () => {
      clearTimeout(pending.current);
      show(null);
    },
    [show],
  );

  return { open, close, node: menu && <MenuLayer key={menu.key} menu={menu} leaving={leaving} onClose={close} /> };
}

interface MenuLayerProps {
  menu: ShownMenu;
  leaving: boolean;
  onClose: () => void;
}

const MenuLayer = memo(function MenuLayer({ menu, leaving, onClose }: MenuLayerProps) {
  const { trigger, buttonBounds, origin } = menu;
  const [content, setContent] = useState<ReactNode>(null);
  const anchor = useRef<HTMLButtonElement>(null);
  const openedByKey = useRef(menu.byKey);
  useFollowedTrigger(anchor, buttonBounds && trigger);
  useTriggerMarks(leaving ? null : trigger);

  const returnFocus = () => {
    if (origin instanceof HTMLElement && origin.isConnected) origin.focus({ preventScroll: true });
  };
  return (
    <Menu.Root modal={false} open={!leaving} onOpenChange={(open) => !open && onClose()}>
      {/* Its place is one in the window, whatever moves around the caller. */}
      {createPortal(
        <Menu.Trigger
          ref={anchor}
          tabIndex={-1}
          aria-hidden
          style={{
            position: 'fixed',
            left: menu.x,
            top: menu.y,
            width: buttonBounds?.width ?? 1,
            height: buttonBounds?.height ?? 1,
            opacity: 0,
            pointerEvents: 'none',
          }}
        />,
        document.body,
      )}
      <Menu.Portal>
        <Menu.Content
          {...panelProps}
          className={styles.panel}
          align={buttonBounds ? 'end' : 'start'}
          sideOffset={buttonBounds ? 4 : 0}
          onFocus={enterByKey(openedByKey)}
          updatePositionStrategy={buttonBounds ? 'always' : 'optimized'}
          // The anchor is about to vanish, so it can't take the focus.
          onCloseAutoFocus={(event) => {
            event.preventDefault();
            if (document.activeElement === document.body) returnFocus();
          }}
        >
          <RunCommand
            value={(command) => {
              returnFocus();
              command();
            }}
          >
            {content ? (
              // Keeps key presses in a text field from the menu, which would use them to move between its rows.
              // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps events in
              <div ref={takeFocus} onKeyDown={(event) => event.stopPropagation()}>
                {content}
              </div>
            ) : (
              <ContextRows items={menu.items} onShowContent={setContent} />
            )}
          </RunCommand>
        </Menu.Content>
      </Menu.Portal>
    </Menu.Root>
  );
});

/** The chosen row had the focus and is gone: without this, nothing in the menu would hear the next keys. */
function takeFocus(content: HTMLElement | null): void {
  if (content) (firstTabbable(content) ?? content.parentElement)?.focus();
}

/** Keeps the anchor on a button that moves, such as one in a scrolling list. */
function useFollowedTrigger(anchor: { current: HTMLElement | null }, trigger: HTMLElement | null): void {
  useLayoutEffect(() => {
    if (!trigger) return;
    const follow = () => {
      if (anchor.current && trigger.isConnected) {
        const { left, top, width, height } = trigger.getBoundingClientRect();
        Object.assign(anchor.current.style, { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` });
      }
      frame = requestAnimationFrame(follow);
    };
    let frame = requestAnimationFrame(follow);
    return () => cancelAnimationFrame(frame);
  }, [anchor, trigger]);
}

/** Lets styles and screen readers see which button's menu is open. */
function useTriggerMarks(trigger: HTMLElement | null): void {
  useLayoutEffect(() => {
    if (!trigger) return;
    const expanded = trigger.getAttribute('aria-expanded');
    trigger.setAttribute('data-context-menu-open', 'true');
    trigger.setAttribute('aria-expanded', 'true');
    return () => {
      trigger.removeAttribute('data-context-menu-open');
      if (expanded === null) trigger.removeAttribute('aria-expanded');
      else trigger.setAttribute('aria-expanded', expanded);
    };
  }, [trigger]);
}

interface ContextRowsProps {
  items: readonly ContextMenuItem[];
  onShowContent: (content: ReactNode) => void;
}

function ContextRows({ items, onShowContent }: ContextRowsProps) {
  // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a shown menu never change
  return items.map((item, index) => <ContextItem key={index} item={item} onShowContent={onShowContent} />);
}

function ContextItem({ item, onShowContent }: { item: ContextMenuItem; onShowContent: (content: ReactNode) => void }) {
  const run = useContext(RunCommand);
  if ('divider' in item) return <Menu.Separator className={styles.separator} />;

  const { label, icon: Icon } = item;
  const indicator = Icon && <Icon size={16} aria-hidden />;
  if ('content' in item) {
    const showContent = (event: Event) => {
      event.preventDefault();
      onShowContent(item.content);
    };
    return (
      <Menu.Item className={styles.row} textValue={label} onSelect={showContent}>
        <DropdownMenuRow indicator={indicator} label={label} trailing={subMenuMark} />
      </Menu.Item>
    );
  }

  const { items = [], onClick, danger, disabled } = item;
  const row = { className: styles.row, textValue: label, disabled, 'data-tone': danger ? 'danger' : undefined };
  if (items.length === 0) {
    return (
      <Menu.Item {...row} onSelect={() => onClick && run(onClick)}>
        <DropdownMenuRow indicator={indicator} label={label} />
      </Menu.Item>
    );
  }
  return (
    <SubMenu row={row} label={<DropdownMenuRow indicator={indicator} label={label} trailing={subMenuMark} />}>
      <ContextRows items={items} onShowContent={onShowContent} />
    </SubMenu>
  );
}

interface SubMenuProps {
  row: ComponentProps<typeof Menu.SubTrigger>;
  label: ReactNode;
  children: ReactNode;
}

function SubMenu({ row, label, children }: SubMenuProps) {
  const menu = useSubMenu();
  return (
    <Menu.Sub {...menu.root}>
      <Menu.SubTrigger {...row} {...menu.trigger}>
        {label}
      </Menu.SubTrigger>
      <Menu.Portal>
        <Menu.SubContent {...menu.panel} className={classNames(styles.panel, styles.subPanel)} alignOffset={-4} sideOffset={2}>
          {children}
        </Menu.SubContent>
      </Menu.Portal>
    </Menu.Sub>
  );
}
