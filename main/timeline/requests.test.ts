import { expect, it, vi } from 'vitest';
import { QUICK_CAPTURE_MAX_UPLOAD_BYTES } from '../../common/quick-capture.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerTimelineIpc } from './requests.ts';

const page = { id: 1, onEnd: () => () => {} } as unknown as PageDocument;

/** The requests before a service whose every method answers the same. */
function setUp(answer: unknown = {}) {
  const service = vi.fn((_method: string, _request: unknown) => answer);
  const timeline = new Proxy({}, { get: (_, method: string) => (request: unknown) => service(method, request) }) as ZeluClient['timeline'];
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  registerTimelineIpc(requests, { timeline });
  return { service, ask: async (method: string, payload?: unknown) => handlers.get(`timeline.${method}`)?.(payload, page) };
}

const upload = { chatId: '7', captureType: 'photo', fileName: 'a.png', content: new Uint8Array(1) };
const tooLarge = new Uint8Array(QUICK_CAPTURE_MAX_UPLOAD_BYTES + 1);

it.each([
  ['subscribe', 'invalid timeline subscription', [{ subscriptionId: 'a', chatId: '7', pageSize: -1 }, { chatId: '7' }]],
  ['loadOlder', 'invalid timeline load-older request', [{ chatId: 'a' }, null]],
  [
    'createCapture',
    'invalid quick-capture request',
    [{ captureType: '' }, { highlightedAtMs: -1 }, { highlightedAtMs: 1.5 }, { rangeEndMs: Number.NaN }].map((fields) => ({
      chatId: '7',
      captureType: 'note',
      ...fields,
    })),
  ],
  [
    'uploadCapture',
    'invalid quick-capture upload request',
    [{ captureType: 'image' }, { fileName: ' ' }, { content: new Uint8Array() }, { content: tooLarge }, { content: 'a' }].map((fields) => ({
      ...upload,
      ...fields,
    })),
  ],
  ['fetchCaptureList', 'invalid quick-capture list request', [{ listeningId: '7', recapId: '' }, { listeningId: '' }]],
  [
    'fetchRows',
    'invalid timeline fetch-rows request',
    [
      { chatId: '7', seqs: [-1] },
      { chatId: '7', seqs: ['1'] },
    ],
  ],
])('refuses %s as "%s" without asking the service', async (method, message, payloads) => {
  const { ask, service } = setUp();
  for (const payload of payloads) expect(await ask(method, payload)).toEqual({ ok: false, reason: 'invalid', message });
  expect(service).not.toHaveBeenCalled();
});

it.each([
  ['subscribe', { subscriptionId: 'a', chatId: '7' }, 'subscribeTimeline', { pageSize: 0 }],
  ['loadOlder', { chatId: '7' }, 'loadOlderTimelineItems', {}],
  [
    'createCapture',
    { chatId: '7', captureType: 'note', text: 'a', rangeStartMs: 1.5 },
    'createQuickCapture',
    { captureType: 'note', text: 'a', title: '', resourceId: '', rangeStartMs: 1 },
  ],
  ['uploadCapture', upload, 'uploadQuickCapture', upload],
  ['fetchRows', { chatId: '7', seqs: [3] }, 'fetchTimelineRows', { objectType: '', beforeSeq: 0, limit: 0, seqs: [3] }],
])('hands on %s of %o', async (method, payload, called, request) => {
  const { ask, service } = setUp({ capture: {}, error: '', items: [] });
  expect(await ask(method, payload)).toMatchObject({ ok: true });
  expect(service.mock.calls).toEqual([[called, { listeningId: '', chatId: '7', ...request }]]);
});

it('asks for the captures of a recap only where one is named', async () => {
  const { ask, service } = setUp({ error: '', items: ['a'] });
  expect(await ask('fetchCaptureList', { listeningId: '7' })).toEqual({ ok: true, items: ['a'] });
  expect(service).toHaveBeenCalledWith('fetchQuickCaptureList', { listeningId: '7' });
});

it.each([
  [{ error: 'full', capture: {} }, 'rejected', 'full'],
  [{ error: '' }, 'unavailable', 'no capture in response'],
])('takes %o for no capture', async (answer, reason, message) => {
  const { ask } = setUp(answer);
  expect(await ask('createCapture', { chatId: '7', captureType: 'note' })).toEqual({ ok: false, reason, message });
  expect(await ask('uploadCapture', upload)).toEqual({ ok: false, reason, message });
});
