/*
 * Renders a menu for one choice from a list in two forms that share one panel. DropdownMenu has
 * its menu state from the start and takes opening, focus and the running of commands from useMenu;
 * LateDropdownMenu renders just a button and mounts PressedMenu at the first press. Both give
 * ChoicePanel the options and a run function, and a chosen key goes through run to onValueChange.
 * The owner holds the chosen value, so the check mark moves once a new value is passed in.
 */
import Check from 'lucide-react/icons/check';
import ChevronDown from 'lucide-react/icons/chevron-down';
import { DropdownMenu as Menu } from 'radix-ui';
import {
  type ComponentProps,
  Fragment,
  type ReactElement,
  type ReactNode,
  type Ref,
  type SyntheticEvent,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react';
import { classNames } from '../class-names.ts';
import { iconStroke } from '../controls/icon-stroke.ts';
import styles from './dropdown-menu.module.css';
import menuStyles from './menu.module.css';
import { DropdownMenuRow } from './menu-row.tsx';
import { enterByKey, isPlainPress, type MenuActivation, panelProps, useMenu } from './use-menu.ts';

/**
 * The key serves as React key, as radio value and for finding the chosen option, so two options of
 * a list must not share one. The label is also what typing ahead in the open menu matches.
 */
export interface DropdownOption<Key extends string = string> {
  readonly key: Key;
  readonly label: string;
  readonly description?: string;
  readonly disabled?: boolean;
  /** With pictures, the mark of the chosen option stands at the end of its row. */
  readonly picture?: ReactNode;
  /** Begins a group of options; an empty one only sets them apart. */
  readonly heading?: string;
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
  /**
   * DropdownMenu falls back to "end"; LateDropdownMenu sets no default, so the primitive's own
   * applies there.
   */
  align?: 'start' | 'center' | 'end';
  side?: 'top' | 'right' | 'bottom' | 'left';
  disabled?: boolean;
  /**
   * Reaches just the built-in button, as className does. The appearance counts with a custom
   * trigger too, since it also sets the distance of the panel.
   */
  size?: 'sm' | 'md';
  /** "sort" shows the label before the choice. */
  appearance?: 'default' | 'sort';
  triggerActivation?: MenuActivation;
  className?: string;
  contentClassName?: string;
}

type Choice<Key extends string> = Pick<
  DropdownMenuProps<Key>,
  'value' | 'options' | 'onValueChange' | 'align' | 'side' | 'contentClassName'
>;

interface ChoicePanelProps<Key extends string> extends Choice<Key> {
  sideOffset: number;
  panel: ComponentProps<typeof Menu.Content>;
  /**
   * Must put the focus back on the button before it calls the command.
   */
  run: (command: () => void) => void;
}

/**
 * What remains in place is align, side and sideOffset.
 */
function ChoicePanel<Key extends string>({ value, options, onValueChange, contentClassName, panel, run, ...place }: ChoicePanelProps<Key>) {
  // One picture changes the whole list: with a picture on one option of three, all three rows keep
  // their indicator for pictures, empty on the other two, and the check moves to the end of the
  // chosen row.
  const hasPictures = options.some(({ picture }) => picture);
  return (
    <Menu.Portal>
      <Menu.Content {...panel} {...place} className={classNames(menuStyles.panel, contentClassName)} data-zelu-dropdown-menu-content="true">
        <Menu.RadioGroup value={value} onValueChange={(key) => run(() => onValueChange(key as Key))}>
          {options.map((option) => {
            // False on rows that are not chosen, which the row draws as nothing. A value of
            // undefined marks no row.
            const mark = option.key === value && <Check {...iconStroke(16)} aria-hidden />;
            return (
              <Fragment key={option.key}>
                {option.heading !== undefined && <Menu.Separator className={menuStyles.separator} />}
                {option.heading && <Menu.Label className={menuStyles.heading}>{option.heading}</Menu.Label>}
                <Menu.RadioItem
                  className={menuStyles.row}
                  value={option.key}
                  textValue={option.label}
                  disabled={option.disabled}
                  data-option-key={option.key}
                >
                  <DropdownMenuRow
                    indicator={hasPictures ? option.picture : mark}
                    label={option.label}
                    description={option.description}
                    trailing={hasPictures && mark}
                  />
                </Menu.RadioItem>
              </Fragment>
            );
          })}
        </Menu.RadioGroup>
      </Menu.Content>
    </Menu.Portal>
  );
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
  // The trigger properties that come back carry disabled to the primitive, and the click handler
  // of useMenu checks it as well.
  const menu = useMenu({ activation: triggerActivation, disabled });
  // Undefined when no key matches, and the button then shows the label alone. With the label
  // "Notifications" and "Off" chosen, the button reads "Off" and is named "Notifications: Off".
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
      <ChoicePanel
        {...{ value, options, onValueChange, align, side, contentClassName }}
        sideOffset={appearance === 'sort' ? 4 : 7}
        panel={menu.panel}
        run={menu.run}
      />
    </Menu.Root>
  );
}

/**
 * The latest press. It is kept after closing, with isOpen false, so that PressedMenu stays mounted
 * while the primitive finishes closing.
 */
interface Press {
  readonly button: HTMLButtonElement;
  readonly byKey: boolean;
  readonly isOpen: boolean;
}

type PressedButton = Pick<ComponentProps<'button'>, 'aria-haspopup' | 'aria-expanded' | 'onPointerDown' | 'onKeyDown'> & {
  'data-state': 'open' | 'closed';
};

export interface LateDropdownMenuProps<Key extends string> extends Omit<Choice<Key>, 'options'> {
  /** Called while the menu is needed. */
  getOptions: () => readonly DropdownOption<Key>[];
  /**
   * The attributes must land on a real button, for the pressed element becomes the anchor of the
   * menu and gets the focus back.
   */
  trigger: (attributes: PressedButton) => ReactElement;
}

/** The same for a button that stands on a page by the thousand: its menu is made when it is first pressed. */
export function LateDropdownMenu<Key extends string>({ trigger, ...choice }: LateDropdownMenuProps<Key>) {
  // Undefined until the first press; up to then neither the menu nor getOptions costs anything.
  const [press, setPress] = useState<Press>();
  const isOpen = press?.isOpen ?? false;
  const toggle = (event: SyntheticEvent<HTMLButtonElement>, byKey: boolean) => {
    // The focus is for the menu.
    if (byKey || !isOpen) event.preventDefault();
    // React clears currentTarget once the handler is done, so the element is read here. The new
    // object also tells PressedMenu to start afresh on how it was opened.
    setPress({ button: event.currentTarget, byKey, isOpen: !isOpen });
  };
  return (
    <>
      {trigger({
        'aria-haspopup': 'menu',
        'aria-expanded': isOpen,
        'data-state': isOpen ? 'open' : 'closed',
        onPointerDown: (event) => isPlainPress(event) && toggle(event, false),
        // The keys that the primitive's own trigger answers to, handled here because that trigger
        // does not exist before the first press.
        onKeyDown: (event) => ['Enter', ' ', 'ArrowDown'].includes(event.key) && toggle(event, true),
      })}
      {press && <PressedMenu {...choice} press={press} onOpenChange={(isOpen) => setPress({ ...press, isOpen })} />}
    </>
  );
}

interface PressedMenuProps<Key extends string> extends Omit<LateDropdownMenuProps<Key>, 'trigger'> {
  press: Press;
  /**
   * Carries changes that the primitive starts, such as closing on Escape or after a choice, back
   * to the state of the button.
   */
  onOpenChange: (isOpen: boolean) => void;
}

/**
 * Controlled by the press alone: the primitive gives its trigger handlers too, but StandIn drops
 * them, so a press is not handled twice.
 */
function PressedMenu<Key extends string>({ press, onOpenChange, getOptions, ...choice }: PressedMenuProps<Key>) {
  const { button, isOpen } = press;
  // Stands in for a ref that is renewed with the press. The first focus sets it to false, and
  // renders with the same press keep it so; a fresh object on each render would send later focus
  // back to the chosen row.
  const openedByKey = useMemo(() => ({ current: press.byKey }), [press]);
  const run = (command: () => void) => {
    // With the focus already off the body, panelProps stops the primitive from moving it at
    // closing, so a command may focus something else.
    button.focus({ preventScroll: true });
    command();
  };
  return (
    <Menu.Root modal={false} open={isOpen} onOpenChange={onOpenChange}>
      <Menu.Trigger asChild>
        <StandIn element={button} />
      </Menu.Trigger>
      <ChoicePanel
        {...choice}
        options={getOptions()}
        sideOffset={4}
        panel={{ ...panelProps, onFocus: enterByKey(openedByKey) }}
        run={run}
      />
    </Menu.Root>
  );
}

/** Gives the menu a button that was there before it. */
function StandIn({ element, id = '', ref }: { element: HTMLButtonElement; id?: string; ref?: Ref<HTMLButtonElement> }) {
  // The primitive gets the existing button as if StandIn had rendered it, and places the panel by
  // it.
  useImperativeHandle(ref, () => element, [element]);
  // The panel names its trigger by the id that the primitive hands out, so the real button has to
  // carry it.
  useLayoutEffect(() => {
    element.id = id;
  }, [element, id]);
  return null;
}
