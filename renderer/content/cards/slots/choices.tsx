/*
 * Renders options as buttons with checkbox or radio roles, each with an optional text field. No
 * choice is stored here: the props say what is checked, a press calls back with an index or an id,
 * and the change shows once the owner passes new props. Every button's click goes through `alone`,
 * which other slots import as well, so that it doesn't also count as a press on the card.
 */
import Check from 'lucide-react/icons/check';
import type { MouseEvent, ReactNode } from 'react';
import { classNames } from '../../../ui/class-names.ts';
import { Input } from '../../../ui/controls/field.tsx';
import styles from './choices.module.css';

/** Lists to choose from. They draw what is chosen and report presses; what is chosen then is up to their owner. */

/** What the user may write into an option. */
export interface ChoiceInput {
  /**
   * The field shows exactly this, so the owner has to pass back what `onChange` reported or the
   * typing is lost.
   */
  readonly value: string;
  readonly placeholder?: string | undefined;
  readonly ariaLabel?: string | undefined;
  /**
   * Gets the whole new text, not the event or the single key.
   */
  onChange(text: string): void;
}

/**
 * Stands beside the option's button, not inside it, because a button may not contain another
 * control.
 */
export function ChoiceTextInput({ input, disabled, className }: { input: ChoiceInput; disabled: boolean; className?: string | undefined }) {
  const { value, placeholder, ariaLabel, onChange } = input;
  return (
    <Input
      className={classNames(styles.input, className)}
      aria-label={ariaLabel}
      value={value}
      placeholder={placeholder}
      disabled={disabled}
      onChange={(event) => onChange(event.currentTarget.value)}
    />
  );
}

/** A press on a control must not open the card around it. */
export const alone =
  (act: (() => void) | undefined) =>
  (event: MouseEvent): void => {
    // Comes first and doesn't depend on `act`: a control without a handler still keeps its press
    // from the card, and so does one whose handler throws.
    event.stopPropagation();
    act?.();
  };

interface ChoiceItem {
  readonly title: ReactNode;
  readonly description?: ReactNode;
  /**
   * Shown whenever it is given, whether or not the option is chosen. An owner that wants the field
   * only for a chosen option leaves this out until then.
   */
  readonly input?: ChoiceInput | undefined;
}

export interface SlotCheckboxGroupProps {
  /**
   * Each item carries its own `checked`, so any number of them can be on. Left out, it counts as
   * unchecked.
   */
  items: readonly (ChoiceItem & { readonly icon?: ReactNode; readonly checked?: boolean })[];
  disabled?: boolean;
  /**
   * Gets the place of the pressed item, not its new state; the owner flips it.
   */
  onToggle?: ((index: number) => void) | undefined;
}

/**
 * With no `onToggle` the boxes can still be pressed, but the press ends at the button and changes
 * nothing. `disabled` turns off the text fields along with the buttons.
 */
export function SlotCheckboxGroup({ items, disabled = false, onToggle }: SlotCheckboxGroupProps) {
  return (
    <div className={styles.checkboxes}>
      {items.map(({ title, description, icon, checked = false, input }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an option is known by its place
        <div key={index} className={styles.option}>
          {/* biome-ignore lint/a11y/useSemanticElements: its text and icons belong to what is pressed */}
          <button
            type="button"
            role="checkbox"
            aria-checked={checked}
            disabled={disabled}
            className={styles.checkboxRow}
            onClick={alone(onToggle && (() => onToggle(index)))}
          >
            {icon}
            <span className={styles.title}>{title}</span>
            {description && <span className={styles.description}>{description}</span>}
            <span className={styles.box} aria-hidden>
              {checked && <Check strokeWidth={3} />}
            </span>
          </button>
          {input && <ChoiceTextInput input={input} disabled={disabled} />}
        </div>
      ))}
    </div>
  );
}

export interface SlotRadioGroupProps {
  items: readonly ChoiceItem[];
  /** The place of the chosen item; any other number chooses none. */
  value: number;
  disabled?: boolean;
  /**
   * Also called for the item that is already chosen, so the owner must cope with the same index
   * again.
   */
  onChange?: ((index: number) => void) | undefined;
}

/**
 * One number decides the whole group, so at most one item is checked: with `value` 1, the second
 * is on and the others are off.
 */
export function SlotRadioGroup({ items, value, disabled = false, onChange }: SlotRadioGroupProps) {
  return (
    <div role="radiogroup" className={styles.radios}>
      {items.map(({ title, description, input }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an option is known by its place
        <div key={index} className={styles.option}>
          {/* biome-ignore lint/a11y/useSemanticElements: its text belongs to what is pressed */}
          <button
            type="button"
            role="radio"
            aria-checked={value === index}
            disabled={disabled}
            className={styles.radioRow}
            onClick={alone(onChange && (() => onChange(index)))}
          >
            <span className={styles.circle} aria-hidden />
            <span className={styles.texts}>
              <span className={styles.title}>{title}</span>
              {description && <span className={styles.description}>{description}</span>}
            </span>
          </button>
          {input && <ChoiceTextInput input={input} disabled={disabled} className={styles.indented} />}
        </div>
      ))}
    </div>
  );
}

export interface SlotChipSelectorProps {
  /**
   * The id is the React key, the entry looked for in `selected` and what `onToggle` reports, so it
   * must be unique within the list.
   */
  options: readonly { readonly id: string; readonly label: ReactNode; readonly input?: ChoiceInput | undefined }[];
  /**
   * Ids with no matching option have no effect.
   */
  selected?: readonly string[];
  /**
   * Changes only the roles that are announced. "single" doesn't trim `selected`: two ids in it
   * would show two checked radios, so the owner must keep it to one.
   */
  selection?: 'single' | 'multiple';
  disabled?: boolean;
  onToggle?: ((id: string) => void) | undefined;
}

/**
 * The text fields follow below all the chips, in the order of the options, so that a field doesn't
 * break up the row.
 */
export function SlotChipSelector({ options, selected = [], selection = 'multiple', disabled = false, onToggle }: SlotChipSelectorProps) {
  const isSingle = selection === 'single';
  return (
    <div className={styles.option}>
      <div className={styles.chips} role={isSingle ? 'radiogroup' : undefined}>
        {options.map(({ id, label }) => (
          // biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles know it
          <button
            key={id}
            type="button"
            role={isSingle ? 'radio' : 'checkbox'}
            aria-checked={selected.includes(id)}
            disabled={disabled}
            className={styles.chip}
            onClick={alone(onToggle && (() => onToggle(id)))}
          >
            {label}
          </button>
        ))}
      </div>
      {options.map(({ id, input }) => input && <ChoiceTextInput key={id} input={input} disabled={disabled} />)}
    </div>
  );
}
