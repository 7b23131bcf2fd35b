// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeChatBridge, message, phase, question, removal, status } from '../../../tests/support/chat-bridge.ts';
import { ChatSession, type RunInput } from './chat-session.ts';

let bridge: FakeChatBridge;
let session: ChatSession;
const hooks = { onChange: vi.fn(), onRunSettled: vi.fn(), onRunRecovered: vi.fn() };

const input = (text: string): RunInput => ({ text, resourceIds: [], optimisticAttachments: [] });
const texts = () => session.view.messages.map(({ text }) => text);
const error = 'Something went wrong.';

beforeEach(async () => {
  vi.useFakeTimers();
  bridge = new FakeChatBridge().install();
  session = new ChatSession({ chatId: 7, hooks });
  session.ensureSubscribed();
  await vi.advanceTimersByTimeAsync(0);
});

afterEach(() => {
  session.dispose();
  vi.clearAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** Sends a message that the service begins to answer. */
async function begin(text: string): Promise<void> {
  await session.startRun(input(text));
  bridge.tell([phase('SENDING')], { stopToken: 's', canStop: true });
}

it('shows the message at once, and the same bubbles while the answer grows', async () => {
  bridge.ready(question('1', 'Old'));
  const [old] = session.view.messages;
  const run = session.startRun(input('Hello'));
  expect(texts()).toEqual(['Old', 'Hello']);
  expect(session.view).toMatchObject({ status: 'streaming', messages: [{}, { pending: true }] });
  expect(await session.startRun(input('Twice'))).toBe(false);
  expect(await run).toBe(true);

  bridge.tell([phase('SENDING'), question('pending:x', 'Hello', { sortKey: '~' })]);
  expect(texts()).toEqual(['Old', 'Hello']);
  bridge.tell([removal('pending:x'), question('2', 'Hello'), message('3', 'Hi', { textStreaming: true })]);
  expect(session.view.messages.at(-1)).toMatchObject({ text: 'Hi', isStreaming: true });
  bridge.tell([message('3', 'Hi there'), phase('COMPLETED', 'success')], { canSend: true });
  expect(texts()).toEqual(['Old', 'Hello', 'Hi there']);
  expect(session.view.status).toBe('idle');
  expect(session.view.messages[0]).toBe(old);
  expect(hooks.onRunSettled.mock.calls).toEqual([['success']]);
});

it('keeps Zelu from restarting by itself while an answer is on its way', async () => {
  const held = new Set<string>();
  const request = (name: string, _: unknown, use: () => Promise<void>) => held.add(name) && use().then(() => held.delete(name));
  vi.stubGlobal('navigator', { locks: { request } });
  bridge.ready();
  await begin('Hello');
  expect(held.size).toBe(1);
  bridge.tell([phase('COMPLETED', 'success')], { canSend: true });
  await vi.advanceTimersByTimeAsync(0);
  expect(held.size).toBe(0);
});

it('repeats a failed message at its own place, also when that fails', async () => {
  bridge.ready();
  await begin('Hello');
  bridge.tell([question('2', 'Hello'), phase('COMPLETED', 'error')], { canSend: true });
  expect(texts()).toEqual(['Hello', error]);
  const run = session.startRun(input('Hello'), { retryOfFailedRun: true });
  expect(texts()).toEqual(['Hello']);
  await run;
  bridge.tell([phase('FAILED')], { canSend: true });
  expect(texts()).toEqual(['Hello', error]);
});

it('takes a refusal for no failure, and sends nothing before the chat is there', async () => {
  expect(await session.startRun(input('Early'))).toBe(false);
  expect(bridge.sendMessage).not.toHaveBeenCalled();
  bridge.ready();
  bridge.sendMessage.mockResolvedValueOnce({ ok: false, reason: 'rejected', message: '' });
  expect(await session.startRun(input('No'))).toBe(false);
  expect(session.view).toMatchObject({ status: 'idle', messages: [] });
  expect(hooks.onRunSettled).not.toHaveBeenCalled();
});

it('keeps a failed message until it is delivered, and its error until the next run', async () => {
  bridge.ready(message('2', 'Newest', { gapToken: 'g' }));
  bridge.sendMessage.mockRejectedValueOnce(new Error('no line'));
  await session.startRun(input('Hello'));
  expect(texts()).toEqual(['Newest', 'Hello', error]);
  bridge.tell([question('1', 'Hello')]);
  expect(texts()).toEqual(['Hello', 'Newest', 'Hello', error]);
  bridge.tell([question('3', 'Hello')]);
  expect(texts()).toEqual(['Hello', 'Newest', 'Hello', error]);
  void session.startRun(input('Again'));
  expect(texts()).toEqual(['Hello', 'Newest', 'Hello', 'Again']);
});

describe('when the stream is lost during a run', () => {
  beforeEach(async () => {
    bridge.ready(question('1', 'Old'));
    await begin('Hello');
    bridge.sessions.fail();
    expect(session.view).toMatchObject({ status: 'streaming', hydrated: false });
    expect(session.composer.canSend).toBe(false);
    await vi.advanceTimersByTimeAsync(0);
    expect(bridge.sessions.ids).toHaveLength(2);
  });

  it('goes on with a run that goes on', () => {
    bridge.ready(question('1', 'Old'), question('2', 'Hello'), message('3', 'Hi', { textStreaming: true }), phase('SENDING'));
    expect(texts()).toEqual(['Old', 'Hello', 'Hi']);
    expect(session.view.status).toBe('streaming');
    expect(hooks.onRunSettled).not.toHaveBeenCalled();
  });

  it('shows an answer that was finished meanwhile', () => {
    bridge.ready(question('2', 'Hello'), message('3', 'Hi'), phase('COMPLETED', 'success'));
    expect(session.view.status).toBe('idle');
    expect(hooks.onRunSettled.mock.calls).toEqual([['success']]);
  });

  it('knows a message again that was sent a second time and kept its place', async () => {
    bridge.ready(question('2', 'Hello'), phase('COMPLETED', 'error'));
    void session.startRun(input('Hello'), { retryOfFailedRun: true });
    bridge.sessions.fail();
    await vi.advanceTimersByTimeAsync(1000);
    bridge.ready(question('2', 'Hello'), message('3', 'Hi'), phase('COMPLETED', 'success'));
    expect(texts()).toEqual(['Hello', 'Hi']);
    expect(hooks.onRunSettled.mock.calls).toEqual([['error'], ['success']]);
  });

  it('fails with a message that never arrived, whatever became of the one before', () => {
    bridge.ready(question('1', 'Old'), phase('COMPLETED', 'success'));
    expect(texts()).toEqual(['Old', 'Hello', error]);
    expect(hooks.onRunSettled.mock.calls).toEqual([['error']]);
  });

  it('fails when the next stream is lost too, and takes it back when the answer comes after all', async () => {
    bridge.sessions.fail();
    expect(texts()).toEqual(['Old', 'Hello', error]);
    await vi.advanceTimersByTimeAsync(1000);
    bridge.ready(question('1', 'Old'), question('2', 'Hello'), message('3', 'Hi'), phase('COMPLETED', 'success'));
    expect(texts()).toEqual(['Old', 'Hello', 'Hi']);
    expect(hooks.onRunRecovered).toHaveBeenCalledOnce();
    expect(hooks.onRunSettled.mock.calls).toEqual([['error'], ['success']]);
  });
});

it('keeps older messages over a lost stream where the new one joins them', async () => {
  bridge.ready(message('5', 'e', { gapToken: 'g' }), message('6', 'f'));
  void session.loadOlder();
  bridge.tell([message('4', 'd', { gapToken: 'h' }), message('5', 'e')]);
  await vi.advanceTimersByTimeAsync(0);
  expect(session.view.older).toBe('available');

  bridge.sessions.fail();
  await vi.advanceTimersByTimeAsync(0);
  bridge.ready(message('5', 'e', { gapToken: 'g' }), message('7', 'g'));
  expect(texts()).toEqual(['d', 'e', 'g']);
  void session.loadOlder();
  expect(bridge.loadGap).toHaveBeenLastCalledWith({ chatId: '7', gapToken: 'h' });

  bridge.sessions.fail();
  await vi.advanceTimersByTimeAsync(1000);
  bridge.ready(message('8', 'h', { gapToken: 'i' }));
  expect(texts()).toEqual(['h']);
});

it.each(['NOT_FOUND', 'INVALID_CHAT_ID'] as const)('opens no other stream after %s', async (name) => {
  bridge.tell([status(name, 'no such chat')]);
  expect(session.view).toMatchObject({ status: 'error', error: { message: 'no such chat' } });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(bridge.sessions.ids).toHaveLength(1);
});

it('keeps what it shows while the service is unavailable', async () => {
  bridge.ready(question('1', 'Old'));
  bridge.tell([question('2', 'New'), status('UNAVAILABLE')]);
  expect(texts()).toEqual(['Old']);
  expect(session.view.error?.message).toBe('Chat is unavailable.');
  await vi.advanceTimersByTimeAsync(0);
  bridge.tell([status('UNAVAILABLE')]);
  expect(texts()).toEqual(['Old']);
});

it('changes nothing after its end', async () => {
  bridge.ready();
  const run = session.startRun(input('Hello'));
  session.dispose();
  hooks.onChange.mockClear();
  expect(await run).toBe(true);
  expect(hooks.onChange).not.toHaveBeenCalled();
});
