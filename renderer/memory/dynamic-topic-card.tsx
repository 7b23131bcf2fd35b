import { useEffect, useMemo } from 'react';
import { asRecord, cleanText, firstText } from '../../common/loose-values.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';
import type { CardContext } from '../content/cards/card-context.ts';
import { type DynamicCardProps, QueriedCard } from '../content/cards/dynamic/queried-card.tsx';
import { CARD_QUERY_SETTINGS, useRevalidateOnDwell } from '../content/cards/dynamic/refresh.ts';
import type { CardPayload } from '../content/cards/model/card-payload.ts';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';

/** A topic, as it was at one moment. */

export const getDynamicTopicCardId = (payload: CardPayload | undefined): string | undefined =>
  payload?.type === 'TopicCard' ? firstText(payload.dataSource ?? {}, ['topic_id', 'topicId']) || undefined : undefined;

export const getDynamicTopicMomentId = (payload: CardPayload | undefined): string =>
  firstText(payload?.dataSource ?? {}, ['moment_id', 'momentId']);

export function useDynamicTopicCard(topicId: string, { card, dwelled }: Pick<DynamicCardProps, 'card' | 'dwelled'>) {
  const request = { topic_id: topicId, moment_id: getDynamicTopicMomentId(card.payload) };
  const options = zeluQueryOptions({ cacheSettings: CARD_QUERY_SETTINGS });
  const { data, error, mutate } = useZeluQuery(zeluServerSdk.topic.cardDetail, request, options);
  useRevalidateOnDwell(mutate, dwelled);
  const props = useMemo(() => {
    const shown = asRecord(asRecord(data)?.card);
    return shown && { ...shown, topic_id: topicId };
  }, [data, topicId]);
  return { props, queryError: error, blockState: cleanText(asRecord(props)?.event_type) || undefined };
}

/** What was reported as shown, for as long as the page lives. */
const reported = new Set<string>();

export function DynamicTopicCard({ topicId, ...props }: DynamicCardProps & { topicId: string }) {
  const { chatId, visible, ctx } = props;
  const { blockState, ...data } = useDynamicTopicCard(topicId, props);
  useEffect(() => {
    const key = `${chatId} ${topicId} ${blockState}`;
    if (chatId === undefined || !blockState || !visible || reported.has(key)) return;
    reported.add(key);
    trackEvent(ANALYTICS_EVENTS.TOPIC_BLOCK_SHOWN, {
      topic_block_state: blockState,
      topic_id: topicId,
      chat_id: String(chatId),
      source: 'main',
    });
  }, [chatId, topicId, blockState, visible]);

  const reporting = useMemo<CardContext>(() => {
    const { onNavigate } = ctx;
    if (chatId === undefined || !blockState || !onNavigate) return ctx;
    return {
      ...ctx,
      onNavigate(target) {
        if (target.kind === 'topic') {
          trackEvent(ANALYTICS_EVENTS.TOPIC_BLOCK_OPENED, { topic_block_state: blockState, topic_id: topicId, chat_id: String(chatId) });
        }
        onNavigate(target);
      },
    };
  }, [ctx, chatId, topicId, blockState]);
  return <QueriedCard {...props} {...data} ctx={reporting} type="TopicCard" />;
}
