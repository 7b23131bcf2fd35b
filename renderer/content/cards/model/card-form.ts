/*
 * Reads a form of unknown shape into typed fields and drops what can't be used.
 * `normalizeCardForm` passes the list of fields to `normalizeCardFormField`, which in turn reads
 * the options, the rows and the preset value. An entry without an id or a label disappears alone,
 * and its neighbours stay. The mode has to be settled before the value, because it decides which
 * shape the value may have.
 */
import {
  asBoolean,
  asList,
  asNonEmptyString,
  asPositiveNumber,
  asRecord,
  asWord,
  cleanText,
  type JsonRecord,
  withoutAbsent,
} from '../../../../common/loose-values.ts';

/** The form of a card, in which the user answers the assistant. */

const MODES = ['single', 'multi', 'text', 'confirm'] as const;
const STYLES = ['dropdown', 'list', 'card', 'chip'] as const;

export type CardFormMode = (typeof MODES)[number];

/** The id of an option, alone or with what the user wrote into it. */
export type SelectionValue = string | { readonly id: string; readonly text?: string };

export interface CardFormOption {
  readonly id: string;
  readonly label: string;
  readonly description?: string;
  /** The user may write into this option. */
  readonly input?: { readonly placeholder?: string };
}

export interface CardFormField {
  readonly id: string;
  readonly label: string;
  readonly mode: CardFormMode;
  readonly style?: (typeof STYLES)[number];
  readonly options?: readonly CardFormOption[];
  readonly placeholder?: string;
  readonly value?: SelectionValue | readonly SelectionValue[];
  readonly helper?: string;
  readonly required?: boolean;
  readonly rows?: readonly { readonly label: string; readonly value: string }[];
}

export interface CardForm {
  readonly fields: readonly CardFormField[];
  readonly expiresAt?: number;
}

export function normalizeCardForm(value: unknown): CardForm | undefined {
  const form = asRecord(value);
  const fields = asList(form?.fields, normalizeCardFormField);
  // When no usable field is left, the list is undefined and so is the form: `[{ id: 'a' }]` has no
  // label and gives no form at all.
  return fields && withoutAbsent({ fields, expiresAt: asPositiveNumber(form?.expiresAt) });
}

export function normalizeCardFormField(value: unknown): CardFormField | undefined {
  const field = asRecord(value) ?? {};
  const id = asNonEmptyString(field.id);
  const label = cleanText(field.label);
  if (!id || !label) return undefined;
  // An unknown or missing mode counts as a single choice, so a field isn't lost over it.
  const mode = asWord(field.mode, MODES) ?? 'single';
  // Empty texts are turned into undefined, so that a reader has one kind of absence to check. Rows
  // are read only for a confirmation.
  return withoutAbsent({
    id,
    label,
    mode,
    style: asWord(field.style, STYLES),
    options: asList(field.options, normalizeCardFormOption),
    placeholder: cleanText(field.placeholder) || undefined,
    value: normalizeFormValue(field.value, mode),
    helper: cleanText(field.helper) || undefined,
    required: asBoolean(field.required),
    rows: mode === 'confirm' ? asList(field.rows, formRow) : undefined,
  });
}

function formRow(value: unknown) {
  const row = asRecord(value);
  const cells = { label: cleanText(row?.label), value: cleanText(row?.value) };
  // A row with one empty cell stays, with an empty string in it. Only a row with both cells empty
  // is dropped.
  return cells.label || cells.value ? cells : undefined;
}

export function normalizeCardFormOption(value: unknown): CardFormOption | undefined {
  const option = asRecord(value) ?? {};
  const id = asNonEmptyString(option.id);
  const label = cleanText(option.label);
  if (!id || !label) return undefined;
  return withoutAbsent({ id, label, description: cleanText(option.description) || undefined, input: optionInput(asRecord(option.input)) });
}

/**
 * The presence of the object is what makes an option writable, so `input: {}` is kept even without
 * a placeholder.
 */
const optionInput = (input: JsonRecord | undefined) => input && withoutAbsent({ placeholder: cleanText(input.placeholder) || undefined });

/**
 * Gives a list for `multi`, one selection for `single`, a string for `text` and nothing for
 * `confirm`. A value of the wrong shape is dropped without harm to the field.
 */
export function normalizeFormValue(value: unknown, mode: CardFormMode): CardFormField['value'] {
  switch (mode) {
    case 'confirm':
      return undefined;
    case 'multi':
      return asList(value, normalizeSelectionValue);
    case 'text':
      // The text is taken over untouched, spaces included. An empty string stays too, unlike in a
      // selection.
      return typeof value === 'string' ? value : undefined;
    case 'single':
      return normalizeSelectionValue(value);
  }
}

export function normalizeSelectionValue(value: unknown): SelectionValue | undefined {
  // An empty string names no option, so it counts as no selection.
  if (typeof value === 'string') return value || undefined;
  const selection = asRecord(value);
  const id = asNonEmptyString(selection?.id);
  // Text without an id is worthless, as it belongs to no option. With an id, an empty text is
  // dropped: `{ id: 'a', text: '' }` becomes `{ id: 'a' }`.
  return id && withoutAbsent({ id, text: asNonEmptyString(selection?.text) });
}
