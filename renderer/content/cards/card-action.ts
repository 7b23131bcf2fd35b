import { asRecord, asWord, cleanText, firstText } from '../../../common/loose-values.ts';
import type { CardAction } from './card-context.ts';

const VARIANTS = ['primary', 'secondary', 'destructive'] as const;

/** One entry of a card's list of actions; nothing when it doesn't say what to do. */
export function resolveAction(raw: unknown): CardAction | undefined {
  const record = asRecord(raw) ?? {};
  const action = firstText(record, ['path', 'actionPath', 'action']);
  if (!action) return undefined;
  return { action, label: cleanText(record.label) || action, variant: asWord(record.variant, VARIANTS), raw: record };
}

/** What a card is there for is one thing: only the button for it may stand out. This is how the others look. */
export const variantBesideLead = ({ variant }: Pick<CardAction, 'variant'>) => (variant === 'destructive' ? variant : 'secondary');
