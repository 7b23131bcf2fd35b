import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { text } from '../input.ts';
import { followSources } from './follow-sources.ts';
import { searchAll } from './search.ts';
import { topics } from './topics-api.ts';

const HomeRequest = v.object({ timezone: v.optional(text, '') });
const SearchRequest = v.object({ query: v.optional(text, ''), scopes: v.optional(v.array(text), ['all']) });

/** What the assistant remembers, and what the user's work is about. */
export function memory(context: ServiceContext): void {
  const { agent, listedFiles, skills, topics: stored } = context;
  followSources(context);
  topics(context);
  agent
    .on('POST /agent/memory-home', HomeRequest, ({ account, body: { timezone } }) => {
      const breakdown = { topics: stored.count(account), files: listedFiles.count(account), skills: skills.list(account).length };
      const counts = Object.entries(breakdown);
      return {
        timezone,
        generated_at: Math.floor(Date.now() / 1000),
        memory_count: { total: counts.reduce((sum, [, count]) => sum + count, 0), breakdown },
        directories: counts.map(([key, count]) => ({ key, count })),
        recent: [],
        suggestions: [],
      };
    })
    .on('POST /agent/memory-search', SearchRequest, async ({ account, body: { query, scopes } }) => ({
      results: await searchAll(context, account, query, scopes),
    }));
}
