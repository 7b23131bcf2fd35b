import { isRecord } from '../server/answers.ts';
import { ANALYTICS_EVENTS } from './events.ts';

/**
 * What may be told of Zelu's use: identifiers, short words from known lists, counts, durations and flags, but no text of
 * the user's. Every report passes these rules in the process that makes it, twice: when it is made, and when it is sent.
 */

export type Properties = Readonly<Record<string, unknown>>;

/** What the service says of an item of the home feed or an insight, for whoever reports on it. */
export const SERVER_ANALYTICS_PROPERTY = 'server_analytics';
const SERVER_ANALYTICS_STRING_LENGTH = 64;
const SERVER_ANALYTICS_LIMIT = 20;
const MAX_DEVICE_NAME_LENGTH = 256;

const SAFE_TOKEN = /^[A-Za-z0-9][A-Za-z0-9_.-]{0,63}$/;
const SCRUBBED_MESSAGE = /^[A-Za-z0-9[][A-Za-z0-9 _.,:;()[\]/-]{0,159}$/;
const HOME_OPAQUE_ID = /^[A-Za-z0-9._:~-]{1,128}$/;
const SERVER_ANALYTICS_KEY = /^[a-z][a-z0-9_]{0,39}$/;
const IDENTIFIER_KEY = /(^|_)(id|ids|uuid|uuids)(_|$)/;
const NUMBER_KEY_END = /_(ms|count|length|bytes|size|code|status|attempts?)$/;
const BOOLEAN_KEY = /^(has|is)_|_(enabled|available|granted)$/;

const words = (text: string): ReadonlySet<string> => new Set(text.trim().split(/\s+/));

/** The client's own identifier says who reports. */
const BLOCKED_IDENTIFIER_KEYS = words('user_id user_ids analytics_user_id analytics_user_ids');
const SERVER_ANALYTICS_RESERVED_KEYS = words('snapshot_id candidate_id candidate_version rank');
const SDK_IDENTITY_KEYS = words('distinct_id token');

const SAFE_STRING_KEYS = words(`
  action activation_status app_name app_platform app_version capture_type card_height_bucket card_type channel chat_type
  child_name child_type code content_state content_type cta decision decision_source detail_type device_type direction directory
  end_reason environment endpoint_key entry error_boundary error_message error_origin error_reason event_type exposure_method
  exit_actor exit_origin exit_reason failure_reason file_type first_event feature from_device_type from_language from_status
  insight_type item_type kind landing_outcome last_error_kind link_health listening_status_before maturity meeting_app
  meeting_app_output meeting_phase method mic_state mic_capture_state mode object_type outcome owner_device_type permission phase
  platform preview_mode process_type previous_phase previous_owner_device_type previous_status reason reason_codes result_type
  row_type scope section section_key selection_source sample_reason session_status server_environment sdk_stop_outcome
  skill_source source source_filter source_type state step status stop_reason surface system_state system_audio_capture_state tab
  target_screen target_type task_status thermal_state_max to_language to_status topic_block_state trigger_source
  update_check_source variant version window
`);
const SAFE_NUMBER_KEYS = words(`
  action_index attempts days_from_today duration_minutes batches_failed helper_generation batches_ok code error_code exit_code
  max_queue_depth minimum_free_bytes position result_index retries schema_version seconds_to_meeting_end seconds_to_meeting_start
  segments_uploaded system_output_volume_percent
`);
const SAFE_BOOLEAN_KEYS = words(`
  changed enabled entry_selected expanded feed_override had_form listening_active moved muted navigable packaged paused
  process_person_profile retry super_user thumbnail_shown
`);
/** Of the analytics client itself. */
const CLIENT_KEYS: ReadonlySet<string> = new Set(['$lib', '$lib_version', '$feature_flag', '$feature_flag_response']);

const FEED_EVENTS: ReadonlySet<string> = new Set([
  ANALYTICS_EVENTS.FOR_YOU_ITEM_IMPRESSION,
  ANALYTICS_EVENTS.FOR_YOU_ITEM_OPENED,
  ANALYTICS_EVENTS.FOR_YOU_FEED_VIEWED,
]);
const INSIGHT_DETAIL_EVENTS: ReadonlySet<string> = new Set([
  ANALYTICS_EVENTS.INSIGHT_VIEWED,
  ANALYTICS_EVENTS.INSIGHT_ACTION,
  ANALYTICS_EVENTS.INSIGHT_ASK_ZELU,
  ANALYTICS_EVENTS.INSIGHT_SOURCE_OPENED,
  ANALYTICS_EVENTS.INSIGHT_SHARE_RESULT,
  ANALYTICS_EVENTS.INSIGHT_FEEDBACK,
  ANALYTICS_EVENTS.INSIGHT_DETAIL_EXITED,
]);

const FEED_ID_KEYS = words('feed_id feed_session_id item_id candidate_id');
const INSIGHT_ORIGIN_KEYS = words('from_feed_session_id from_candidate_id');
const FEED_TOKEN_KEYS = words('feed_schema_version policy_version item_type item_kind content_kind open_target open_action');

/** The form in which a key is looked up: "$deviceId" as "device_id". What is sent keeps its own. */
export const canonicalKey = (key: string): string =>
  key
    .replace(/^\$+/, '')
    .replace(/([a-z0-9])([A-Z])/g, '$1_$2')
    .toLowerCase();

export const isBlockedIdentifierKey = (key: string): boolean => BLOCKED_IDENTIFIER_KEYS.has(key);
export const isSafeStringValue = (key: string, value: string): boolean =>
  (key === 'error_message' ? SCRUBBED_MESSAGE : SAFE_TOKEN).test(value);
export const isSafeNumberKey = (key: string): boolean => SAFE_NUMBER_KEYS.has(key) || NUMBER_KEY_END.test(key);
export const isSafeBooleanKey = (key: string): boolean => SAFE_BOOLEAN_KEYS.has(key) || BOOLEAN_KEY.test(key);

const matches = (form: RegExp, value: unknown): boolean => typeof value === 'string' && form.test(value);
const isToken = (value: unknown): boolean => matches(SAFE_TOKEN, value);
const isWholeFrom = (least: number, value: unknown): boolean => Number.isSafeInteger(value) && (value as number) >= least;

/** Of what the service has said, what may be sent on. */
export function admitServerAnalyticsProperties(value: unknown): Properties {
  if (!isRecord(value)) return {};
  const admitted = Object.entries(value).filter(
    ([key, entry]) =>
      SERVER_ANALYTICS_KEY.test(key) &&
      !SERVER_ANALYTICS_RESERVED_KEYS.has(key) &&
      !SDK_IDENTITY_KEYS.has(key) &&
      !isBlockedIdentifierKey(key) &&
      (typeof entry === 'boolean' ||
        Number.isFinite(entry) ||
        (typeof entry === 'string' && entry.length <= SERVER_ANALYTICS_STRING_LENGTH)),
  );
  return Object.fromEntries(admitted.sort(([a], [b]) => (a < b ? -1 : 1)).slice(0, SERVER_ANALYTICS_LIMIT));
}

interface Circumstances {
  readonly eventName: string | undefined;
  /** The event tells of the home feed, in the form whose identifiers only the service understands. */
  readonly isFeed: boolean;
  /** The insight was opened from there. */
  readonly isFromFeed: boolean;
}

/** What is sent of a property; nothing where it is dropped. The first rule that matches decides, also when it refuses the value. */
function admit(key: string, value: unknown, { eventName, isFeed, isFromFeed }: Circumstances): unknown {
  if (value === null || value === undefined) return undefined;
  const keepIf = (isAdmitted: boolean) => (isAdmitted ? value : undefined);

  if (key === SERVER_ANALYTICS_PROPERTY) {
    if (!isFromFeed && !(isFeed && eventName !== ANALYTICS_EVENTS.FOR_YOU_FEED_VIEWED)) return undefined;
    const admitted = admitServerAnalyticsProperties(value);
    return Object.keys(admitted).length > 0 ? admitted : undefined;
  }
  if (eventName === ANALYTICS_EVENTS.DEFAULT_AUDIO_DEVICE_CHANGED && key === 'device_name' && typeof value === 'string') {
    return (
      value
        .replace(/\p{Cc}/gu, '')
        .trim()
        .slice(0, MAX_DEVICE_NAME_LENGTH) || undefined
    );
  }
  if (key === '$geoip_disable' && value === true) return value;
  if (CLIENT_KEYS.has(key)) return keepIf(isToken(value) || typeof value === 'boolean');
  if (key.startsWith('$feature/')) {
    return keepIf(isToken(key.slice('$feature/'.length)) && (isToken(value) || typeof value === 'boolean'));
  }
  if (key === '$active_feature_flags') return keepIf(Array.isArray(value) && value.every(isToken));

  const name = canonicalKey(key);
  if (isFeed && (name === 'snapshot_id' || name === 'candidate_version')) return undefined;
  if ((isFeed && FEED_ID_KEYS.has(name)) || (isFromFeed && INSIGHT_ORIGIN_KEYS.has(name))) return keepIf(matches(HOME_OPAQUE_ID, value));
  if (isFeed && FEED_TOKEN_KEYS.has(name)) return keepIf(isToken(value));
  if (isFeed && name === 'max_visible_rank') return keepIf(isWholeFrom(0, value));
  if (isFeed && (name === 'visible_rank' || name === 'rank')) return keepIf(isWholeFrom(1, value));
  if (IDENTIFIER_KEY.test(name)) return keepIf(!isBlockedIdentifierKey(name) && (isToken(value) || Number.isFinite(value)));
  if (typeof value === 'string') return keepIf(SAFE_STRING_KEYS.has(name) && isSafeStringValue(name, value));
  if (typeof value === 'number') return keepIf(Number.isFinite(value) && isSafeNumberKey(name));
  return keepIf(typeof value === 'boolean' && isSafeBooleanKey(name));
}

/** A new record with the properties that may be sent. Reports of exceptions keep all of theirs. */
export function sanitizeDesktopAnalyticsProperties(properties: Properties | undefined, eventName?: string): Record<string, unknown> {
  if (!properties || eventName === '$exception') return { ...properties };
  const circumstances = {
    eventName,
    isFeed: properties.feed_schema_version === 'home_v1' && FEED_EVENTS.has(eventName ?? ''),
    isFromFeed: INSIGHT_DETAIL_EVENTS.has(eventName ?? '') && matches(HOME_OPAQUE_ID, properties.from_feed_session_id),
  };
  const sanitized: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(properties)) {
    const admitted = admit(key, value, circumstances);
    if (admitted !== undefined) sanitized[key] = admitted;
  }
  return sanitized;
}

/** The last step before an event leaves. What the service has said then stands beside what the client says, which counts more. */
export function finalizeDesktopAnalyticsProperties(properties: Properties | undefined, eventName: string): Record<string, unknown> {
  const sanitized = sanitizeDesktopAnalyticsProperties(properties, eventName);
  if (!properties || eventName === '$exception') return sanitized;
  const { [SERVER_ANALYTICS_PROPERTY]: fromServer, ...own } = sanitized;
  for (const [key, value] of Object.entries(admitServerAnalyticsProperties(fromServer))) {
    if (!Object.hasOwn(properties, key)) own[key] = value;
  }
  return own;
}
