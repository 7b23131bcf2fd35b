import { parseJson } from '../../common/loose-values.ts';

/** Remembers to which accounts a server has shown the feed. Until then, they see what was there before it. */

const STORAGE_KEY = 'zelu.home-feed.served.v1';

export const homeFeedAvailabilityScope = (agentBaseUrl: string, userId: number | undefined): string => `${agentBaseUrl}#${userId}`;

function servedScopes(): readonly unknown[] {
  const stored = parseJson(localStorage.getItem(STORAGE_KEY) ?? '');
  return Array.isArray(stored) ? stored : [];
}

export const wasHomeFeedServed = (scope: string): boolean => servedScopes().includes(scope);

export function recordHomeFeedAnswer(scope: string, isServed: boolean): void {
  if (wasHomeFeedServed(scope) === isServed) return;
  const others = servedScopes().filter((served) => served !== scope);
  localStorage.setItem(STORAGE_KEY, JSON.stringify(isServed ? [...others, scope] : others));
}
