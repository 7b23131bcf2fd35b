import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';
import { insightTypeProperty } from './insight-types.ts';

/** Reports which insights the user gets to see in lists, each once for a list. */

export type InsightSurface = 'for_you_home' | 'insight_list';

interface InsightImpression {
  readonly id: string;
  /** What the analytics call its type. */
  readonly type?: string;
  readonly isRead?: boolean;
}

export function insightImpressionItem(
  card: { readonly id?: unknown; readonly type?: unknown; readonly read?: unknown } | null | undefined,
): InsightImpression | undefined {
  if (!card || typeof card.id !== 'string' || !card.id) return undefined;
  const { insight_type: type } = insightTypeProperty(card.type);
  return { id: card.id, ...(type && { type }), ...(typeof card.read === 'boolean' && { isRead: card.read }) };
}

const surfaced = new Set<string>();

export function reportInsightImpressions(surface: InsightSurface, items: readonly InsightImpression[]): void {
  for (const [position, { id, type, isRead }] of items.entries()) {
    const key = `${surface}:${id}`;
    if (surfaced.has(key)) continue;
    surfaced.add(key);
    trackEvent(ANALYTICS_EVENTS.INSIGHT_IMPRESSION, {
      ...{ insight_id: id, surface, position },
      ...(type && { insight_type: type }),
      ...(isRead !== undefined && { is_read: isRead }),
    });
  }
}
