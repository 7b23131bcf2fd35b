import type { LocalCard } from './model/local-card.ts';

export const GENERIC_CARD_PAYLOAD_TYPE = 'GenericCard';

/** Components that are drawn as the row of a file. */
export const FILE_ONLY_TYPES: ReadonlySet<string> = new Set(['Pdf', 'Doc', 'Sheet', 'Note']);

/** "reading": as wide as the text around the card; "fixed": as wide as all other cards. */
export function cardWidth({ type, payload }: LocalCard): 'reading' | 'fixed' {
  const cardType = payload?.type ?? type;
  const components = payload?.components ?? [];
  if (cardType === 'TaskCard' && components.some(({ type }) => type === 'Email')) return 'reading';
  if (cardType !== GENERIC_CARD_PAYLOAD_TYPE) return 'fixed';
  const isOnlyFiles = components.length > 0 && components.every(({ type }) => FILE_ONLY_TYPES.has(type));
  const asksForInput = Boolean(payload?.form?.fields.length || payload?.cta?.selection?.options.length);
  return isOnlyFiles || asksForInput ? 'fixed' : 'reading';
}
