import { useDeferredValue, useState } from 'react';
import type { JsonRecord } from '../../../common/loose-values.ts';
import { Card } from '../../ui/surfaces/card.tsx';
import { variantBesideLead } from './card-action.ts';
import type { CardRendererProps } from './card-context.ts';
import { FILE_ONLY_TYPES } from './card-width.ts';
import { GeneratedComponentView, generatedComponentSlots, StandaloneFileView } from './components/generated-component.tsx';
import { displayText, firstGiven } from './components/values.ts';
import { isCardFormExpired, useCardFormExpired } from './forms/expiry.ts';
import { cardFormFieldSlots } from './forms/form-fields.tsx';
import { EMPTY_CARD_FORM_FIELDS, hasMissingRequiredCardFormValue } from './forms/form-values.ts';
import { useCardFormValues } from './forms/use-card-form-values.ts';
import { CardActions, CardButton, CardHeader, CardInner } from './frame/card-frame.tsx';
import { normalizeCardHeaderStatus } from './frame/card-status.ts';
import styles from './generic-card.module.css';
import type { CardButton as Button, CardCta, SelectionOption } from './model/card-payload.ts';
import { alone } from './slots/choices.tsx';
import { type CardSlot, SlotStack } from './slots/slot-stack.tsx';

const MAX_GENERIC_COMPONENTS = 20;
/** So many components are drawn at first. The others follow as soon as the page has time: all together would block it. */
const COMPONENTS_AT_ONCE = 2;
const MAX_GENERIC_SELECTION_OPTIONS = 20;
const MAX_GENERIC_CTA_BUTTONS = 2;

const NO_PROPS: JsonRecord = {};

/** The index of the card's main button. */
export function primaryActionIndex(buttons: readonly Button[], fallback: number): number {
  const index = buttons.findIndex(({ variant }) => variant === 'primary');
  return index < 0 ? fallback : index;
}

/** The chosen options after a press on one of them. */
export function nextSelection(cta: CardCta, selectedIds: readonly string[], id: string): readonly string[] {
  if (cta.selection?.mode !== 'multi') return [id];
  return selectedIds.includes(id) ? selectedIds.filter((each) => each !== id) : [...selectedIds, id];
}

function headerOf(props: JsonRecord) {
  const [headline, subline, context] = [displayText(props.headline), displayText(props.subline), displayText(props.context)];
  return {
    headline,
    subline,
    context: context === headline || context === subline ? '' : context,
    timestamp: firstGiven(props, ['statusText', 'timestamp']),
  };
}

/** A card without a fixed content: whatever the assistant put together, with a form or options to choose from, and buttons. */
export function GenericCardRenderer({ card, ctx, busy = false, appearance }: Omit<CardRendererProps, 'props'>) {
  const { props = NO_PROPS, form, cta, components: allComponents = [] } = card.payload ?? {};
  const { fields = EMPTY_CARD_FORM_FIELDS, expiresAt } = form ?? {};
  const [values, setValue] = useCardFormValues(fields, { key: card.cardId, chatId: ctx.chatId, load: ctx.loadCardFormState });
  const isExpired = useCardFormExpired(expiresAt);
  const [selected, setSelected] = useState<readonly string[]>([]);

  const hasForm = fields.length > 0;
  const count = Math.min(allComponents.length, MAX_GENERIC_COMPONENTS);
  const components = allComponents.slice(0, useDeferredValue(count, Math.min(count, COMPONENTS_AT_ONCE)));
  const buttons = cta?.buttons.slice(0, MAX_GENERIC_CTA_BUTTONS) ?? [];
  const options = hasForm ? [] : (cta?.selection?.options.slice(0, MAX_GENERIC_SELECTION_OPTIONS) ?? []);
  const selectedIds = selected.filter((id) => options.some((option) => option.id === id));
  const isMissing = hasForm
    ? hasMissingRequiredCardFormValue(fields, values)
    : cta?.selection?.required === true && selectedIds.length === 0;
  const header = headerOf(props);
  const hasHeader = Object.values(header).some(Boolean);

  const isOnlyFiles = count > 0 && allComponents.slice(0, count).every(({ type }) => FILE_ONLY_TYPES.has(type));
  if (ctx.standaloneFile && isOnlyFiles && !hasHeader && !hasForm && options.length === 0 && buttons.length === 0) {
    const [only] = components;
    if (only && count === 1) return <GeneratedComponentView card={card} component={only} ctx={ctx} />;
    return (
      <div className={styles.files}>
        {components.map((component, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a component is known by its place
          <StandaloneFileView key={index} card={card} component={component} ctx={ctx} />
        ))}
      </div>
    );
  }

  const primary = primaryActionIndex(buttons, 0);
  const press = ({ action, label, variant }: Button) => {
    // The card may not have been drawn since its time ran out.
    if (isCardFormExpired(expiresAt)) return;
    ctx.onAction?.(card, { action, label, variant, ...(hasForm ? { form: values } : { selection: selectedIds }), raw: {} });
  };
  const slots = [
    ...generatedComponentSlots(card, components, ctx),
    ...cardFormFieldSlots({
      fields,
      values,
      disabled: busy || isExpired,
      hiddenLabelFieldIds: fields.filter(({ label }) => label.trim() === header.headline.trim()).map(({ id }) => id),
      onChange: (fieldId, value) => !isCardFormExpired(expiresAt) && setValue(fieldId, value),
    }),
    ...(cta && options.length > 0
      ? [selectionSlot(options, selectedIds, busy, (id) => setSelected(nextSelection(cta, selectedIds, id)))]
      : []),
  ];
  return (
    <Card as="article" {...appearance}>
      <CardInner layout="task">
        <CardHeader {...header} status={normalizeCardHeaderStatus(props.status)} />
        <SlotStack slots={slots} headless={!hasHeader}>
          {buttons.length > 0 && (
            <CardActions>
              {buttons.map((button, index) => (
                <CardButton
                  // biome-ignore lint/suspicious/noArrayIndexKey: a button is known by its place
                  key={index}
                  variant={index === primary ? (button.variant ?? 'primary') : variantBesideLead(button)}
                  disabled={isExpired || busy || button.disabled === true || (index === primary && isMissing)}
                  onClick={alone(() => press(button))}
                >
                  {button.label}
                </CardButton>
              ))}
            </CardActions>
          )}
        </SlotStack>
      </CardInner>
    </Card>
  );
}

const selectionSlot = (
  options: readonly SelectionOption[],
  selectedIds: readonly string[],
  busy: boolean,
  onSelect: (id: string) => void,
): CardSlot => ({
  key: 'selection',
  shape: 'contained',
  node: (
    <div className={styles.selection}>
      {options.map(({ id, label, disabled }) => (
        <button
          key={id}
          type="button"
          aria-pressed={selectedIds.includes(id)}
          data-selected={selectedIds.includes(id)}
          disabled={busy || disabled === true}
          onClick={alone(() => onSelect(id))}
        >
          <span className={styles.mark} aria-hidden />
          {label ?? id}
        </button>
      ))}
    </div>
  ),
});
