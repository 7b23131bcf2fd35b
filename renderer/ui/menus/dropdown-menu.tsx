import Check from 'lucide-react/icons/check';
import ChevronDown from 'lucide-react/icons/chevron-down';
import { DropdownMenu as Menu } from 'radix-ui';
import type { ReactElement } from 'react';
import { classNames } from '../class-names.ts';
import { iconStroke } from '../controls/icon-stroke.ts';
import styles from './dropdown-menu.module.css';
import menuStyles from './menu.module.css';
import { DropdownMenuRow } from './menu-row.tsx';
import { type MenuActivation, useMenu } from './use-menu.ts';

export interface DropdownOption<Key extends string = string> {
  readonly key: Key;
  readonly label: string;
  readonly description?: string;
  readonly disabled?: boolean;
}

export interface DropdownMenuProps<Key extends string> {
  /** Names the choice. */
  label: string;
  /** The key of the chosen option. */
  value: Key | undefined;
  options: readonly DropdownOption<Key>[];
  onValueChange: (value: Key) => void;
  /** Takes the place of the built-in button. It must pass attributes, handlers and reference on to its element. */
  trigger?: ReactElement;
  align?: 'start' | 'center' | 'end';
  side?: 'top' | 'right' | 'bottom' | 'left';
  disabled?: boolean;
  size?: 'sm' | 'md';
  /** "sort" shows the label before the choice. */
  appearance?: 'default' | 'sort';
  triggerActivation?: MenuActivation;
  className?: string;
  contentClassName?: string;
}

/** One choice of a list, shown on the button that opens it. */
export function DropdownMenu<Key extends string>({
  label,
  value,
  options,
  onValueChange,
  trigger,
  align = 'end',
  side,
  disabled,
  size = 'sm',
  appearance = 'default',
  triggerActivation = 'pointerDown',
  className,
  contentClassName,
}: DropdownMenuProps<Key>) {
  const menu = useMenu({ activation: triggerActivation, disabled });
  const chosen = options.find((option) => option.key === value);
  return (
    <Menu.Root {...menu.root}>
      <Menu.Trigger asChild {...menu.trigger}>
        {trigger ?? (
          <button
            type="button"
            className={classNames(styles.trigger, className)}
            aria-label={chosen ? `${label}: ${chosen.label}` : label}
            data-size={size}
            data-appearance={appearance}
          >
            {appearance === 'sort' && <span className={styles.prefix}>{label}</span>}
            <span className={styles.value}>{chosen?.label ?? label}</span>
            <ChevronDown {...iconStroke(size === 'md' ? 16 : 14)} aria-hidden />
          </button>
        )}
      </Menu.Trigger>
      <Menu.Portal>
        <Menu.Content
          {...menu.panel}
          className={classNames(menuStyles.panel, contentClassName)}
          align={align}
          side={side}
          sideOffset={appearance === 'sort' ? 4 : 7}
          data-zelu-dropdown-menu-content="true"
        >
          <Menu.RadioGroup value={value} onValueChange={(key) => menu.run(() => onValueChange(key as Key))}>
            {options.map((option) => (
              <Menu.RadioItem
                key={option.key}
                className={menuStyles.row}
                value={option.key}
                textValue={option.label}
                disabled={option.disabled}
                data-option-key={option.key}
              >
                <DropdownMenuRow
                  indicator={option === chosen && <Check {...iconStroke(16)} aria-hidden />}
                  label={option.label}
                  description={option.description}
                />
              </Menu.RadioItem>
            ))}
          </Menu.RadioGroup>
        </Menu.Content>
      </Menu.Portal>
    </Menu.Root>
  );
}
