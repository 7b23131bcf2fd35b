/*
 * Pins down what the SDK operations put on the wire and what they hand back. Most tests run tables
 * of calls against a client whose fetch records the request and answers with prepared data, so no
 * server is needed. They compare the method, path and body, the caller's own headers, or the part
 * of the answer that is returned. The last test goes through the shared `zeluServerSdk` instead
 * and checks that routing by area agrees with routing by path.
 */
import { expect, it } from 'vitest';
import { resourcePath } from './api/resource.ts';
import { rawRequestTarget } from './routing.ts';
import { configureZeluServerSdk, zeluServerSdk } from './runtime.ts';
import { createZeluServerSdkClient, ZeluServerSdk } from './sdk.ts';

interface Sent {
  readonly route: string;
  readonly body: unknown;
  readonly headers: Headers;
}

/** The parts of a form in their order, a file as its name and its text. */
async function partsOf(form: FormData): Promise<unknown[]> {
  // The texts are read side by side, but `Promise.all` keeps the order of the form, so a test can
  // also pin down the order of the parts.
  const parts = [...form].map(async ([name, value]) => [name, typeof value === 'string' ? value : [value.name, await value.text()]]);
  return Promise.all(parts);
}

/** Both servers in one, which answers everything with the same data. */
function recording(data: unknown = null) {
  const sent: Sent[] = [];
  const sdk = createZeluServerSdkClient({
    baseUrl: 'https://zelu.test',
    fetch: async (url, { method, body, headers }) => {
      const route = `${method} ${url.replace('https://zelu.test', '')}`;
      // The entry is complete before the answer goes out, so a test that has awaited its call can
      // read `sent` at once. A GET or DELETE has no body, and `undefined` passes through without
      // being parsed.
      sent.push({
        route,
        body: body instanceof FormData ? await partsOf(body) : body && JSON.parse(String(body)),
        headers: new Headers(headers),
      });
      // A Blob goes out bare, and its type becomes the content type of the response; other data is
      // wrapped in the envelope with code 0 that marks success.
      return data instanceof Blob ? new Response(data) : Response.json({ code: 0, message: '', data });
    },
  });
  return { sdk, sent };
}

/**
 * Numbering from 7 shows that the file names come from `seq` and not from the position in the
 * list, which would give 0 and 1.
 */
const CHUNKS = [7, 8].map((seq) => ({ manifest: { seq }, blob: new Blob([`sound ${seq}`]) }));
/**
 * Carries both ids, so that the rows show which one the namespace selects: "listening" sends
 * `listening_id` "l1", "chat" sends `chat_id` 42.
 */
const RECORDING = { listening_id: 'l1', listening_chat_id: 42 };
/**
 * The header makes it visible whether a call took this object as its request options or mistook it
 * for data.
 */
const OPTIONS = { headers: { 'X-Call': 'own' } };
const LATER = [{ from: 9 }];

// Each row gives the expected route, the call and the expected body. Many of them guard the line
// between a missing value and a falsy one: `page: 0` and `chat_id: 0` are sent, while a null
// `state` or an empty reason for an interrupt is left out. An id of ".." must arrive as
// "%252E%252E", because URL parsing treats even "%2E%2E" as a step up and would change the path.
it.each<[route: string, call: (sdk: ZeluServerSdk) => unknown, body: unknown]>([
  // Plain rows
  ['POST /agent/chat-list', ({ chat }) => chat.list(), {}],
  ['POST /agent/capture-list', ({ capture }) => capture.list(3), { chat_id: 3 }],
  ['GET /auth/pair/status?request_id=a+b', ({ auth }) => auth.pairStatus('a b'), undefined],
  ['DELETE /user/account', ({ user }) => user.deleteAccount(), undefined],
  ['GET /asr/tasks_list?page=0', ({ asr }) => asr.listTasks({ page: 0, state: null }), undefined],
  // Defaults
  ['POST /agent/task-list', ({ tasks }) => tasks.list({ limit: 20 }), { offset: 0, limit: 20, include_archived: true }],
  ['POST /agent/memory-search', ({ memory }) => memory.search({ scopes: ['people'] }), { scopes: ['people'], sort: 'relevance_desc' }],
  ['POST /agent/task-done', ({ tasks }) => tasks.done('t'), { id_str: 't', summary: '' }],
  ['POST /agent/task-done', ({ tasks }) => tasks.finish('t'), { id_str: 't' }],
  ['POST /agent/task-failed', ({ tasks }) => tasks.lifecycle('failed', 't', { summary: 's' }), { id_str: 't', summary: 's' }],
  ['POST /agent/resource-edit-start', ({ resource }) => resource.editStart('r'), { res_id_str: 'r', owner_chat_id_str: null }],
  ['POST /agent/connectors/list', ({ connectors }) => connectors.list({ limit: 5, page: 2 } as object), { search: '', limit: 5 }],
  // Fields that are only sometimes sent
  ['POST /agent/chat-interrupt', ({ chat }) => chat.interrupt(5, ''), { chat_id: 5 }],
  ['POST /agent/chat-listening-active', ({ chat }) => chat.activeListening(), {}],
  ['POST /agent/chat-listening-active', ({ chat }) => chat.activeListening(0), { chat_id: 0 }],
  ['POST /agent/chat-listening-control', ({ chat }) => chat.stopListening(5), { chat_id: 5, action: 'stop' }],
  ['POST /agent/chat-listening-fishbone-diagram', ({ chat }) => chat.listeningFishbone(42), { chat_id: 42 }],
  [
    'POST /agent/chat-listening-artifact',
    ({ chat }) => chat.listeningArtifact({ listening_chat_id: 42, recap_id: '' }, { offset: 1 }),
    { chat_id: 42, offset: 1 },
  ],
  [
    'POST /agent/chat-listening-artifact',
    ({ forYou }) => forYou.homeRecap({ recording: { ...RECORDING, namespace: 'listening' }, recap_id: 'r', display_revision: 2 }),
    { listening_id: 'l1', recap_id: 'r', expected_display_revision: 2 },
  ],
  [
    'POST /agent/chat-listening-recap-retry',
    ({ forYou }) => forYou.homeRetryRecap({ recording: { ...RECORDING, namespace: 'chat' }, recap_id: 'r' }),
    { chat_id: 42, recap_id: 'r' },
  ],
  ['GET /sidekick-square?limit=0', ({ sidekickSquare }) => sidekickSquare.list({ cursor: '', limit: 0 }), undefined],
  // Two forms of one call
  ['POST /agent/todo-card-data', ({ tasks }) => tasks.todoCardData(['1', '2']), { todo_id_strs: ['1', '2'] }],
  ['POST /agent/todo-card-data', ({ tasks }) => tasks.todoCardData({ all: true }), { all: true }],
  ['POST /agent/memory-about-you-detail', ({ memory }) => memory.aboutYouDetail('p'), { profile_id: 'p' }],
  ['POST /agent/connectors/oauth/start', ({ connectors }) => connectors.startOAuth('mail'), { connector: 'mail' }],
  ['POST /agent/connectors/oauth/start', ({ connectors }) => connectors.startOAuth({ a: 1 }), { a: 1 }],
  // Ids in paths
  ['GET /sidekick-square/a%2Fb%3Fc', ({ sidekickSquare }) => sidekickSquare.detail('a/b?c'), undefined],
  ['DELETE /sidekick-square/%252E%252E', ({ sidekickSquare }) => sidekickSquare.remove('..'), undefined],
  // Forms
  [
    'POST /agent/chat-listening-transcript',
    ({ chat }) =>
      chat.listeningTranscript({
        audio: new Blob(['sound']),
        audio_format: 'wav',
        chat_id: 5,
        segments: [],
        batch_start_ms: 10,
        batch_end_ms: 20,
        end_at: 'now',
        backfill_complete: false,
      }),
    [
      ['chat_id', '5'],
      ['transcript', '{"segments":[],"batch_start_ms":10,"batch_end_ms":20,"end_at":"now"}'],
      ['audio_format', 'wav'],
      ['audio', ['listening_5_10', 'sound']],
    ],
  ],
  [
    'POST /agent/chat-listening-upload',
    ({ chat }) => chat.listeningUploadChunks({ chat_id: 5, audio_format: '', chunks: CHUNKS }),
    [
      ['chat_id', '5'],
      ['manifest', '[{"seq":7},{"seq":8}]'],
      ['files', ['chunk-7.wav', 'sound 7']],
      ['files', ['chunk-8.wav', 'sound 8']],
    ],
  ],
  [
    'POST /feedback/reports',
    ({ feedback }) =>
      feedback.supportReport({ category: 'bug', client_request_id: 'c', description: '', screen_route: null, screenshot: new Blob(['p']) }),
    [
      ['client_request_id', 'c'],
      ['category', 'bug'],
      ['description', ''],
      ['screenshot', ['screenshot', 'p']],
    ],
  ],
  [
    'POST /dictionary/import',
    ({ dictionary }) => dictionary.importCsv({ blob: new Blob(['Zoë']), filename: 'own.csv' }),
    [['file', ['own.csv', 'Zoë']]],
  ],
])('sends %s', async (route, call, body) => {
  const { sdk, sent } = recording();
  await call(sdk);
  // Comparing the whole list also proves that the call sent exactly one request. The headers are
  // left open here.
  expect(sent).toEqual([{ route, body, headers: expect.anything() }]);
});

// Several operations have optional arguments before the options, so the options may stand in
// different places. `cardData('t', OPTIONS)` must not send them as the density, while the object
// in `close(5, { pending_backfill: LATER }, OPTIONS)` is data although it stands where `close(5,
// OPTIONS)` has its options.
it.each<[call: (sdk: ZeluServerSdk) => unknown, body: object]>([
  [({ chat }) => chat.detail({ id: 1 }, OPTIONS), { id: 1 }],
  [({ tasks }) => tasks.cancel('t', undefined, OPTIONS), { id_str: 't', reason: '' }],
  [({ tasks }) => tasks.cardData('t', OPTIONS), { id_str: 't' }],
  [({ tasks }) => tasks.cardData('t', 'full', OPTIONS), { id_str: 't', density: 'full' }],
  [({ tasks }) => tasks.cardData('t', undefined, OPTIONS), { id_str: 't' }],
  [({ chat }) => chat.close(5, OPTIONS), { chat_id: 5 }],
  [({ chat }) => chat.close(5, { pending_backfill: LATER }, OPTIONS), { chat_id: 5, pending_backfill: LATER }],
  [({ chat }) => chat.close(5, undefined, OPTIONS), { chat_id: 5 }],
  [({ chat }) => chat.listeningRecapRetry({ chat_id: 5 }, OPTIONS), { chat_id: 5 }],
  [({ chat }) => chat.listeningRecapRetry(5, 'r', OPTIONS), { chat_id: 5, recap_id: 'r' }],
  [({ chat }) => chat.listeningRecapRetry(5, null, OPTIONS), { chat_id: 5 }],
  [({ user }) => user.logoutOthers('refresh', OPTIONS), {}],
])('finds the request options: %s', async (call, body) => {
  const { sdk, sent } = recording();
  await call(sdk);
  expect(sent[0]?.body).toEqual(body);
  expect(sent[0]?.headers.get('X-Call')).toBe('own');
});

// Each row pairs the data of an answer with the result of the call. A missing list of connectors
// becomes an empty one, and a recap is the first of `items`, or `undefined` when there are none.
it.each<[call: (sdk: ZeluServerSdk) => unknown, data: unknown, taken: unknown]>([
  [({ tasks }) => tasks.listTodos(), { todo_list: [1] }, [1]],
  [({ sidekick }) => sidekick.updateStatus('s', 'on'), { proactive: { id: 's' }, more: 1 }, { id: 's' }],
  [({ connectors }) => connectors.onboarding(), {}, []],
  [({ chat }) => chat.listeningRecap(5), { items: [{ id: 1 }] }, { id: 1 }],
  [({ chat }) => chat.listeningRecapRef({}), { items: [] }, undefined],
])('takes from the answer what callers want: %s', async (call, data, taken) => {
  expect(await call(recording(data).sdk)).toEqual(taken);
});

it('accepts only a picture as a screenshot', async () => {
  // The type given here reaches the client as the content type of a successful response, so the
  // refusal of "text/html" below rests on the type and not on the status.
  const screenshot = (type: string) => recording(new Blob(['x'], { type })).sdk.preview.webpageScreenshot({});
  expect(await screenshot('image/png')).toMatchObject({ size: 1 });
  await expect(screenshot('text/html')).rejects.toMatchObject({ name: 'ZeluApiError', message: 'Expected a binary response' });
});

it('names addresses without asking for them', () => {
  const { sdk, sent } = recording();
  expect(sdk.resource.resourceUrl('a/ä')).toBe('https://zelu.test/agent/resource/a%2F%C3%A4');
  // Goes through `URL` because the parser would resolve a plain ".." and leave "/agent/"; the
  // doubly encoded form survives as one segment.
  expect(new URL(sdk.resource.resourceUrl('..')).pathname).toBe('/agent/resource/%252E%252E');
  expect(resourcePath('.')).toBe('/agent/resource/%252E');
  // The scheme turns from https to wss, and the null `lang` is dropped from the query.
  expect(sdk.asr.recognizeStreamUrl({ rate: 16, lang: null })).toBe('wss://zelu.test/asr/recognize_stream?rate=16');
  expect(sent).toEqual([]);
});

it('sends every operation to the server that knows its path', async () => {
  const addresses: string[] = [];
  const fetch = async (url: string) => {
    addresses.push(url);
    return Response.json({ code: 0, message: '', data: null });
  };
  // Has to come before the first use of `zeluServerSdk`, as each client is handed the fetch that
  // is set when it is created.
  configureZeluServerSdk({ baseUrl: 'http://agent.test', apiBaseUrl: 'http://api.test', tokenProvider: null, fetch });
  /** Serves as any argument: a list, a recap, an upload, a file, an id. */
  const anything = Object.assign([], { recording: {}, chunks: [], blob: new Blob() });
  // Serves only to list the areas and their methods; the calls go through `zeluServerSdk`. `http`
  // has no area of its own, and reading `resource` or `preview` there throws.
  const { http, resource, preview, ...areas } = new ZeluServerSdk({ baseUrl: 'http://unused.test' });
  let count = 0;
  for (const [name, area] of Object.entries(areas)) {
    // Operations may be fields of the object or methods of its class, and class methods aren't
    // enumerable, so both places are searched. The set counts a name found in both once.
    const methods = new Set([...Object.keys(area), ...Object.getOwnPropertyNames(Object.getPrototypeOf(area))]);
    for (const method of methods) {
      if (method === 'http' || method === 'constructor') continue;
      count++;
      const routed = zeluServerSdk[name as keyof ZeluServerSdk] as unknown as Record<string, (...args: unknown[]) => unknown>;
      const result = await routed[method]?.(anything, anything);
      // Operations that only name an address send nothing, so their result is checked in place of
      // a request.
      if (typeof result === 'string') addresses.push(result);
      // Ends whatever keeps running behind a returned handle, so that it doesn't add further
      // addresses.
      (result as { stop?(): void } | null | undefined)?.stop?.();
    }
  }
  // Each operation must account for one address. Polling allows for requests that start only after
  // their method has returned.
  await expect.poll(() => addresses.length).toBe(count);
  expect(addresses.filter((address) => new URL(address).host !== `${rawRequestTarget(address)}.test`)).toEqual([]);
});
