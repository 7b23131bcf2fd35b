import { type Insight, isCurrent } from '../insights/insights.ts';
import type { HomeEntry, HomeSource, HomeSources } from './source.ts';

/** What Zelu noticed across meetings. */

const WORDS_A_SECOND = 4;

const readingSeconds = ({ summary, why_now, hero, thinking }: Insight): number =>
  Math.ceil(JSON.stringify([summary, why_now, hero, thinking]).split(/\s+/).length / WORDS_A_SECOND);

function toEntry(insight: Insight, { insights }: HomeSources): HomeEntry {
  const { id, type: insight_type, title, summary, written_at: time, revision: display_revision, is_read } = insight;
  const insight_id = String(id);
  return {
    ...{ id, time },
    show: () => ({
      shown: {
        ...{ kind: 'insight', insight_id, insight_type, title, summary, cover_url: null, reading_seconds: readingSeconds(insight) },
        ...{ detail: { kind: 'insight', insight_id, display_revision }, chat: { kind: 'insight', insight_id } },
      },
      marks: { read_state: is_read ? 'read' : 'unread' },
    }),
    markRead: () => insights.markRead(insight),
  };
}

export const noticedInsights: HomeSource = {
  name: 'insight',
  list: ({ account, routine }, after, limit, sources) =>
    routine === undefined ? sources.insights.list(account, 'active', limit, after).map((insight) => toEntry(insight, sources)) : [],
  find: (account, id, sources) => {
    const insight = sources.insights.find(account, id);
    return insight && isCurrent(insight) ? toEntry(insight, sources) : undefined;
  },
};
