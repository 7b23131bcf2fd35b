import type { CardFormValue, CardFormValues } from '../card-context.ts';
import type { CardFormField, CardFormOption, SelectionValue } from '../model/card-form.ts';

/** What the fields of a card's form hold: a text, an option, or a list of options in the order of their choice. */

/** Shared, so that cards without a form see the same list at every drawing. */
export const EMPTY_CARD_FORM_FIELDS: readonly CardFormField[] = [];

export const scalarId = (value: SelectionValue): string => (typeof value === 'string' ? value : value.id);

export const selectedScalars = (value: CardFormValue | undefined): readonly SelectionValue[] =>
  value === undefined ? [] : Array.isArray(value) ? value : [value as SelectionValue];

/** An option as it is when it has just been chosen. */
export const optionScalar = ({ id, input }: CardFormOption): SelectionValue => (input ? { id, text: '' } : id);

const scalarOf = (value: CardFormValue | undefined, { id }: CardFormOption) => selectedScalars(value).find((each) => scalarId(each) === id);

/** What the user wrote into an option. */
export function optionText(value: CardFormValue | undefined, option: CardFormOption): string {
  const scalar = scalarOf(value, option);
  return (typeof scalar === 'object' && scalar.text) || '';
}

export function setOptionText(value: CardFormValue | undefined, option: CardFormOption, text: string): CardFormValue {
  const written = { id: option.id, text };
  return Array.isArray(value) ? value.map((each: SelectionValue) => (scalarId(each) === option.id ? written : each)) : written;
}

/** The field's value after a press on one of its options. A single choice is never taken back, only changed. */
export function toggleOption({ mode }: CardFormField, current: CardFormValue | undefined, option: CardFormOption): CardFormValue {
  const chosen = scalarOf(current, option);
  if (mode !== 'multi') return chosen ?? optionScalar(option);
  const scalars = selectedScalars(current);
  return chosen === undefined ? [...scalars, optionScalar(option)] : scalars.filter((each) => each !== chosen);
}

/** The value that came with the field. Chosen options that it doesn't have are none. */
export function normalizedInitialValue({ mode, value, options = [] }: CardFormField): CardFormValue | undefined {
  if (mode === 'text' || mode === 'confirm' || value === undefined) return value;
  const known = selectedScalars(value).filter((each) => options.some(({ id }) => id === scalarId(each)));
  return mode === 'multi' ? known : known[0];
}

export const initialFormValues = (fields: readonly CardFormField[]): CardFormValues =>
  Object.fromEntries(
    fields.flatMap((field) => {
      const value = normalizedInitialValue(field);
      return value === undefined ? [] : [[field.id, value]];
    }),
  );

/** Equal for fields that take the same values, whatever they are called. */
export const formDefaultsSignature = (fields: readonly CardFormField[]): string =>
  JSON.stringify(
    fields.map((field) => ({
      id: field.id,
      mode: field.mode,
      options: (field.options ?? []).map(({ id, input }) => ({ id, input: input !== undefined })),
      rows: field.rows ?? [],
      value: normalizedInitialValue(field),
    })),
  );

function isMissing(value: CardFormValue | undefined): boolean {
  if (typeof value === 'string') return value.trim() === '';
  return value === undefined || (Array.isArray(value) && value.length === 0);
}

export const hasMissingRequiredCardFormValue = (fields: readonly CardFormField[], values: CardFormValues): boolean =>
  fields.some(({ id, mode, required }) => required === true && mode !== 'confirm' && isMissing(values[id]));
