import * as v from 'valibot';
import { describe, expect, it } from 'vitest';
import {
  CachedUserInfo,
  getJwtAnalyticsUserId,
  resolveAuthAnalyticsIdentity,
  toAuthUserInfo,
  toEditRequest,
  toEditUserInfoInput,
} from './user-info.ts';

const ID = `au_${'0'.repeat(32)}`;
const OTHER_ID = `au_${'f'.repeat(32)}`;
const user = { id: 1, email: 'ada@example.com', nickname: 'Ada', avatar: null, language: 'en' };

describe('the server’s profile', () => {
  it.each<[string, unknown, object]>([
    ['nothing', null, { id: 0, email: '', nickname: '', avatar: null, language: 'en' }],
    ['no name', { email: 'ada@x@y' }, { email: 'ada@x@y', nickname: 'ada' }],
    ['empty texts', { nickname: '', avatar: '', country: '' }, { nickname: '', avatar: null }],
    ['one switch only', { permissions: { notifications_enabled: true } }, {}],
    [
      'both switches',
      { permissions: { notifications_enabled: false, listening_recap_notifications_enabled: true } },
      { permissions: { notificationsEnabled: false, listeningRecapNotificationsEnabled: true } },
    ],
    ['features', { enabled_features: ['a', '', 3, 'b'] }, { enabledFeatures: ['a', 'b'] }],
    ['an analytics id in capitals', { analytics_user_id: ID.toUpperCase() }, {}],
  ])('%s', (_, profile, expected) => {
    expect(toAuthUserInfo(profile)).toEqual({ ...toAuthUserInfo({}), ...expected });
  });
});

it.each<[string, unknown, unknown]>([
  ['keeps empty texts', { ...user, country: '', avatar: '', other: 1 }, { ...user, country: '', avatar: '' }],
  [
    'reads switches in both spellings',
    { ...user, permissions: { notifications_enabled: true, listeningRecapNotificationsEnabled: false } },
    {
      ...user,
      permissions: { notificationsEnabled: true, listeningRecapNotificationsEnabled: false },
    },
  ],
  ['refuses an id that is text', { ...user, id: '1' }, undefined],
  ['refuses a missing avatar', { ...user, avatar: undefined }, undefined],
])('the cached file: %s', (_, value, expected) => {
  const { success, output } = v.safeParse(CachedUserInfo, value);
  expect(success ? output : undefined).toEqual(expected);
});

it.each<[string, unknown, object]>([
  ['nothing', null, {}],
  ['wrong kinds', { nickname: 3, avatar: undefined, onboardingAsk: Number.NaN }, {}],
  ['null', { avatar: null, permissions: null }, { avatar: null, permissions: null }],
  ['text for the switches', { permissions: 'all' }, { permissions: {} }],
  [
    'the page’s own spelling first',
    { permissions: { notificationsEnabled: null, notifications_enabled: false, listeningRecapNotificationsEnabled: true } },
    { permissions: { notifications_enabled: false, listening_recap_notifications_enabled: true } },
  ],
])('an edit with %s', (_, payload, expected) => {
  expect(toEditRequest(toEditUserInfoInput(payload))).toEqual(expected);
});

const token = (claims: unknown) => `h.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.s`;

it.each([
  [token({ analytics_user_id: ID }), ID],
  [token([]), undefined],
  ['h.e30', undefined],
  ['h.x.s', undefined],
  [null, undefined],
])('reads the analytics id of the token %s', (text, expected) => {
  expect(getJwtAnalyticsUserId(text)).toBe(expected);
});

it.each([
  [undefined, ID, ID],
  [ID, undefined, ID],
  [ID, OTHER_ID, undefined],
])('settles the analytics ids %s and %s', (known, named, expected) => {
  const settled = resolveAuthAnalyticsIdentity({ ...user, analyticsUserId: known }, token({ analytics_user_id: named }));
  expect(settled.analyticsUserId).toBe(expected);
});
