import { ANALYTICS_APP_NAME, ANALYTICS_PROJECT_KEY, AnalyticsClient } from '../../common/analytics/client.ts';
import { ANALYTICS_EVENTS, type AnalyticsEvent } from '../../common/analytics/events.ts';
import { exceptionProperties } from '../../common/analytics/exceptions.ts';
import { type Properties, sanitizeDesktopAnalyticsProperties } from '../../common/analytics/properties.ts';
import { isAnalyticsUserId } from '../../common/analytics/user-id.ts';
import { createLogger } from '../../common/logger.ts';
import type { ReleaseSnapshot } from '../../common/release.ts';
import type { AuthUserInfo } from '../../common/sign-in.ts';
import { nextIdleTime } from '../idle.ts';
import { parseWorkspaceUrl } from '../workspace/navigation/urls.ts';
import { becomeNobody, becomeUser, distinctId, migratePersistedIdentityIfNeeded } from './identity.ts';
import { readUpdateDepthDiagnostics } from './update-depth.ts';
import { isFirstActivityToday, userActivityForEvent } from './user-activity.ts';

/**
 * What a page reports of its use and its failures, to the local service. None of this ever fails, and before `initAnalytics`
 * nothing is reported.
 */

export { ANALYTICS_EVENTS };

const logger = createLogger('analytics');

const LISTENING_PROACTIVE_FLAG = 'listening-proactive';
const LISTENING_ANALYTICS_SCHEMA_VERSION = 1;
const LISTENING_RECAP_EVENTS: readonly string[] = [
  ANALYTICS_EVENTS.LISTENING_RECAP_ACTION,
  ANALYTICS_EVENTS.LISTENING_RECAP_CARD_VIEWED,
  ANALYTICS_EVENTS.LISTENING_RECAP_VIEWED,
];

/** "exceptions" reports failures alone. */
export type AnalyticsScope = 'full' | 'exceptions';

let activeScope: AnalyticsScope | undefined;
let client: AnalyticsClient | undefined;
let commonProperties: Properties = {};

/** Call it once, before the page is drawn. */
export function initAnalytics(scope: AnalyticsScope = 'full'): void {
  if (activeScope) return;
  activeScope = scope;
  const { config, app } = window.zelu ?? {};
  client = new AnalyticsClient({ baseUrl: config?.apiBaseUrl ?? '', ownProperties: { token: ANALYTICS_PROJECT_KEY } });
  migratePersistedIdentityIfNeeded();
  commonProperties = {
    app_name: ANALYTICS_APP_NAME,
    platform: 'desktop',
    app_platform: app?.platform,
    app_version: app?.version,
    mode: app?.edition === 'production' ? 'live' : 'dev',
    environment: app?.edition === 'production' ? 'production' : 'development',
    process_type: 'renderer',
    $device_id: config?.deviceId,
  };
  window.addEventListener('error', ({ error, message }) => report(error ?? message, { error_origin: 'window-error' }));
  window.addEventListener('unhandledrejection', ({ reason }) => report(reason, { error_origin: 'window-unhandled-rejection' }));
  window.addEventListener('pagehide', () => client?.sendRest());
  // The page needs its first moments for itself.
  void nextIdleTime().then(() => {
    followServerEnvironment();
    void readProactiveVariant();
  });
}

function followServerEnvironment(): void {
  const release = window.zelu?.release;
  let hasChanged = false;
  const follow = ({ server }: ReleaseSnapshot) => {
    commonProperties = { ...commonProperties, server_environment: server.environment };
  };
  release?.onChanged?.((snapshot) => {
    hasChanged = true;
    follow(snapshot);
  });
  release?.getSnapshot().then(
    (snapshot) => hasChanged || follow(snapshot),
    () => {}, // It stays unknown.
  );
}

/** Whether the assistant speaks up by itself is tried out with some users. The main process keeps it for the next listening. */
async function readProactiveVariant(): Promise<void> {
  if (activeScope !== 'full' || !client) return;
  const id = distinctId();
  const { [LISTENING_PROACTIVE_FLAG]: variant } = await client.readFeatureFlags(id);
  // Somebody else may have signed in meanwhile, who has another.
  if (distinctId() !== id) return;
  await window.zelu?.listening?.setProactiveVariant(typeof variant === 'string' ? variant : '').catch(() => {});
}

export function trackEvent(name: AnalyticsEvent, properties?: Properties): void {
  if (activeScope !== 'full') return;
  if (name === ANALYTICS_EVENTS.USER_ACTIVE) return reportUserActivity(properties ?? {});
  if (!properties) return capture(name, {});
  const version = LISTENING_RECAP_EVENTS.includes(name) && { schema_version: LISTENING_ANALYTICS_SCHEMA_VERSION };
  capture(name, sanitizeDesktopAnalyticsProperties({ ...version, ...properties }, name));
  const activity = userActivityForEvent(name, properties);
  if (activity) reportUserActivity({ ...activity });
}

function reportUserActivity(activity: Properties): void {
  if (isFirstActivityToday(activity)) capture(ANALYTICS_EVENTS.USER_ACTIVE, sanitizeDesktopAnalyticsProperties(activity));
}

const capture = (event: string, properties: Properties) =>
  client?.capture({ distinctId: distinctId(), event, properties: { ...commonProperties, ...properties } });

/** For each place of the workspace that the user comes to, by its URL, which itself is never told. */
export function trackPageView(url: string): void {
  if (activeScope === 'full') capture('$pageview', { target_screen: parseWorkspaceUrl(url)?.routeId });
}

/** `error_origin` names the feature and the step. */
export function captureRendererException(error: unknown, properties: Properties): void {
  logger.error('An exception was caught:', error, properties);
  report(error, properties);
}

function report(error: unknown, properties: Properties): void {
  if (!activeScope) return;
  const update_depth_diagnostics = readUpdateDepthDiagnostics(error);
  const admitted = exceptionProperties(error, { ...properties, ...(update_depth_diagnostics && { update_depth_diagnostics }) });
  if (admitted) client?.captureException(error, distinctId(), { ...commonProperties, ...admitted });
}

/** Answers whether later events are tied to the user. */
export function identifyAnalyticsUser({ analyticsUserId }: Pick<AuthUserInfo, 'analyticsUserId'>): boolean {
  if (!isAnalyticsUserId(analyticsUserId)) return false;
  if (becomeUser(analyticsUserId)) void readProactiveVariant();
  return true;
}

export function resetAnalyticsIdentity(): void {
  becomeNobody();
  void readProactiveVariant();
}

/** Nobody is signed in, though a user of an earlier run may still be known. */
export function forgetEarlierUser(): void {
  if (isAnalyticsUserId(distinctId())) resetAnalyticsIdentity();
}

export const isAnalyticsUserIdentified = (analyticsUserId: string | undefined): boolean =>
  isAnalyticsUserId(analyticsUserId) && distinctId() === analyticsUserId;
