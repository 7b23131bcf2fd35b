import { expect, it, vi } from 'vitest';
import type { RequestRegistry } from '../bridge/requests.ts';
import { registerAccountDeletion } from './account-deletion.ts';

it.each([
  ['the account stays', 1, true],
  ['the account has gone', undefined, false],
  ['somebody else has signed in by then', 2, false],
])('keeps what pages have stored only when %s', (_, userAfterwards, isKept) => {
  let tell = (_: boolean) => {};
  const requests = { handle: (_: string, handler: typeof tell) => (tell = handler) } as unknown as RequestRegistry;
  const auth = { isDeletingAccount: false, getState: vi.fn() };
  const keep = vi.fn();
  registerAccountDeletion(requests, auth, () => keep);
  auth.getState.mockReturnValue({ userinfo: { id: 1 } });
  tell(true);
  expect(auth.isDeletingAccount).toBe(true);
  auth.getState.mockReturnValue({ userinfo: userAfterwards === undefined ? null : { id: userAfterwards } });
  tell(false);
  expect([auth.isDeletingAccount, keep.mock.calls.length > 0]).toEqual([false, isKept]);
});
