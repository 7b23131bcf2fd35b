import {
  asBoolean,
  asList,
  asNonEmptyString,
  asPositiveNumber,
  asRecord,
  asWord,
  cleanText,
  firstText,
  isRecord,
  type JsonRecord,
  withoutAbsent,
} from '../../../../common/loose-values.ts';
import { type CardForm, normalizeCardForm } from './card-form.ts';

/**
 * The assistant describes a card loosely: in a shell with slots, in properties of its own, or one or more
 * records further in. Here that becomes one payload which holds only what can be drawn.
 */

const MAX_PAYLOAD_UNWRAP_DEPTH = 8;

const BUTTON_VARIANTS = ['primary', 'secondary', 'destructive'] as const;
const SELECTION_WIDGETS = ['checkbox', 'chip', 'picker', 'optionList', 'radio'] as const;
const FALLBACK_KEYS = ['fallbackText', 'text', 'title', 'headline', 'label', 'value', 'name', 'subject', 'snippet'];

export interface CardPayload {
  readonly type: string;
  readonly props?: JsonRecord;
  readonly components?: readonly GeneratedComponent[];
  readonly cta?: CardCta;
  readonly form?: CardForm;
  /** Names what the card is about; its content is fetched from there. */
  readonly dataSource?: JsonRecord;
}

export interface GeneratedComponent {
  readonly category: string;
  readonly type: string;
  readonly props: JsonRecord;
  readonly fallbackText: string;
  readonly action?: string;
  readonly displayLimits?: { readonly maxRows?: number; readonly maxItems?: number; readonly maxChars?: number };
}

export interface CardButton {
  readonly label: string;
  readonly action: string;
  readonly variant?: (typeof BUTTON_VARIANTS)[number];
  readonly disabled?: boolean;
}

export interface SelectionOption {
  readonly id: string;
  readonly label?: string;
  readonly component?: GeneratedComponent;
  readonly disabled?: boolean;
}

export interface CardCta {
  /** One or two. */
  readonly buttons: readonly CardButton[];
  readonly selection?: {
    readonly mode: 'single' | 'multi';
    readonly widget: (typeof SELECTION_WIDGETS)[number];
    readonly required?: boolean;
    readonly options: readonly SelectionOption[];
  };
}

export const getCardType = (card: JsonRecord): string | undefined => asNonEmptyString(card.type);

export const normalizeAgentCardPayload = (card: unknown): CardPayload | undefined => normalizeAgentCardPayloadInner(card, new Set(), 0);

export function normalizeAgentCardPayloadInner(card: unknown, seen: Set<unknown>, depth: number): CardPayload | undefined {
  if (!isRecord(card) || seen.has(card) || depth > MAX_PAYLOAD_UNWRAP_DEPTH) return undefined;
  seen.add(card);
  if (isRecord(card.payload) && typeof card.payload.type === 'string') return normalizeAgentCardPayloadInner(card.payload, seen, depth + 1);
  const type = getCardType(card);
  if (!type) return undefined;
  const slots = asRecord(card.slots) ?? {};
  const props = isRecord(card.props) && Object.keys(card.props).length > 0 ? normalizeCardProps(card.props) : propsFromShell(card.shell);
  return withoutAbsent({
    type,
    props: props ?? (type === 'SuggestionCard' ? suggestionProps(card) : undefined),
    components: asList(card.components, normalizeGeneratedComponent) ?? asList(slots.preview, normalizeGeneratedComponent),
    cta: normalizeCardCTA(card.cta) ?? normalizeCardCTA(slots.cta),
    form: normalizeCardForm(card.form) ?? normalizeCardForm(slots.form),
    dataSource: asRecord(card.dataSource),
  });
}

/** A suggestion may carry its texts beside its type. */
function suggestionProps(card: JsonRecord): JsonRecord | undefined {
  const { type: _type, shell: _shell, slots: _slots, props: _props, components: _components, cta: _cta, form: _form, ...rest } = card;
  const { dataSource: _dataSource, ...props } = rest;
  return Object.keys(props).length > 0 ? normalizeCardProps(props) : undefined;
}

export function propsFromShell(shell: unknown): JsonRecord | undefined {
  if (!isRecord(shell)) return undefined;
  const props = { ...normalizeCardProps(shell) };
  const headline = firstText(shell, ['headline', 'title', 'content', 'name']);
  const subline = firstText(shell, ['subline', 'context']);
  if (headline) props.headline = headline;
  if (subline) {
    props.subline = subline;
    props.context ??= subline;
  }
  return Object.keys(props).length > 0 ? props : undefined;
}

export function propsFromData(data: unknown): JsonRecord {
  if (isRecord(data)) return data;
  if (Array.isArray(data)) {
    const text = data.find((element) => typeof element === 'string' && element.trim());
    return { items: data, ...data.find(isRecord), ...(text === undefined ? {} : { text }) };
  }
  return typeof data === 'string' && data.trim() ? { text: data.trim() } : {};
}

/** Every action names its target in both ways that are in use. */
export function normalizeCardProps(props: JsonRecord): JsonRecord {
  if (!Array.isArray(props.actions)) return { ...props };
  const actions = props.actions.map((action: unknown) => {
    if (!isRecord(action)) return action;
    const target = action.path ?? action.actionPath ?? action.action;
    return { ...action, path: action.path ?? target, actionPath: action.actionPath ?? target };
  });
  return { ...props, actions };
}

export function normalizeGeneratedComponent(value: unknown): GeneratedComponent | undefined {
  const component = asRecord(value) ?? {};
  const type = asNonEmptyString(component.type);
  if (!type) return undefined;
  const props = asRecord(component.props) ?? {};
  return withoutAbsent({
    category: asNonEmptyString(component.category) ?? 'preview',
    type,
    props,
    fallbackText: cleanText(component.fallbackText) || fallbackFromProps(props),
    action: asNonEmptyString(component.action),
    displayLimits: normalizeDisplayLimits(component.displayLimits),
  });
}

export const fallbackFromProps = (props: JsonRecord): string => firstText(props, FALLBACK_KEYS);

export function normalizeDisplayLimits(value: unknown): GeneratedComponent['displayLimits'] {
  const { maxRows, maxItems, maxChars } = asRecord(value) ?? {};
  const limits = withoutAbsent({
    maxRows: asPositiveNumber(maxRows),
    maxItems: asPositiveNumber(maxItems),
    maxChars: asPositiveNumber(maxChars),
  });
  return Object.keys(limits).length > 0 ? limits : undefined;
}

/** Without a button there is nothing to press, whatever could be selected. */
export function normalizeCardCTA(value: unknown): CardCta | undefined {
  const cta = asRecord(value);
  const buttons = asList(cta?.buttons, cardButton)?.slice(0, 2);
  return buttons && withoutAbsent({ buttons, selection: cardSelection(asRecord(cta?.selection)) });
}

function cardButton(value: unknown): CardButton | undefined {
  const button = asRecord(value) ?? {};
  const label = cleanText(button.label);
  const action = asNonEmptyString(button.action);
  if (!label || !action) return undefined;
  return withoutAbsent({ label, action, variant: asWord(button.variant, BUTTON_VARIANTS), disabled: asBoolean(button.disabled) });
}

function cardSelection(selection: JsonRecord | undefined): CardCta['selection'] {
  const options = asList(selection?.options, normalizeSelectionOption);
  if (!selection || !options) return undefined;
  const mode = selection.mode === 'multi' ? 'multi' : 'single';
  const widget = asWord(selection.widget, SELECTION_WIDGETS) ?? (mode === 'multi' ? 'checkbox' : 'radio');
  return withoutAbsent({ mode, widget, required: asBoolean(selection.required), options } as const);
}

export function normalizeSelectionOption(value: unknown): SelectionOption | undefined {
  const option = asRecord(value) ?? {};
  const id = asNonEmptyString(option.id);
  if (!id) return undefined;
  return withoutAbsent({
    id,
    label: cleanText(option.label) || undefined,
    component: normalizeGeneratedComponent(option.component),
    disabled: asBoolean(option.disabled),
  });
}
