import type { CardFormValue, CardFormValues } from '../card-context.ts';
import type { CardFormField, CardFormOption } from '../model/card-form.ts';
import { type ChoiceInput, SlotCheckboxGroup, SlotChipSelector, SlotRadioGroup } from '../slots/choices.tsx';
import type { CardSlot } from '../slots/slot-stack.tsx';
import { SlotFieldTitle, SlotTextField } from '../slots/text-field.tsx';
import styles from './form-fields.module.css';
import { optionText, scalarId, selectedScalars, setOptionText, toggleOption } from './form-values.ts';

/** The fields of a card's form, each as one slot of the card. */

export interface CardFormChoicesProps {
  field: CardFormField;
  value: CardFormValue | undefined;
  disabled?: boolean;
  onChange(value: CardFormValue): void;
}

export function CardFormChoices({ field, value, disabled = false, onChange }: CardFormChoicesProps) {
  const { mode, style, options = [] } = field;
  const selected = selectedScalars(value).map(scalarId);
  const toggle = (option: CardFormOption | undefined) => option && onChange(toggleOption(field, value, option));
  const inputOf = (option: CardFormOption): ChoiceInput | undefined => {
    const { id, label, input } = option;
    if (!input || !selected.includes(id)) return undefined;
    return {
      value: optionText(value, option),
      placeholder: input.placeholder,
      ariaLabel: input.placeholder ?? label,
      onChange: (text) => onChange(setOptionText(value, option, text)),
    };
  };
  if (style === 'chip') {
    return (
      <SlotChipSelector
        options={options.map((option) => ({ id: option.id, label: option.label, input: inputOf(option) }))}
        selected={selected}
        selection={mode === 'multi' ? 'multiple' : 'single'}
        disabled={disabled}
        onToggle={(chosen) => toggle(options.find(({ id }) => id === chosen))}
      />
    );
  }
  const items = options.map((option) => ({
    title: option.label,
    description: option.description,
    checked: selected.includes(option.id),
    input: inputOf(option),
  }));
  const toggleAt = (index: number) => toggle(options[index]);
  if (mode === 'multi') return <SlotCheckboxGroup items={items} disabled={disabled} onToggle={toggleAt} />;
  return <SlotRadioGroup items={items} value={items.findIndex(({ checked }) => checked)} disabled={disabled} onChange={toggleAt} />;
}

export interface CardFormFieldSlotProps extends CardFormChoicesProps {
  /** The card's headline says it already. */
  hideLabel?: boolean;
}

export function CardFormFieldSlot({ field, value, disabled = false, hideLabel = false, onChange }: CardFormFieldSlotProps) {
  const { label, mode, placeholder, rows = [] } = field;
  const required = field.required === true;
  const help = field.helper ?? placeholder;
  if (mode === 'confirm') {
    return (
      <section className={styles.field}>
        {!hideLabel && <SlotFieldTitle>{label}</SlotFieldTitle>}
        <dl className={styles.summary}>
          {rows.map((row, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a row is known by its place
            <div key={index}>
              <dt>{row.label}</dt>
              <dd>{row.value}</dd>
            </div>
          ))}
        </dl>
      </section>
    );
  }
  if (mode === 'text') {
    return (
      <SlotTextField
        label={label}
        hideLabel={hideLabel}
        required={required}
        help={help}
        value={typeof value === 'string' ? value : ''}
        placeholder={placeholder}
        disabled={disabled}
        onChange={onChange}
      />
    );
  }
  return (
    <fieldset className={styles.field} aria-label={hideLabel ? label : undefined}>
      {!hideLabel && (
        <SlotFieldTitle as="legend" required={required}>
          {label}
        </SlotFieldTitle>
      )}
      <CardFormChoices field={field} value={value} disabled={disabled} onChange={onChange} />
      {help && <p className={styles.help}>{help}</p>}
    </fieldset>
  );
}

export interface CardFormFieldSlotsOptions {
  readonly fields: readonly CardFormField[];
  readonly values: CardFormValues;
  readonly disabled: boolean;
  readonly hiddenLabelFieldIds?: readonly string[];
  onChange(fieldId: string, value: CardFormValue): void;
}

export const cardFormFieldSlots = ({
  fields,
  values,
  disabled,
  hiddenLabelFieldIds = [],
  onChange,
}: CardFormFieldSlotsOptions): CardSlot[] =>
  fields.map((field) => ({
    key: `field:${field.id}`,
    shape: 'bare',
    node: (
      <CardFormFieldSlot
        field={field}
        value={values[field.id]}
        disabled={disabled}
        hideLabel={hiddenLabelFieldIds.includes(field.id)}
        onChange={(value) => onChange(field.id, value)}
      />
    ),
  }));
