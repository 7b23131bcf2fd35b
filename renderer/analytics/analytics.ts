import { ANALYTICS_EVENTS, type AnalyticsEvent } from '../../common/analytics/events.ts';
import { createLogger } from '../../common/logger.ts';
import type { AuthUserInfo } from '../../common/sign-in.ts';

/** Product analytics of the pages. Nothing is sent anywhere yet; exceptions show in the page's log. */

const logger = createLogger('analytics');

export { ANALYTICS_EVENTS };

/** Absent ones aren't sent. */
type Properties = Readonly<Record<string, string | number | boolean | null | undefined>>;

export function trackEvent(_name: AnalyticsEvent, _properties: Properties): void {}

/** For each place of the workspace that the user comes to, by its URL. */
export function trackPageView(_url: string): void {}

export function captureRendererException(error: unknown, properties: Properties): void {
  logger.error('An exception was caught:', error, properties);
}

/** Answers whether later events are tied to the user. */
export function identifyAnalyticsUser(_user: AuthUserInfo): boolean {
  return false;
}

export function resetAnalyticsIdentity(): void {}
