import { useEffect } from 'react';
import type { JsonRecord } from '../../common/server/area.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { type DynamicCardProps, QueriedCard } from '../content/cards/dynamic/queried-card.tsx';
import { useRevalidateOnDwell, useVisibleCardRevalidation } from '../content/cards/dynamic/refresh.ts';
import { agentCardToLocal, type LocalCard } from '../content/cards/model/local-card.ts';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { taskCardEventMatches } from '../server/revalidation-options.ts';

/** The task as it is now. */
export function useTaskCardDataQuery(taskId: string, { dwelled, visible }: Pick<DynamicCardProps, 'dwelled' | 'visible'>) {
  const { options, bindMutate } = useVisibleCardRevalidation(taskCardEventMatches(taskId), visible);
  const { data, error, mutate } = useZeluQuery(
    zeluServerSdk.tasks.cardData,
    taskId,
    'detailed',
    zeluQueryOptions({ revalidate: options, cacheSettings: { revalidateOnMount: false, revalidateOnFocus: false } }),
  );
  useEffect(() => bindMutate(mutate), [bindMutate, mutate]);
  useRevalidateOnDwell(mutate, dwelled);
  return { data, queryError: error };
}

/** The card with what was read for it, and with its own identity. */
export function taskCardDataLocalCard(card: LocalCard, { id_str, shell, slots }: JsonRecord): LocalCard {
  const { localId, cardId, messageId } = card;
  const read = agentCardToLocal({ cardId, type: 'TaskCard', shell, slots, dataSource: { id_str } }, messageId, 0);
  return { ...card, ...read, localId, cardId, messageId, type: 'TaskCard', status: 'ready' };
}

export function DynamicTaskCard({ taskId, card, ctx, busy, appearance, ...gates }: DynamicCardProps & { taskId: string }) {
  const { data, queryError } = useTaskCardDataQuery(taskId, gates);
  const resolvedCard = data && taskCardDataLocalCard(card, data);
  return (
    <QueriedCard
      card={card}
      ctx={ctx}
      busy={busy}
      appearance={appearance}
      type="TaskCard"
      resolvedCard={resolvedCard}
      queryError={queryError}
    />
  );
}
