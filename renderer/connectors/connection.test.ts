// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type ConnectionRequest, startConnectorConnection } from './connection.ts';

/** A service that answers from a script, and a clock of its own. What is asked and opened is noted in its order. */

type Answer = object | Error;
/** The answers of each method, of which the last one stays. */
type Script = Readonly<Record<string, readonly Answer[]>>;

const ACTIVE = { connector: { status: 1, connectedApps: [], bindings: [] } };
const WAITING = { connector: { status: 2, connectedApps: [] } };
const step = (step: string, more: object = {}) => ({ step, verificationUrl: `https://a.example/${step}`, ...more });

let log: string[];
let isOpenable: boolean;

beforeEach(() => {
  vi.useFakeTimers();
  log = [];
  isOpenable = true;
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function play(script: Script): void {
  const rest = new Map(Object.entries(script).map(([method, answers]) => [method, [...answers]]));
  const method =
    (name: string) =>
    async (...words: unknown[]) => {
      log.push([name, ...words].join(' '));
      const answers = rest.get(name) ?? [];
      const answer = answers.length > 1 ? answers.shift() : answers[0];
      if (answer instanceof Error) throw answer;
      return { error: 1, message: '', ...answer };
    };
  const connector = Object.fromEntries(['get', 'getBundle', 'startOAuth', 'startNative', 'connect'].map((name) => [name, method(name)]));
  const openUrl = async (url: string) => {
    log.push(`open ${url}`);
    return { ok: isOpenable };
  };
  vi.stubGlobal('zelu', { connector, external: { openUrl } });
}

/** What comes of a connection once so many seconds have passed. */
async function connect(request: Partial<ConnectionRequest>, seconds = 0): Promise<string> {
  const end = async () => {
    const result = await startConnectorConnection({ toolkit: ' a ', ...request });
    return result.kind === 'authorizing' ? result.completion : result.kind;
  };
  let outcome = 'waiting';
  end().then(
    (end) => (outcome = end),
    (failure: Error) => (outcome = failure.message),
  );
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  return outcome;
}

interface Case {
  readonly request: Partial<ConnectionRequest>;
  readonly script?: Script;
  readonly seconds?: number;
  readonly outcome: string;
  readonly log: readonly string[];
}

const OAUTH = { startOAuth: [{ url: 'https://a.example/' }] };
const OPEN = 'open https://a.example/';

it.each<[string, Case]>([
  [
    'follows a page of the browser until the app is connected',
    {
      request: { authType: ' OAuth2 ' },
      script: { ...OAUTH, get: [WAITING, new Error('away'), ACTIVE] },
      seconds: 4,
      outcome: 'connected',
      log: ['startOAuth a', 'get a', OPEN, 'get a', 'get a'],
    },
  ],
  [
    'looks at the bundle when it connects one',
    {
      request: { authType: 'oauth', bundle: true },
      script: { ...OAUTH, getBundle: [ACTIVE] },
      outcome: 'connected',
      log: ['startOAuth a', 'getBundle a', OPEN],
    },
  ],
  [
    'reads how an unknown app is connected',
    { request: {}, script: { get: [{ connector: { authType: 2, connectedApps: [] } }] }, outcome: 'api-key-required', log: ['get a'] },
  ],
  [
    'opens a page that nobody waits for',
    {
      request: { authType: 'oauth2', monitorConnection: false },
      script: OAUTH,
      outcome: 'authorization-opened',
      log: ['startOAuth a', OPEN],
    },
  ],
  [
    'opens nothing but pages of the web',
    {
      request: { authType: 'oauth2', monitorConnection: false },
      script: { startOAuth: [{ url: 'file:///etc/passwd' }] },
      outcome: 'Unable to open connector authorization',
      log: ['startOAuth a'],
    },
  ],
  [
    'needs a page',
    {
      request: { authType: 'oauth2' },
      script: { startOAuth: [{ url: ' ' }] },
      outcome: 'Missing connector authorization URL',
      log: ['startOAuth a'],
    },
  ],

  [
    'sends a key without the blanks around it',
    { request: { authType: 'APIKEY', apiKey: ' k ' }, script: { connect: [{ status: 1 }] }, outcome: 'connected', log: ['connect a k'] },
  ],
  ['tells an empty key from none', { request: { authType: 'api_key', apiKey: ' ' }, outcome: 'Missing connector API key', log: [] }],
  [
    'takes no key for an app without one',
    { request: { authType: 'oauth2', apiKey: 'k' }, outcome: 'Connector a does not use an API key', log: [] },
  ],
  [
    'counts an app that is in error as not connected',
    {
      request: { authType: 'api_key', apiKey: 'k' },
      script: { connect: [{ status: 4 }] },
      outcome: 'The app didn’t accept the connection.',
      log: ['connect a k'],
    },
  ],
  [
    'believes an app whose status has no name',
    { request: { authType: 'no_auth' }, script: { connect: [{ status: 0 }] }, outcome: 'connected', log: ['connect a '] },
  ],

  [
    'opens the message that it was given',
    {
      request: { authType: 'messaging', messagingConnectUrl: 'sms:1?body=x' },
      script: { get: [ACTIVE] },
      outcome: 'connected',
      log: ['get a', 'open sms:1?body=x'],
    },
  ],
  [
    'finds the message where it was given none',
    {
      request: { authType: 'messaging', monitorConnection: false },
      script: { get: [{ connector: { connectedApps: [], messaging: { bindings: [], connect: { url: 'sms:2' } } } }] },
      outcome: 'authorization-opened',
      log: ['get a', 'open sms:2'],
    },
  ],

  [
    'opens the page of each step once',
    {
      request: { authType: 'native' },
      script: { startNative: [step('terms'), step('terms'), new Error('away'), step('auth')], get: [WAITING, ACTIVE] },
      seconds: 10,
      outcome: 'connected',
      log: [
        'startNative a',
        'open https://a.example/terms',
        'startNative a',
        'startNative a',
        'startNative a',
        'open https://a.example/auth',
        'get a',
        'get a',
      ],
    },
  ],
  [
    'gives each step a time of its own',
    {
      request: { authType: 'native' },
      script: { startNative: [step('terms', { expiresInSeconds: 3 }), step('auth', { expiresInSeconds: 3 })], get: [WAITING] },
      seconds: 5,
      outcome: 'timed-out',
      log: ['startNative a', 'open https://a.example/terms', 'startNative a', 'open https://a.example/auth', 'get a'],
    },
  ],
  [
    'leads to the last page also when nobody waits',
    {
      request: { authType: 'native', monitorConnection: false },
      script: { startNative: [step('terms'), step('auth')] },
      seconds: 60,
      outcome: 'authorization-opened',
      log: ['startNative a', 'open https://a.example/terms', 'startNative a', 'open https://a.example/auth'],
    },
  ],
  [
    'fails with a later step that has no page',
    {
      request: { authType: 'native' },
      script: { startNative: [step('terms'), { step: 'auth' }] },
      seconds: 60,
      outcome: 'Missing connector authorization URL',
      log: ['startNative a', 'open https://a.example/terms', 'startNative a'],
    },
  ],
  [
    'opens nothing for steps that are done',
    { request: { authType: 'native' }, script: { startNative: [{ alreadyActive: true }] }, outcome: 'connected', log: ['startNative a'] },
  ],

  ['knows no other way', { request: { authType: 'unknown' }, outcome: 'Unsupported connector auth_type: unknown', log: [] }],
  ['needs a name', { request: { toolkit: ' ' }, outcome: 'Missing connector toolkit', log: [] }],
])('%s', async (_, { request, script = {}, seconds, outcome, log: expected }) => {
  play(script);
  expect([await connect(request, seconds), log]).toEqual([outcome, expected]);
});

it('gives up after five minutes in which nothing could be read', async () => {
  play({ ...OAUTH, get: [new Error('away')] });
  expect(await connect({ authType: 'oauth2' }, 299)).toBe('waiting');
  expect(await connect({ authType: 'oauth2' }, 300)).toBe('timed-out');
});

it.each(['oauth2', 'native'])('stops looking when the page doesn’t open, or the user cancels (%s)', async (authType) => {
  const start = step('auth', { url: 'https://a.example/' });
  const script = { startOAuth: [start], startNative: [start], get: [WAITING] };
  play(script);
  isOpenable = false;
  expect(await connect({ authType })).toBe('Unable to open connector authorization');
  expect(vi.getTimerCount()).toBe(0);

  isOpenable = true;
  const controller = new AbortController();
  const outcome = startConnectorConnection({ toolkit: 'a', authType, signal: controller.signal });
  await vi.advanceTimersByTimeAsync(3000);
  controller.abort();
  const result = await outcome;
  expect(await ('completion' in result && result.completion)).toBe('cancelled');
  expect(vi.getTimerCount()).toBe(0);

  log = [];
  await expect(startConnectorConnection({ toolkit: 'a', authType, signal: controller.signal })).rejects.toBe(controller.signal.reason);
  expect(log).toEqual([]);
});
