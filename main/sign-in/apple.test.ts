import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { AppleWebOAuthCoordinator, type AppleWebOAuthOptions, validAppleAuthorizationUrl } from './apple.ts';

const PAGE = 'https://apple.zelu.localhost/auth/authorize?attempt=a';
const START = { attempt_id: ' a ', poll_token: 'p', authorization_url: PAGE, expires_in: 600 };
const json = (data: unknown, status = 200) => Response.json({ code: 0, data }, { status });

/** A broker that gives the answers one after another; the clock stands while nobody waits. */
function open(answers: (Response | Error)[], options: Partial<AppleWebOAuthOptions> = {}) {
  let time = 0;
  const requests: [string, unknown][] = [];
  const fetch = async (url: URL, { body }: RequestInit) => {
    requests.push([url.href, JSON.parse(String(body))]);
    const answer = answers.shift() ?? json({ status: 'pending' });
    if (answer instanceof Error) throw answer;
    return answer;
  };
  const coordinator = new AppleWebOAuthCoordinator({
    baseUrl: 'http://api.test/base?x#y',
    fetch: fetch as unknown as typeof globalThis.fetch,
    openPage: async () => {},
    now: () => time,
    delay: async (milliseconds) => {
      time += milliseconds;
    },
    ...options,
  });
  return { coordinator, requests };
}

it('waits before its first poll, and brings the identity with what Apple says of the user', async () => {
  const { coordinator, requests } = open([
    json(START),
    json({ status: 'pending' }),
    json({ status: 'completed', id_token: ' t ', user_info: {} }),
  ]);
  expect(await coordinator.requestIdToken()).toEqual({ idToken: 't', userInfo: {} });
  const poll = ['http://api.test/base/user/login_apple/desktop/poll', { attempt_id: 'a', poll_token: 'p' }];
  expect(requests).toEqual([['http://api.test/base/user/login_apple/desktop/start', {}], poll, poll]);
});

it.each<[string, (Response | Error)[], string]>([
  ['an unknown path', [json(START, 404)], 'not-configured'],
  ['a broken server', [json(START, 503)], 'network'],
  ['a refusal', [json(START, 401)], 'provider'],
  ['an unreachable server', [new TypeError('fetch failed')], 'network'],
  ['a list for an answer', [json([])], 'provider'],
  ['a foreign page', [json({ ...START, authorization_url: 'https://evil.test/auth/authorize?a' })], 'provider'],
  ['one failed poll', [json(START), new TypeError('fetch failed'), json({ status: 'completed', id_token: 't' })], 'network'],
  ['a cancelled attempt', [json(START), json({ status: 'cancelled' })], 'cancelled'],
])('ends with %s', async (_, answers, code) => {
  await expect(open(answers).coordinator.requestIdToken()).rejects.toMatchObject({ name: 'AppleWebOAuthError', code });
});

it.each([
  [0.5, 1],
  [3600, 400],
])('with a life of %s s it polls %s times', async (expires_in, polls) => {
  const { coordinator, requests } = open([json({ ...START, expires_in })]);
  await expect(coordinator.requestIdToken()).rejects.toMatchObject({ message: 'Apple sign-in timed out.' });
  expect(requests.length - 1).toBe(polls);
});

it('tells the broker of a cancel only once there is an attempt', async () => {
  const never = (_: number, signal: AbortSignal) => sleep(60_000, undefined, { signal });
  const { coordinator, requests } = open([json(START)], { delay: never });
  const early = coordinator.requestIdToken();
  coordinator.cancel();
  await expect(early).rejects.toMatchObject({ code: 'cancelled' });
  expect(requests).toHaveLength(1);

  const late = open([json(START)], { delay: never });
  const running = late.coordinator.requestIdToken();
  await vi.waitFor(() => expect(late.requests).toHaveLength(1));
  await sleep(1);
  late.coordinator.cancel();
  await expect(running).rejects.toMatchObject({ code: 'cancelled' });
  expect(late.requests.at(-1)?.[0]).toMatch(/cancel$/);
});

it.each([
  [PAGE, true],
  ['https://apple.zelu.localhost/auth/authorize?', false],
  [`${PAGE}#x`, false],
  ['https://apple.zelu.localhost/other?a', false],
  ['http://apple.zelu.localhost/auth/authorize?a', false],
  ['https://me@apple.zelu.localhost/auth/authorize?a', false],
])('%s may be opened: %s', (address, isValid) => {
  expect(validAppleAuthorizationUrl(address) !== undefined).toBe(isValid);
});
