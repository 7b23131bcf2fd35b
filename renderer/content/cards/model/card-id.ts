import { asNonEmptyString, type JsonRecord } from '../../../../common/loose-values.ts';

/**
 * The ids under which the server keeps what the user answered in a card. They must come out the same at every
 * start and on every computer, also for cards that name none: then the id is made of the card's content.
 */

const EXPLICIT_ID_FIELDS = ['cardId', 'card_id'] as const;
const CARD_ID_FIELDS: ReadonlySet<string> = new Set(EXPLICIT_ID_FIELDS);
const FALLBACK_ID_MAX_SERIALIZE_DEPTH = 8;

let keyOrder: Intl.Collator | undefined;

/**
 * Fixed, whatever the interface's language: another order of the keys would be another id.
 * Making the collator takes long, so the first page doesn't wait for it.
 */
function compareKeys(a: string, b: string): number {
  keyOrder ??= new Intl.Collator('en');
  return keyOrder.compare(a, b);
}

export function explicitCardId(card: JsonRecord): string | undefined {
  for (const field of EXPLICIT_ID_FIELDS) {
    const id = asNonEmptyString(card[field]);
    if (id) return id;
  }
  return undefined;
}

export function getCardId(card: JsonRecord, messageId: string, index: number, fallbackOccurrence: number): string {
  const explicit = explicitCardId(card);
  if (explicit) return explicit;
  const base = stableCardFallbackBase(card);
  if (!base) return `${messageId}-card-${index}`;
  return `${messageId}-card-${base}${fallbackOccurrence > 0 ? `-${fallbackOccurrence}` : ''}`;
}

/** A short text that is equal for equal content. */
export function stableCardFallbackBase(card: JsonRecord): string {
  const text = stableSerializeForCardId(card, new Set(), 0);
  return text === undefined || text === '{}' ? '' : fingerprint(text);
}

/** 64 bits by the FNV-1a rule over the code units. */
function fingerprint(text: string): string {
  let hash = 0xcbf29ce484222325n;
  for (let at = 0; at < text.length; at++) hash = BigInt.asUintN(64, (hash ^ BigInt(text.charCodeAt(at))) * 0x100000001b3n);
  return hash.toString(36);
}

/** JSON without the id fields, its keys in one order. `seen` holds the objects around the value. */
export function stableSerializeForCardId(value: unknown, seen: Set<unknown>, depth: number): string | undefined {
  if (typeof value === 'function' || typeof value === 'symbol' || value === undefined) return undefined;
  if (typeof value !== 'object' || value === null) return JSON.stringify(value);
  if (seen.has(value)) return undefined;
  if (depth >= FALLBACK_ID_MAX_SERIALIZE_DEPTH) return '"[MaxDepth]"';
  seen.add(value);
  const serialize = (member: unknown) => stableSerializeForCardId(member, seen, depth + 1);
  const text = Array.isArray(value) ? `[${present(value.map(serialize)).join()}]` : `{${members(value, serialize).join()}}`;
  seen.delete(value);
  return text;
}

const members = (record: object, serialize: (value: unknown) => string | undefined): string[] =>
  Object.entries(record)
    .filter(([key]) => !CARD_ID_FIELDS.has(key))
    .sort(([a], [b]) => compareKeys(a, b))
    .flatMap(([key, value]) => {
      const text = serialize(value);
      return text === undefined ? [] : [`${JSON.stringify(key)}:${text}`];
    });

const present = (texts: readonly (string | undefined)[]) => texts.filter((text) => text !== undefined);
