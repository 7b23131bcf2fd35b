/** The name under which a user's reports stand, so that none of them holds an account. */
export const ANALYTICS_USER_ID_PATTERN = /^au_[0-9a-f]{32}$/;

export const isAnalyticsUserId = (value: unknown): value is string => typeof value === 'string' && ANALYTICS_USER_ID_PATTERN.test(value);
