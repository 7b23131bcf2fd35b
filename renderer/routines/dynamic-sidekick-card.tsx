import { useLayoutEffect, useMemo } from 'react';
import type { JsonRecord } from '../../common/loose-values.ts';
import { type DynamicCardProps, QueriedCard } from '../content/cards/dynamic/queried-card.tsx';
import { CARD_QUERY_SETTINGS, useRevalidateOnDwell, useVisibleCardRevalidation } from '../content/cards/dynamic/refresh.ts';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { sidekickCardEventMatches } from '../server/revalidation-options.ts';
import { sidekickDetailData } from './routine-data.ts';
import type { SidekickDetail } from './routine-detail.ts';

export function sidekickCardProps(data: SidekickDetail | undefined): JsonRecord | undefined {
  if (!data) return undefined;
  const { id, name, goal, tagline, status, icon, iconUrl, triggerText } = data.proactive;
  return { id, name, goal, tagline, status, icon, iconUrl, triggerText };
}

/** The routine as it is now, as the properties of a card. */
export function useDynamicSidekickCard(sidekickId: string, { dwelled, visible }: Pick<DynamicCardProps, 'dwelled' | 'visible'>) {
  const { options, bindMutate } = useVisibleCardRevalidation(sidekickCardEventMatches(sidekickId), visible);
  const { data, error, mutate } = useZeluQuery(
    sidekickDetailData,
    sidekickId,
    1,
    0,
    zeluQueryOptions({ revalidate: options, cacheSettings: CARD_QUERY_SETTINGS }),
  );
  useLayoutEffect(() => bindMutate(mutate), [bindMutate, mutate]);
  useRevalidateOnDwell(mutate, dwelled);
  return { props: useMemo(() => sidekickCardProps(data), [data]), queryError: error };
}

export function DynamicSidekickCard({ sidekickId, card, ctx, busy, appearance, ...gates }: DynamicCardProps & { sidekickId: string }) {
  const query = useDynamicSidekickCard(sidekickId, gates);
  return <QueriedCard card={card} ctx={ctx} busy={busy} appearance={appearance} type="SidekickCard" {...query} />;
}
