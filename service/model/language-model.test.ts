import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, expect, it, vi } from 'vitest';
import { ModelServer } from '../../tests/support/model-server.ts';
import { LanguageModel, ModelFailure, namedModel } from './language-model.ts';

/** A busy machine is silent for a while, too. */
const PATIENCE_MS = 1500;

let server: ModelServer | undefined;
afterEach(() => {
  vi.unstubAllGlobals();
  server?.stop();
});

async function modelWith(...answer: Parameters<typeof ModelServer.start>): Promise<LanguageModel> {
  server = await ModelServer.start(...answer);
  return new LanguageModel({ model: 'recorded', address: `${server.env.ZELU_MODEL_URL}/`, silenceMs: [PATIENCE_MS, PATIENCE_MS] });
}

const request = (content: string) => ({ instructions: 'Write.', messages: [{ role: 'user', content } as const] });

it('hands on a text as it comes, without what the model thinks aloud', async () => {
  const model = await modelWith(() => '<think>\nThey want\ntwo words.\n</think>\n\nGood morning, Ana.');
  const pieces: string[] = [];
  expect(await model.write(request('Greet Ana'), (piece) => pieces.push(piece))).toBe('Good morning, Ana.');
  expect(pieces.join('')).toBe('Good morning, Ana.');
  expect(pieces.length).toBeGreaterThan(1);
});

it('has the model answer without thinking for long, and asks a server that refuses that just for the text from then on', async () => {
  const efforts: unknown[] = [];
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const { reasoning_effort } = JSON.parse(body);
    efforts.push(reasoning_effort);
    if (reasoning_effort) return new Response('Unknown field', { status: 400 });
    return new Response('data: {"choices":[{"delta":{"content":"Yes."},"finish_reason":"stop"}]}\n\n');
  });
  const model = new LanguageModel({ model: 'recorded', address: 'http://127.0.0.1/' });
  expect([await model.write(request('Ready?')), await model.write(request('Sure?'))]).toEqual(['Yes.', 'Yes.']);
  expect(efforts).toEqual(['none', undefined, undefined]);
});

it.each(['refuses', 'silent', 'breaks-off', 'broken-data', 'endless'] as const)('fails when the server is %s', async (fault) => {
  const model = await modelWith(() => ({ fault, after: 'Dear' }));
  await expect(model.write(request('Write a letter'))).rejects.toThrow(ModelFailure);
  server?.stop();
  await expect(model.write(request('Once more'))).rejects.toThrow(ModelFailure);
});

it.each([
  [
    'thinks on and on',
    ['data: {"choices":[{"delta":{"content":"<think>Hm."}}]}\n\n'],
    'data: {"choices":[{"delta":{"content":" Wait, or not?"}}]}\n\n',
  ],
  ['thinks on and on apart from its text', [], 'data: {"choices":[{"delta":{"reasoning":" Wait, or not?"}}]}\n\n'],
  ['only keeps the line open', [], ': busy\n\n'],
])('fails when the model %s, and lets others have their turn', async (_, first, again) => {
  const told = async function* () {
    yield* first;
    for (;;) yield await sleep(5, again);
  };
  const pieces = told();
  const pull = async (body: ReadableStreamDefaultController) => body.enqueue(new TextEncoder().encode((await pieces.next()).value));
  vi.stubGlobal('fetch', async () => new Response(new ReadableStream({ pull })));
  const model = new LanguageModel({ model: 'recorded', address: 'http://127.0.0.1/', silenceMs: [PATIENCE_MS, PATIENCE_MS] });
  await expect(model.write(request('Write a letter'))).rejects.toThrow(ModelFailure);
});

it('leaves what has time for whoever waits, and goes on with it after that', async () => {
  const order: string[] = [];
  const model = await modelWith(({ messages }) => {
    order.push(messages.at(-1)?.content ?? '');
    return order.length === 1 ? { fault: 'silent' } : 'Yes.';
  });
  const left = new AbortController();
  const recap = ['first piece', 'second piece'].map((piece) => model.write({ ...request(piece), isPatient: true }));
  await expect.poll(() => order).toEqual(['first piece']);
  const asked = [model.write({ ...request('given up'), signal: left.signal }).catch((reason) => reason.name), model.write(request('chat'))];
  left.abort();
  expect(await Promise.all([...asked, ...recap])).toEqual(['AbortError', 'Yes.', 'Yes.', 'Yes.']);
  expect(order).toEqual(['first piece', 'chat', 'first piece', 'second piece']);
});

it.each([
  [{ ZELU_MODEL: 'a' }, true],
  [{}, false],
])('is there only where one is named: %o', (named, isThere) => {
  expect(namedModel(named) !== undefined).toBe(isThere);
});

it('sends nothing in the clear to other computers, and says why', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(namedModel({ ZELU_MODEL: 'a', ZELU_MODEL_URL: 'http://models.example/v1' })).toBeUndefined();
  expect(log).toHaveBeenCalledWith(expect.stringContaining('ZELU_MODEL_URL'));
});
