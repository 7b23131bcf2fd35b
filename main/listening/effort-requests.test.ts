import { beforeEach, expect, it, vi } from 'vitest';
import type { StreamEvent } from '../../common/service.ts';
import {
  ListeningEffort,
  ListeningEffortError,
  ListeningEffortResponse,
  ListeningEffortStateEvent,
  ListeningTranscriptEvent,
} from '../../common/services/listening.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerListeningEffortIpc } from './effort-requests.ts';
import { registerListeningTranscriptIpc } from './transcript-requests.ts';

const effort = ListeningEffort.create({ level: 'light', effectiveLevel: 'light', revision: 3 });

const answer = vi.fn((_: string, _request: unknown) => ListeningEffortResponse.create({ error: 1, effort }));
let tell = (_: StreamEvent<never>) => {};
const follow = (_: unknown, callback: typeof tell) => {
  tell = callback;
  return () => {};
};
const listening = {
  fetchEffort: async (request: unknown) => answer('fetch', request),
  updateEffort: async (request: unknown) => answer('update', request),
  subscribeEffort: follow,
  subscribeTranscript: follow,
} as unknown as ZeluClient['listening'];

const handlers = new Map<string, (payload: unknown, page: PageDocument) => unknown>();
const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
registerListeningEffortIpc(requests, { listening });
registerListeningTranscriptIpc(requests, { listening });

const pushed: unknown[] = [];
const page = {
  id: 1,
  onEnd: () => () => {},
  window: { push: (_: string, value: unknown) => pushed.push(value) },
} as unknown as PageDocument;
const ask = async (method: string, payload?: unknown) => handlers.get(`listening.${method}`)?.(payload, page);

beforeEach(() => {
  answer.mockClear();
  pushed.length = 0;
});

it.each([
  ['fetchEffort', [], 'invalid effort fetch request'],
  ['fetchEffort', { listeningId: 7 }, 'invalid effort fetch request'],
  ['updateEffort', undefined, 'invalid effort update request'],
  ['updateEffort', [], 'invalid effort update request'],
  ['updateEffort', { level: null }, 'invalid effort update request'],
])('refuses %s of %o without asking the service', async (method, payload, message) => {
  expect(await ask(method, payload)).toEqual({ ok: false, reason: 'invalid_arguments', message, effort: null });
  expect(answer).not.toHaveBeenCalled();
});

it('asks for what is named, and leaves the rest as it is', async () => {
  expect(await ask('fetchEffort')).toEqual({ ok: true, effort });
  await ask('updateEffort', { level: 'silent' });
  expect(answer.mock.calls).toEqual([
    ['fetch', { listeningId: '' }],
    ['update', { listeningId: '', level: 'silent', model: '' }],
  ]);
});

const { LISTENING_EFFORT_ERROR_NOT_FOUND: NOT_FOUND, LISTENING_EFFORT_ERROR_UNAVAILABLE: UNAVAILABLE } = ListeningEffortError;

it.each([
  [
    { error: NOT_FOUND, message: 'gone', effort },
    { ok: false, reason: 'not_found', message: 'gone', effort },
  ],
  [
    { error: UNAVAILABLE, effort },
    { ok: false, reason: 'unavailable', message: '', effort },
  ],
  [{ error: 99 }, { ok: false, reason: 'unavailable', message: '', effort: null }],
  [
    { error: 1, message: 'odd' },
    { ok: false, reason: 'unavailable', message: 'odd', effort: null },
  ],
  [{ effort }, { ok: true, effort }],
])('makes of %o what the control can go on with', async (response, result) => {
  answer.mockReturnValueOnce(ListeningEffortResponse.create(response));
  expect(await ask('updateEffort', {})).toEqual(result);
});

it('says when the service can not be asked', async () => {
  answer.mockImplementationOnce(() => {
    throw new Error('status 4');
  });
  expect(await ask('fetchEffort', null)).toEqual({ ok: false, reason: 'unavailable', message: 'status 4', effort: null });
});

it('tells the state under the name without the space around it', async () => {
  expect(await ask('subscribeEffort', { subscriptionId: ` ${'a'.repeat(128)}\n` })).toEqual({ ok: true, subscriptionId: 'a'.repeat(128) });
  expect(await ask('subscribeEffort', { subscriptionId: ' ' })).toMatchObject({ message: 'invalid effort subscription' });
  const event = ListeningEffortStateEvent.create({ listeningId: '7' });
  tell({ type: 'message', value: event as never });
  expect(pushed).toEqual([{ subscriptionId: 'a'.repeat(128), type: 'state', state: { ...event, effort: null } }]);
});

it('tells the words that may still change', async () => {
  await ask('subscribeTranscript', { subscriptionId: ' a' });
  for (const event of [{ partialTail: 'the meeting' }, { systemPartialTail: '' }])
    tell({ type: 'message', value: ListeningTranscriptEvent.create(event) as never });
  expect(pushed).toEqual([
    { subscriptionId: ' a', type: 'partial', drafts: { primary: 'the meeting', system: null } },
    { subscriptionId: ' a', type: 'partial', drafts: { primary: '', system: '' } },
  ]);
});
