import { expect, it } from 'vitest';
import { finalizeDesktopAnalyticsProperties, sanitizeDesktopAnalyticsProperties } from './properties.ts';

const HOME = { feed_schema_version: 'home_v1' };

it.each<[event: string, properties: object, kept: readonly string[]]>([
  ['message_sent', { user_id: 1, userId: 1, analyticsUserIds: 'a', chatId: 'a1', bid: 'a' }, ['chatId']],
  ['message_sent', { $device_id: 'a'.repeat(36), item_ids: 'a'.repeat(65), turn_uuid: 7 }, ['$device_id', 'turn_uuid']],
  ['message_sent', { status: 1, task_status: 1, latency_ms: 1, count_ms: 'a', char_count: Infinity }, ['task_status', 'latency_ms']],
  ['message_sent', { task_status: 'done', other_status: 'done', source: 'two words', surface: 'home' }, ['task_status', 'surface']],
  [
    'message_sent',
    { is_new: true, has_more: 1, memory_enabled: false, enabled: true, done: true },
    ['is_new', 'memory_enabled', 'enabled'],
  ],
  ['message_sent', { errorCode: -105, exitCode: 1, text: 'hello', list: ['a'], nothing: null }, ['errorCode', 'exitCode']],
  ['message_sent', { error_message: 'It failed: (a, b)' }, ['error_message']],
  ['message_sent', { error_message: 'Can not read "notes"' }, []],
  ['message_sent', { error_message: 'two\nlines', source: 'home\n' }, []],
  [
    'message_sent',
    { $geoip_disable: true, $lib: 'a', $feature_flag: 'a b', token: 'a', distinct_id: 'a' },
    ['$geoip_disable', '$lib', 'distinct_id'],
  ],
  ['message_sent', { $geoip_disable: 'true', '$feature/a-b': 'on', '$feature/a b': 'on', '$feature/c': 1 }, ['$feature/a-b']],
  ['message_sent', { $active_feature_flags: [] }, ['$active_feature_flags']],
  ['message_sent', { $active_feature_flags: ['a b'] }, []],
  ['message_sent', { device_name: 'Built-in' }, []],
  [
    'for_you_item_opened',
    { ...HOME, rank: 0, visible_rank: 1, max_visible_rank: 0, snapshot_id: 'a' },
    ['feed_schema_version', 'visible_rank', 'max_visible_rank'],
  ],
  ['for_you_item_opened', { ...HOME, item_id: 'a:b~c', candidate_version: 1, chat_id: 'a:b' }, ['feed_schema_version', 'item_id']],
  ['message_sent', { ...HOME, item_id: 'a:b~c' }, []],
  ['insight_viewed', { from_feed_session_id: 'a:b', from_candidate_id: 'c:d' }, ['from_feed_session_id', 'from_candidate_id']],
])('%s keeps of %j only %j', (event, properties, kept) => {
  const before = structuredClone(properties);
  expect(Object.keys(sanitizeDesktopAnalyticsProperties(properties as never, event))).toEqual(kept);
  expect(properties).toEqual(before);
});

it('takes the name of an audio device without what could not be read', () => {
  const clean = (device_name: string) => sanitizeDesktopAnalyticsProperties({ device_name }, 'default_audio_device_changed');
  expect(clean(`\u0007 ${'é'.repeat(300)} `)).toEqual({ device_name: 'é'.repeat(256) });
  expect(clean('\u0007 ')).toEqual({});
});

it('keeps all that a report of an exception says', () => {
  const properties = { error_message: 'a "b"\n', component_stack: ['x'] };
  expect(finalizeDesktopAnalyticsProperties(properties, '$exception')).toEqual(properties);
});

it('puts what the service has said beside what the client says, which counts more', () => {
  const finalize = (server_analytics: object, event = 'for_you_item_opened', own = {}) =>
    finalizeDesktopAnalyticsProperties({ ...HOME, server_analytics, ...own }, event);
  const many = Object.fromEntries(Array.from({ length: 25 }, (_, index) => [`k${String(index).padStart(2, '0')}`, index]));
  expect(Object.keys(finalize(many))).toEqual(['feed_schema_version', ...Object.keys(many).slice(0, 20)]);
  expect(finalize({ rank: 1, token: 'a', user_id: 1, long: 'a'.repeat(65), text: 'two words', Big: 1 })).toEqual({
    ...HOME,
    text: 'two words',
  });
  expect(finalize({ surface: 'server', text: 'server' }, undefined, { surface: 'home', text: 'of the user' })).toEqual({
    ...HOME,
    surface: 'home',
  });
  expect(finalize({ text: 'a' }, 'for_you_feed_viewed')).toEqual(HOME);
  expect(finalize({ text: 'a' }, 'message_sent')).toEqual({});
});
