import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import type { RecentTask, RoutineUpdate } from './desktop-home.ts';

/** Reports what the user gets to see on home without the feed, each thing once. */

const SEEN = { surface: 'for_you_home', exposure_method: 'rendered' };
const surfacedTasks = new Set<string>();
const surfacedOutputs = new Set<string>();

export function reportTaskSuggestionImpressions(tasks: readonly Pick<RecentTask, 'id' | 'status'>[]): void {
  for (const { id, status } of tasks) {
    if (status !== 'sugg' || surfacedTasks.has(id)) continue;
    surfacedTasks.add(id);
    trackEvent(ANALYTICS_EVENTS.TASK_SUGGESTION_IMPRESSION, { task_id: id, ...SEEN });
  }
}

export function reportRoutineOutputImpressions(routines: readonly Pick<RoutineUpdate, 'id' | 'items'>[]): void {
  for (const { id: routineId, items } of routines) {
    for (const { id } of items) {
      const key = `${routineId}:${id}`;
      if (!id || surfacedOutputs.has(key)) continue;
      surfacedOutputs.add(key);
      trackEvent(ANALYTICS_EVENTS.ROUTINE_OUTPUT_IMPRESSION, { routine_id: routineId, output_id: id, ...SEEN });
    }
  }
}
