import { expect, it, vi } from 'vitest';
import { TOKEN_REFUSED } from '../../common/gateway.ts';
import type { GatewayLine } from './gateway-line.ts';
import type { Session } from './session.ts';
import { SignedInLine } from './signed-in-line.ts';

it.each([
  ['repeats a refused call with a fresh token', 'ada', 'ada', ['stale', 'fresh']],
  ['repeats no call for somebody who has signed in since', '', 'grace', ['']],
])('%s', async (_, asker, present, tokens) => {
  const session = {
    id: asker,
    accessToken: () => ({ accessToken: asker && 'stale' }),
    refresh: async () => ({ accessToken: 'fresh' }),
  };
  const call = vi.fn(async (...[, , , token]: Parameters<GatewayLine['call']>) => {
    session.id = present;
    return { status: token === 'fresh' ? 0 : TOKEN_REFUSED };
  });
  const line = new SignedInLine({ call } as unknown as GatewayLine, session as unknown as Session);
  const { status } = await line.call(1, 1, new Uint8Array());
  expect(call.mock.calls.map(([, , , token]) => token)).toEqual(tokens);
  expect(status).toBe(tokens.includes('fresh') ? 0 : TOKEN_REFUSED);
});
