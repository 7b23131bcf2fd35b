import type { InsightCard, InsightDetail, InsightSource, InsightTopic } from '../../common/insights.ts';
import type { ServiceContext } from '../context.ts';
import { titleOf } from '../recaps/recaps.ts';
import type { Insight } from './insights.ts';

/** How pages show insights: their sources and topics as these are now. */

type Sources = Pick<ServiceContext, 'insights' | 'chats' | 'recaps' | 'topics'>;

/** The recaps that it rests on, as far as they are still there. */
function sourcesOf(insight: Insight, { insights, chats, recaps }: Sources): InsightSource[] {
  const { account } = insight;
  return insights.basesOf(insight).flatMap(({ kind, ref }) => {
    const recap = kind === 'recap' ? recaps.find(account, { chat: Number(ref) }) : undefined;
    if (!recap) return [];
    return { type: 'listening', label: chats.find(account, recap.chat)?.title || titleOf(recap), ref };
  });
}

function topicsOf({ account, name }: Insight, { topics }: Sources): InsightTopic[] {
  const found = name.split(/\s+/).flatMap((word) => topics.named(account, [word]) ?? []);
  return [...new Map(found.map(({ id, title }) => [id, { id: String(id), name: title }])).values()];
}

function baseOf(insight: Insight, sources: readonly InsightSource[]) {
  const { id, type, title, summary, why_now, written_at: created_at, revision: display_revision } = insight;
  const source = { primary: sources[0] ?? null, count: sources.length };
  return { id: String(id), type, title, summary, why_now, created_at, source, display_revision };
}

export const toCard = (insight: Insight, sources: Sources): InsightCard => ({
  ...baseOf(insight, sourcesOf(insight, sources)),
  read: insight.is_read === 1,
});

export function toDetail(insight: Insight, sources: Sources): InsightDetail {
  const { hero, thinking, next_actions } = insight;
  const own = sourcesOf(insight, sources);
  const topics = topicsOf(insight, sources);
  return { ...baseOf(insight, own), hero, thinking, next_actions, sources: own, related_topics: topics, primary_topic: topics[0] ?? null };
}
