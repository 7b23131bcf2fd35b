import { expect, it, vi } from 'vitest';
import type { StreamEvent } from '../../common/service.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerOnboardingIpc } from './requests.ts';

type Callback = (event: StreamEvent<{ error: number; status: number }>) => void;

/** The requests of one page before a service whose searches are driven by hand. */
function setUp(answer: () => unknown = () => ({ error: 1 })) {
  const service = vi.fn((_method: string, _request: unknown) => answer());
  const searches: { callback: Callback; cancelled: boolean }[] = [];
  const search = (_session: unknown, callback: Callback) => {
    const own = { callback, cancelled: false };
    searches.push(own);
    return () => {
      own.cancelled = true;
    };
  };
  const pushed: unknown[] = [];
  const page = { id: 1, onEnd: () => () => {}, window: { push: (_: string, value: unknown) => pushed.push(value) } };
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  const onboarding = new Proxy({} as ZeluClient['onboarding'], {
    get: (_, method: string) => (method === 'recommendOnboardingRoutines' ? search : async (request: unknown) => service(method, request)),
  });
  registerOnboardingIpc(requests, { onboarding });
  const ask = async (method: string, payload?: unknown) => handlers.get(`onboarding.${method}`)?.(payload, page as never);
  return { service, ask, searches, pushed };
}

const session = { chatId: 7, sessionId: 's', status: 'active' };
const invalid = { error: 2, message: 'Invalid onboarding request.' };
const choice = (...routineIds: unknown[]) => ({ session, requestId: 'r', routineIds });

it.each([
  ['submitName', { session, name: '𝒜'.repeat(81) }],
  ['submitName', { session, name: ' ' }],
  ['submitName', { session: { ...session, chatId: '7' }, name: 'Ana' }],
  ['submitName', { session: { ...session, sessionId: ' ' }, name: 'Ana' }],
  ['start', { language: 5, timezone: 'UTC' }],
  ['confirmRoutines', choice()],
  ['confirmRoutines', choice('a', 'b', 'c', 'd')],
  ['confirmRoutines', choice('a', 'a')],
  ['subscribeRoutines', { session, subscriptionId: '' }],
])('refuses for %s the request %o without asking the service', async (method, payload) => {
  const { ask, service } = setUp();
  expect(await ask(method, payload)).toEqual(invalid);
  expect(service).not.toHaveBeenCalled();
});

it.each([
  ['fetchState', undefined, 'fetchOnboardingState', {}],
  ['start', { language: '', timezone: 'UTC' }, 'startOnboarding', { language: '', timezone: 'UTC' }],
  [
    'submitName',
    { session, name: ` ${'𝒜'.repeat(78)} ` },
    'submitOnboardingName',
    { session: { chatId: 7, sessionId: 's' }, name: ` ${'𝒜'.repeat(78)} ` },
  ],
  ['saveOpening', { session, requestId: 'r', content: 'Hi' }, 'saveOnboardingMessage', { requestId: 'r', role: 1, content: 'Hi' }],
  ['confirmRoutines', choice('a', 'b', 'c'), 'confirmOnboardingRoutines', { routineIds: ['a', 'b', 'c'] }],
])('hands on the request %s and answers what the service does', async (method, payload, called, request) => {
  const { ask, service } = setUp(() => ({ error: 3, message: 'no', httpStatus: 403 }));
  expect(await ask(method, payload)).toEqual({ error: 3, message: 'no', httpStatus: 403 });
  expect(service.mock.lastCall).toMatchObject([called, request]);
});

it('tells a page that the service is out of reach', async () => {
  const { ask } = setUp(() => {
    throw new Error('status 4');
  });
  expect(await ask('finish', session)).toEqual({ error: 4, message: 'Onboarding is unavailable.' });
});

it('lets a page have one search, and ends it with the first last word', async () => {
  const { ask, searches, pushed } = setUp();
  const subscribe = (subscriptionId: string) => ask('subscribeRoutines', { session, subscriptionId });
  const last = () => searches.at(-1) as (typeof searches)[number];
  const tell = (event: Parameters<Callback>[0]) => last().callback(event);

  expect(await subscribe('a')).toBeUndefined();
  expect(await subscribe(' ')).toEqual(invalid);
  await ask('unsubscribeRoutines', 'b');
  expect(last().cancelled).toBe(false);
  await subscribe('b');
  expect(searches.map(({ cancelled }) => cancelled)).toEqual([true, false]);

  const pending = { error: 1, status: 1 };
  tell({ type: 'message', value: pending });
  expect(last().cancelled).toBe(false);
  tell({ type: 'message', value: { error: 1, status: 2 } });
  tell({ type: 'completed' });
  expect(pushed).toEqual([
    { subscriptionId: 'b', type: 'message', value: pending },
    { subscriptionId: 'b', type: 'message', value: { error: 1, status: 2 } },
  ]);
  expect(last().cancelled).toBe(true);

  await subscribe('c');
  tell({ type: 'completed' });
  expect(pushed.at(-1)).toEqual({ subscriptionId: 'c', type: 'complete' });
  expect(last().cancelled).toBe(true);
});
