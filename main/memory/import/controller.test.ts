import { beforeEach, expect, it, vi } from 'vitest';
import type { JsonRecord } from '../../../common/loose-values.ts';
import type { MemoryImportUpdate } from '../../../common/memory-import.ts';
import { MemoryImportController } from './controller.ts';
import { MemoryImportConnectionError } from './request.ts';
import type { ImportSessionHandle } from './server.ts';

const PASTE = '00000000-0000-4000-8000-000000000000';

/** A controller before servers that are driven by hand, on a clock that is, too. */
function setUp() {
  const session = { batchId: 'a', startUrl: 'http://start', state: 'open' as string, keepAlive: vi.fn(), discard: vi.fn() };
  const server = { createSession: async () => session as unknown as ImportSessionHandle, stop: vi.fn() };
  const request = vi.fn(
    async (step: string, { batch_id }: JsonRecord): Promise<JsonRecord> => ({ batch_id, status: 'accepted', state: step }),
  );
  const updates: MemoryImportUpdate[] = [];
  const computer = { copyText: vi.fn(async () => {}), openApp: vi.fn(async () => true) };
  const controller = new MemoryImportController(server, request, (update) => updates.push(update), computer);
  const answer = (state: string, more = {}) => request.mockImplementationOnce(async (_, { batch_id }) => ({ batch_id, state, ...more }));
  /** Leaves the next request without an answer, until the function is called that this answers. */
  const hold = () => {
    let settle = (_: JsonRecord) => {};
    request.mockReturnValueOnce(
      new Promise((resolve) => {
        settle = resolve;
      }),
    );
    return (late: JsonRecord) => settle(late);
  };
  /** Starts an agent's import. */
  const start = async () => {
    await controller.prepareAgent('codex');
    return controller.startAgent('a');
  };
  const nextPoll = () => vi.advanceTimersByTimeAsync(3000);
  return { controller, session, server, request, updates, computer, answer, hold, start, nextPoll };
}

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

it('follows an import from its start to its end', async () => {
  const { controller, session, updates, computer, answer, start, nextPoll } = setUp();
  computer.openApp.mockRejectedValueOnce(new Error());
  expect(await start()).toEqual({ appOpenFailed: true });
  const prompt = expect.stringContaining('http://start');
  expect(computer.copyText).toHaveBeenCalledWith(prompt);
  expect(controller.snapshot).toEqual({ codex: { batchId: 'a', status: { state: 'waiting' }, prompt } });
  await expect(controller.prepareAgent('codex')).rejects.toThrow('This memory import source is already running.');

  answer('reading');
  await nextPoll();
  answer('reading');
  await nextPoll();
  expect(updates.splice(0).map(({ batches }) => batches.codex?.status.state)).toEqual(['waiting', 'reading']);
  session.state = 'submitted';
  answer('stalled');
  await nextPoll();
  expect(updates).toEqual([]);
  answer('written', { result: { written: { work: 2, notes: 4, other: 'x' } } });
  await nextPoll();
  const status = { state: 'written', written: 6 };
  expect(updates).toEqual([{ batches: { codex: { batchId: 'a', status } }, completed: { source: 'codex', batchId: 'a', status } }]);
  expect(session.discard).toHaveBeenCalled();
  await start();
});

it.each([
  [
    { state: 'partial', result: { written_total: 3, written: { work: 9 }, merged: 2 } },
    { state: 'partial', written: 5 },
  ],
  [
    { state: 'failed', failure: 'content_expired' },
    { state: 'failed', failure: 'content_expired' },
  ],
  [{ state: 'failed', failure: 'other' }, { state: 'failed' }],
  [{ state: 'written', batch_id: 'other' }, { state: 'waiting' }],
  [{ state: 'other' }, { state: 'waiting' }],
])('reads the answer %o', async (fields, status) => {
  const { controller, answer, start, nextPoll } = setUp();
  await start();
  answer('', fields);
  await nextPoll();
  expect(controller.snapshot.codex?.status).toEqual(status);
});

it('says that the server is out of reach only once an import has begun', async () => {
  const { controller, request, answer, start, nextPoll } = setUp();
  const lose = () => request.mockRejectedValueOnce(new MemoryImportConnectionError(undefined));
  await start();
  lose();
  await nextPoll();
  expect(controller.snapshot.codex?.status).toEqual({ state: 'waiting' });
  answer('started');
  await nextPoll();
  lose();
  await nextPoll();
  expect(controller.snapshot.codex?.status).toEqual({ state: 'started', offline: true });
  answer('started');
  await nextPoll();
  expect(controller.snapshot.codex?.status).toEqual({ state: 'started' });
});

it.each([
  ['cancelled', 'cancelled', undefined],
  ['processing', 'too_late', 'processing'],
  ['nothing_new', 'finished', 'nothing_new'],
])('cancels once, whoever asks, and learns that it is %s', async (state, outcome, left) => {
  const { controller, request, answer, hold, start, session, nextPoll } = setUp();
  await start();
  // What was asked before the cancellation is answered after it.
  const answerLate = hold();
  await nextPoll();
  answer(state);
  const cancelling = [controller.cancel('a'), controller.cancel('a')];
  expect(controller.snapshot.codex?.cancelling).toBe(true);
  expect(await Promise.all(cancelling)).toEqual([outcome, outcome]);
  answerLate({ batch_id: 'a', state: 'reading' });
  await nextPoll();
  expect(controller.snapshot.codex?.status.state).toBe(left);
  expect(controller.snapshot.codex?.cancelling).toBeUndefined();
  expect(request.mock.calls.filter(([step]) => step === 'cancel')).toHaveLength(1);
  expect(session.discard).toHaveBeenCalled();
  expect(await controller.cancel('other')).toBe('finished');
});

it('keeps an import that could not be cancelled', async () => {
  const { controller, answer, start } = setUp();
  await start();
  answer('reading');
  await expect(controller.cancel('a')).rejects.toThrow('Invalid memory import cancellation response.');
  expect(controller.snapshot.codex).toMatchObject({ status: { state: 'waiting' } });
  answer('cancelled');
  expect(await controller.cancel('a')).toBe('cancelled');
});

it('takes a pasted reply as it is, or says why not', async () => {
  const { controller, request } = setUp();
  expect(await controller.submitPaste(PASTE, ' \n')).toEqual({ accepted: false, reason: 'empty' });
  expect(request).not.toHaveBeenCalled();
  request.mockResolvedValueOnce({ status: 'rejected', reason: 'too_long', max_chars: 9 });
  expect(await controller.submitPaste(PASTE, 'a')).toEqual({ accepted: false, reason: 'too_long', maxChars: 9 });
  request.mockResolvedValueOnce({ status: 'accepted', batch_id: 'other' });
  await expect(controller.submitPaste(PASTE, 'a')).rejects.toThrow('Invalid memory import response.');
  const submitting = controller.submitPaste(PASTE, ' a ');
  await expect(controller.submitPaste(PASTE, 'b')).rejects.toThrow('A paste import is already being submitted.');
  expect(await submitting).toEqual({ accepted: true });
  expect(request).toHaveBeenLastCalledWith(
    'submit',
    { batch_id: PASTE, method: 'paste', content: ' a ', entry: 'memory' },
    expect.anything(),
  );
  expect(controller.snapshot.paste?.status).toEqual({ state: 'processing' });
});

it.each([{ copy_prompt: ' ', max_paste_chars: 5 }, { copy_prompt: 'a', max_paste_chars: 0.5 }, {}])(
  'refuses the configuration %o',
  async (config) => {
    const { controller, request } = setUp();
    request.mockResolvedValueOnce(config);
    await expect(controller.getPasteConfig()).rejects.toThrow('Invalid memory import configuration.');
  },
);

it('leaves nothing of one user to the next', async () => {
  const { controller, request, server, updates, hold, start, nextPoll } = setUp();
  await start();
  await controller.prepareAgent('claude_code');
  const answerLate = hold();
  const submitting = controller.submitPaste(PASTE, 'a');
  controller.reset();
  answerLate({ status: 'accepted', batch_id: PASTE });
  await expect(submitting).rejects.toThrow();
  expect([controller.snapshot, updates.at(-1)]).toEqual([{}, { batches: {} }]);
  expect(server.stop).toHaveBeenCalled();
  await expect(controller.startAgent('a')).rejects.toThrow('Memory import session has expired.');
  request.mockClear();
  await nextPoll();
  expect(request).not.toHaveBeenCalled();
});
