import { ANALYTICS_EVENTS, type AnalyticsEvent } from '../../common/analytics/events.ts';
import type { Properties } from '../../common/analytics/properties.ts';

/** What counts as using one of the features that the makers look at every day. */

export interface UserActivity {
  readonly feature: string;
  readonly source: string;
}

const ACTION_FEATURES: Readonly<Partial<Record<AnalyticsEvent, string>>> = {
  [ANALYTICS_EVENTS.CAPTURE_CREATED]: 'listening',
  [ANALYTICS_EVENTS.LISTENING_RECAP_ACTION]: 'listening',
  [ANALYTICS_EVENTS.LISTENING_RECAP_SHARED]: 'listening',
  [ANALYTICS_EVENTS.LISTENING_RECAP_VIEWED]: 'listening',
  [ANALYTICS_EVENTS.LISTENING_TRANSCRIPT_TOGGLED]: 'listening',
  [ANALYTICS_EVENTS.QUICK_CAPTURE_ENTRY_SELECTED]: 'listening',
  [ANALYTICS_EVENTS.INSIGHT_ACTION]: 'insight',
  [ANALYTICS_EVENTS.INSIGHT_ASK_ZELU]: 'insight',
  [ANALYTICS_EVENTS.INSIGHT_SOURCE_OPENED]: 'insight',
  [ANALYTICS_EVENTS.INSIGHT_VIEWED]: 'insight',
  [ANALYTICS_EVENTS.TASK_ASK_ZELU]: 'task',
  [ANALYTICS_EVENTS.TASK_COMPLETED]: 'task',
  [ANALYTICS_EVENTS.TASK_CTA_CLICKED]: 'task',
  [ANALYTICS_EVENTS.TASK_DELETED]: 'task',
  [ANALYTICS_EVENTS.TASK_DETAIL_OPENED]: 'task',
  [ANALYTICS_EVENTS.TASK_FOLLOWUP_ADOPTED]: 'task',
  [ANALYTICS_EVENTS.TASK_SOURCE_OPENED]: 'task',
  [ANALYTICS_EVENTS.TASK_SUGGESTION_DISMISSED]: 'task',
};

function featureOf(event: AnalyticsEvent, { item_type, phase }: Properties): string | undefined {
  if (event === ANALYTICS_EVENTS.FOR_YOU_ITEM_OPENED) return item_type === 'insight' ? 'insight' : 'task';
  if (event === ANALYTICS_EVENTS.INSIGHT_FEEDBACK && phase === 'clicked') return 'insight';
  return ACTION_FEATURES[event];
}

export function userActivityForEvent(event: AnalyticsEvent, properties: Properties): UserActivity | null {
  const feature = featureOf(event, properties);
  if (feature === undefined) return null;
  const source = properties.source ?? properties.surface;
  return { feature, source: typeof source === 'string' ? source : event };
}

let activeDay = '';
const activeFeatures = new Set<unknown>();

/** Whether this is the feature's first use today. What happens while the user looks elsewhere is no use of it. */
export function isFirstActivityToday({ feature }: Properties): boolean {
  if (document.hidden || !document.hasFocus()) return false;
  const today = new Date().toDateString();
  if (today !== activeDay) activeFeatures.clear();
  activeDay = today;
  if (activeFeatures.has(feature)) return false;
  activeFeatures.add(feature);
  return true;
}
