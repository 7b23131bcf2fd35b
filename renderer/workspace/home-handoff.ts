import { useEffect, useState } from 'react';
import { onAccountChange } from '../store.ts';
import { useShown } from '../ui/transitions/use-shown.ts';
import type { RouteDetailTarget } from './navigation/targets.ts';

/** What the home page hands over to a page that it opens: how it was opened, and whom to tell that the user has seen it. */
export interface HomeDetailHandoff {
  readonly insight?: { readonly displayRevision: number; readonly origin?: object };
  /** Where to begin; without a position, at the start. */
  readonly timeline?: { readonly seq?: number };
  readonly onShown?: () => void;
}

/** The pages that take one. */
export type HandoffPage = Extract<RouteDetailTarget, { routeId: 'task' | 'insight' | 'recap' }>;

/** Handed over, and not yet taken. */
const pending = new Map<string, HomeDetailHandoff>();

/** The same for one record however it is opened: neither a recap's tab nor its source counts. */
function pageKey(page: HandoffPage): string {
  switch (page.routeId) {
    case 'task':
      return JSON.stringify([page.routeId, page.taskId]);
    case 'insight':
      return JSON.stringify([page.routeId, page.insightId]);
    case 'recap':
      return JSON.stringify([page.routeId, page.listeningChatId, page.recapId]);
  }
}

/** Call it just before the page is opened. */
export const offerHomeDetailHandoff = (page: HandoffPage, handoff: HomeDetailHandoff): void => void pending.set(pageKey(page), handoff);

export const peekHomeDetailHandoff = (page: HandoffPage): HomeDetailHandoff | undefined => pending.get(pageKey(page));

export function claimHomeDetailHandoff(handoff: HomeDetailHandoff): void {
  for (const [key, each] of pending) if (each === handoff) pending.delete(key);
}

export const clearHomeDetailHandoff = (): void => pending.clear();

onAccountChange(clearHomeDetailHandoff);

/** What the home page has handed over to this page, for as long as the page shows the same record. */
export function useHomeDetailHandoff(page: HandoffPage | undefined): HomeDetailHandoff | undefined {
  const key = page && pageKey(page);
  const take = () => ({ key, handoff: page && peekHomeDetailHandoff(page) });
  const [taken, setTaken] = useState(take);
  if (taken.key !== key) setTaken(take());
  const handoff = taken.key === key ? taken.handoff : undefined;
  useEffect(() => {
    if (handoff) claimHomeDetailHandoff(handoff);
  }, [handoff]);
  return handoff;
}

/** Tells the home page once that the user has seen what it has opened. */
export const useHomeDetailShown = (handoff: HomeDetailHandoff | undefined, ready: boolean): void =>
  useShown(ready ? handoff : undefined, ({ onShown }) => onShown?.());
