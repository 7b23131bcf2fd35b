import type { LucideProps } from 'lucide-react';
import ArrowUpRight from 'lucide-react/icons/arrow-up-right';
import { DropdownMenu as Menu } from 'radix-ui';
import { type ComponentType, Fragment, type ReactElement, type ReactNode, useContext } from 'react';
import { classNames } from '../class-names.ts';
import { iconStroke } from '../controls/icon-stroke.ts';
import styles from './menu.module.css';
import { DropdownMenuRow, subMenuMark } from './menu-row.tsx';
import { type MenuActivation, RunCommand, useMenu, useSubMenu } from './use-menu.ts';

type MenuAlign = 'start' | 'center' | 'end';
type MenuSize = 'sm' | 'md';

interface ActionRow {
  /** Identifies the row among its siblings. */
  readonly key: string;
  readonly label: string;
  readonly description?: string;
  readonly icon?: ComponentType<LucideProps>;
  /** Takes the icon's place. */
  readonly indicator?: ReactNode;
  readonly tone?: 'danger';
  readonly separatorBefore?: boolean;
  readonly disabled?: boolean;
}

export interface ActionCommand extends ActionRow {
  readonly items?: undefined;
  readonly onSelect: () => void;
  /** The command leaves the application. */
  readonly external?: boolean;
  readonly shortcut?: string;
  readonly trailingLabel?: string;
}

export interface ActionSubMenu extends ActionRow {
  readonly items: readonly ActionItem[];
  /** "end" lets the sub-menu grow upward from its row. */
  readonly submenuAlign?: 'start' | 'end';
}

export type ActionItem = ActionCommand | ActionSubMenu;

export interface ActionMenuProps {
  /** Names the menu. Without it, the button does. */
  label?: string;
  /** It must pass attributes, handlers and reference on to its element. */
  trigger: ReactElement;
  items: readonly ActionItem[];
  header?: ReactNode;
  /** Makes a row of the header that can be chosen. */
  onHeaderSelect?: () => void;
  /** Rows right under the header. */
  headerActions?: readonly ActionItem[];
  align?: MenuAlign;
  side?: 'top' | 'right' | 'bottom' | 'left';
  size?: MenuSize;
  sideOffset?: number;
  onOpenChange?: (open: boolean) => void;
  triggerActivation?: MenuActivation;
  contentClassName?: string;
}

/** A list of commands. */
export function ActionMenu({
  label,
  trigger,
  items,
  header,
  onHeaderSelect,
  headerActions = [],
  align = 'end',
  side = 'bottom',
  size = 'md',
  sideOffset = 7,
  onOpenChange,
  triggerActivation = 'pointerDown',
  contentClassName,
}: ActionMenuProps) {
  const menu = useMenu({ activation: triggerActivation, onOpenChange });
  return (
    <Menu.Root {...menu.root}>
      <Menu.Trigger asChild {...menu.trigger}>
        {trigger}
      </Menu.Trigger>
      <Menu.Portal>
        <Menu.Content
          {...menu.panel}
          {...(label && { 'aria-label': label, 'aria-labelledby': undefined })}
          className={classNames(styles.panel, contentClassName)}
          align={align}
          side={side}
          sideOffset={sideOffset}
          data-size={size}
          data-zelu-action-menu-content="true"
        >
          <RunCommand value={menu.run}>
            {header && onHeaderSelect && (
              <Menu.Item className={styles.header} data-action-key="header" onSelect={() => menu.run(onHeaderSelect)}>
                {header}
              </Menu.Item>
            )}
            {header && !onHeaderSelect && <Menu.Label className={styles.header}>{header}</Menu.Label>}
            {header && headerActions.length === 0 && <Menu.Separator className={styles.separator} />}
            <ActionRows items={headerActions} size={size} />
            <ActionRows items={items} size={size} />
          </RunCommand>
        </Menu.Content>
      </Menu.Portal>
    </Menu.Root>
  );
}

function ActionRows({ items, size }: { items: readonly ActionItem[]; size: MenuSize }) {
  return items.map((item) => (
    <Fragment key={item.key}>
      {item.separatorBefore && <Menu.Separator className={styles.separator} />}
      {item.items ? <SubMenuRow item={item} size={size} /> : <CommandRow item={item} />}
    </Fragment>
  ));
}

function SubMenuRow({ item, size }: { item: ActionSubMenu; size: MenuSize }) {
  const menu = useSubMenu();
  return (
    <Menu.Sub {...menu.root}>
      <Menu.SubTrigger {...rowProps(item)} {...menu.trigger}>
        <DropdownMenuRow indicator={leading(item)} label={item.label} trailing={subMenuMark} />
      </Menu.SubTrigger>
      <Menu.Portal>
        <Menu.SubContent
          {...menu.panel}
          className={classNames(styles.panel, styles.subPanel)}
          align={item.submenuAlign}
          alignOffset={-4}
          sideOffset={8}
          data-size={size}
          data-zelu-action-menu-content="true"
        >
          <ActionRows items={item.items} size={size} />
        </Menu.SubContent>
      </Menu.Portal>
    </Menu.Sub>
  );
}

function CommandRow({ item }: { item: ActionCommand }) {
  const run = useContext(RunCommand);
  return (
    <Menu.Item
      {...rowProps(item)}
      aria-label={item.trailingLabel ? `${item.label} ${item.trailingLabel}` : item.label}
      onSelect={() => run(item.onSelect)}
    >
      <DropdownMenuRow indicator={leading(item)} label={item.label} description={item.description} trailing={trailing(item)} />
    </Menu.Item>
  );
}

const rowProps = ({ key, label, tone, disabled }: ActionItem) => ({
  className: styles.row,
  textValue: label,
  disabled,
  'data-action-key': key,
  'data-tone': tone,
});

function leading({ indicator, icon: Icon }: ActionItem): ReactNode {
  return indicator ?? (Icon && <Icon {...iconStroke(14)} aria-hidden />);
}

function trailing({ external, shortcut, trailingLabel }: ActionCommand): ReactNode {
  if (external) return <ArrowUpRight {...iconStroke(14)} aria-hidden />;
  if (shortcut) return <kbd aria-hidden>{shortcut}</kbd>;
  return trailingLabel;
}
