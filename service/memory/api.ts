import type { ServiceContext } from '../context.ts';
import { followSources } from './follow-sources.ts';
import { topics } from './topics-api.ts';

/** What the assistant remembers, and what the user's work is about. */
export function memory(context: ServiceContext): void {
  followSources(context);
  topics(context);
}
