import type { ReactNode } from 'react';
import { asList, asRecord, cleanText, firstText, type JsonRecord } from '../../common/loose-values.ts';
import { resolveAction } from '../content/cards/card-action.ts';
import type { CardContext, CardFormValue, CardFormValues } from '../content/cards/card-context.ts';
import { generatedComponentSlots } from '../content/cards/components/generated-component.tsx';
import { isCardFormExpired, useCardFormExpired } from '../content/cards/forms/expiry.ts';
import { cardFormFieldSlots } from '../content/cards/forms/form-fields.tsx';
import { EMPTY_CARD_FORM_FIELDS, hasMissingRequiredCardFormValue } from '../content/cards/forms/form-values.ts';
import { useCardFormValues } from '../content/cards/forms/use-card-form-values.ts';
import { CardPreview, CardPreviewRow } from '../content/cards/frame/card-frame.tsx';
import type { CardForm, CardFormField } from '../content/cards/model/card-form.ts';
import type { GeneratedComponent } from '../content/cards/model/card-payload.ts';
import type { LocalCard } from '../content/cards/model/local-card.ts';
import type { CardSlot } from '../content/cards/slots/slot-stack.tsx';
import styles from './task-card.module.css';

/** What the card of a task holds, in a chat as on the task's page. */

interface PreviewRow {
  readonly label: string;
  readonly value: string;
}

export interface TaskCardState {
  readonly slotComponents: readonly GeneratedComponent[];
  readonly form?: CardForm | undefined;
  readonly formFields: readonly CardFormField[];
  readonly formValues: CardFormValues;
  readonly setFormValue: (fieldId: string, value: CardFormValue) => void;
  readonly formExpired: boolean;
  readonly previewRows: readonly PreviewRow[];
  /** As the assistant wrote them. */
  readonly actions: readonly unknown[];
  readonly requiredFormMissing: boolean;
}

const NO_COMPONENTS: readonly GeneratedComponent[] = [];

function previewRow(value: unknown): PreviewRow | undefined {
  const row = asRecord(value);
  const texts = { label: cleanText(row?.label), value: cleanText(row?.value) };
  return texts.label || texts.value ? texts : undefined;
}

export function useTaskCardState({ cardId, payload }: LocalCard, props: JsonRecord, { chatId }: CardContext): TaskCardState {
  const { components = NO_COMPONENTS, form, cta } = payload ?? {};
  const formFields = form?.fields ?? EMPTY_CARD_FORM_FIELDS;
  const [formValues, setFormValue] = useCardFormValues(formFields, { key: cardId, chatId });
  const formExpired = useCardFormExpired(form?.expiresAt);
  return {
    slotComponents: components,
    form,
    formFields,
    formValues,
    setFormValue,
    formExpired,
    previewRows: asList(props.previewRows, previewRow) ?? [],
    actions: cta?.buttons ?? (Array.isArray(props.actions) ? props.actions : []),
    requiredFormMissing: hasMissingRequiredCardFormValue(formFields, formValues),
  };
}

function contentSlots(card: LocalCard, ctx: CardContext, { slotComponents, previewRows }: TaskCardState): CardSlot[] {
  if (slotComponents.length > 0) return generatedComponentSlots(card, slotComponents, ctx);
  if (previewRows.length === 0) return [];
  const rows = previewRows.map(({ label, value }, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a row is known by its place
    <CardPreviewRow key={index} label={label} value={value} />
  ));
  return [{ key: 'preview-rows', shape: 'contained', node: <CardPreview>{rows}</CardPreview> }];
}

/** `formFooter` stands with the last field. */
export function taskCardSlots(
  card: LocalCard,
  ctx: CardContext,
  busy: boolean,
  state: TaskCardState,
  formFooter?: ReactNode,
): readonly CardSlot[] {
  const { form, formFields, formValues, formExpired, setFormValue } = state;
  const fields = cardFormFieldSlots({
    fields: formFields,
    values: formValues,
    disabled: busy || formExpired,
    // It may not have been drawn since its time ran out.
    onChange: (fieldId, value) => !isCardFormExpired(form?.expiresAt) && setFormValue(fieldId, value),
  });
  const last = fields.at(-1);
  if (formFooter && last) {
    const node = (
      <div className={styles.lastField} data-task-form-submit="">
        {last.node}
        {formFooter}
      </div>
    );
    fields[fields.length - 1] = { ...last, node };
  }
  return [...contentSlots(card, ctx, state), ...fields];
}

/** The one action that the card is there for, as a list that can be drawn. */
export function primaryCardAction(actions: readonly unknown[]): readonly unknown[] {
  const resolved = actions.filter((raw) => resolveAction(raw));
  const marked = resolved.find((raw) => resolveAction(raw)?.variant === 'primary');
  if (marked !== undefined) return [marked];
  return resolved.length === 1 ? resolved : [];
}

export interface TaskCardTopic {
  readonly label: string;
  readonly id?: string;
}

/** The assistant names a topic by its words alone, or with its id. */
export function parseTaskTopic(value: unknown): TaskCardTopic | undefined {
  const record = asRecord(value);
  const label = record ? firstText(record, ['label', 'title', 'name']) : cleanText(value);
  if (!label) return undefined;
  const id = record && firstText(record, ['id', 'id_str', 'topicId', 'topic_id']);
  return id ? { label, id } : { label };
}
