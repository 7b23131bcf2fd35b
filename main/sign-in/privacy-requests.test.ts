import { expect, it, vi } from 'vitest';
import type { RequestRegistry } from '../bridge/requests.ts';
import { registerUserPrivacyIpc } from './privacy-requests.ts';

function setUp(signedIn: number | undefined) {
  const user = { refreshProfile: vi.fn(async () => 'profile'), editProfile: vi.fn(async () => 'changed') };
  const handlers = new Map<string, (payload: unknown) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  registerUserPrivacyIpc(requests, { user } as never, () => signedIn);
  return { ...user, ask: async (method: string, payload: unknown) => handlers.get(`userPrivacy.${method}`)?.(payload) };
}

it('asks only for the account that is signed in', async () => {
  const { ask, refreshProfile, editProfile } = setUp(7);
  expect(await ask('refresh', 7)).toBe('profile');
  for (const accountId of [8, '7', undefined]) {
    await expect(ask('refresh', accountId)).rejects.toThrow('Privacy account changed');
    await expect(ask('setContentReview', { accountId, enabled: false })).rejects.toThrow('Privacy account changed');
  }
  await expect(setUp(undefined).ask('refresh', undefined)).rejects.toThrow('Privacy account changed');
  expect([refreshProfile.mock.calls.length, editProfile.mock.calls.length]).toEqual([1, 0]);
});

it('sends a language only with a consent', async () => {
  const { ask, editProfile } = setUp(7);
  const change = (enabled: unknown, copyLanguage?: unknown) => ask('setContentReview', { accountId: 7, enabled, copyLanguage });
  expect([await change(true, 'de'), await change(false, 'de')]).toEqual(['changed', 'changed']);
  expect(editProfile.mock.calls).toEqual([
    [{ privacy: { contentReview: { enabled: true, copyLanguage: 'de' } } }],
    [{ privacy: { contentReview: { enabled: false } } }],
  ]);
  await expect(change(true)).rejects.toThrow('Invalid content-review consent');
  await expect(change('yes', 'de')).rejects.toThrow('Invalid content-review consent');
});
