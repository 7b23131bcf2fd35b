import { useLayoutEffect } from 'react';
import type { JsonRecord } from '../../common/loose-values.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { type DynamicCardProps, QueriedCard } from '../content/cards/dynamic/queried-card.tsx';
import { CARD_QUERY_SETTINGS, useRevalidateOnDwell, useVisibleCardRevalidation } from '../content/cards/dynamic/refresh.ts';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { todoCardEventMatches } from '../server/revalidation-options.ts';

/** The to-dos as they are now, as the properties of a card. */
export function useDynamicTodoCard(todoIds: readonly string[], { dwelled, visible }: Pick<DynamicCardProps, 'dwelled' | 'visible'>) {
  const { options, bindMutate } = useVisibleCardRevalidation(todoCardEventMatches(todoIds), visible);
  const { data, error, mutate } = useZeluQuery(
    zeluServerSdk.tasks.todoCardData,
    todoIds,
    zeluQueryOptions({ revalidate: options, cacheSettings: CARD_QUERY_SETTINGS }),
  );
  useLayoutEffect(() => bindMutate(mutate), [bindMutate, mutate]);
  useRevalidateOnDwell(mutate, dwelled);
  return { props: data?.shell as JsonRecord | undefined, queryError: error };
}

export function DynamicTodoCard({ todoIds, card, ctx, busy, appearance, ...gates }: DynamicCardProps & { todoIds: readonly string[] }) {
  const query = useDynamicTodoCard(todoIds, gates);
  return <QueriedCard card={card} ctx={ctx} busy={busy} appearance={appearance} type="TodoCard" {...query} />;
}
