// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ChatMessageReference } from '../../../common/services/chat/chat.ts';
import { FakeChatBridge, message, phase, question, removal } from '../../../tests/support/chat-bridge.ts';
import { prepareImages } from '../../../tests/support/pictures.ts';
import { persistMainChatAttachments, restoreMainChatAttachments } from '../composer/stored-drafts.ts';
import { ChatRuntime } from './chat-runtime.ts';
import { ChatStore, type ChatStoreOptions } from './chat-store.ts';

let bridge: FakeChatBridge;
let runtime: ChatRuntime;
const upload = vi.fn(async (): Promise<object> => ({ ok: true, resourceId: 'r1' }));

function start(options: ChatStoreOptions = { persistDrafts: false }): ChatStore {
  const store = new ChatStore(undefined, options);
  runtime = new ChatRuntime(store, 'ada', false);
  store.attach();
  return store;
}

const turn = () => vi.advanceTimersByTimeAsync(0);
const view = () => runtime.getFeed().state;
const texts = () => view().messages.map(({ text }) => text);
const error = 'Something went wrong.';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  localStorage.clear();
  bridge = new FakeChatBridge().install({ resource: { upload } });
  // jsdom lacks them.
  URL.createObjectURL = () => 'blob:x';
  prepareImages();
  URL.revokeObjectURL = vi.fn();
  Blob.prototype.arrayBuffer ??= async () => new ArrayBuffer(0);
});

afterEach(() => {
  runtime.store.detach();
  vi.clearAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

describe('the first message', () => {
  it('shows at once, creates the chat, and goes as soon as that is open', async () => {
    const store = start();
    const accepted = vi.fn();
    expect(runtime.getControls()).toMatchObject({ canSend: true, freshSession: true, state: { hydrated: true, status: 'idle' } });
    store.send(' Hello ', {}, accepted);
    expect(texts()).toEqual(['Hello']);
    const { reasoningStartedAt } = view();
    expect(runtime.getControls()).toMatchObject({ canSend: false, creatingSession: true, state: { status: 'streaming' } });
    await vi.advanceTimersByTimeAsync(500);
    expect(bridge.sendMessage).not.toHaveBeenCalled();
    bridge.ready();
    await turn();
    expect(bridge.sendMessage.mock.calls).toEqual([[{ chatId: '7', text: 'Hello', chatType: 'main_chat' }]]);
    expect(accepted).toHaveBeenCalledOnce();
    expect(view()).toMatchObject({ status: 'streaming', reasoningStartedAt });
  });

  it('stays above its error when there is no chat for it, and can be tried again there', async () => {
    const store = start();
    bridge.createSession.mockResolvedValueOnce({ ok: false, reason: 'unavailable', message: '' });
    store.send('Hello');
    await turn();
    expect(texts()).toEqual(['Hello', error]);
    expect(runtime.getFeed().retryMessageKey).toBe(view().messages.at(-1)?.key);
    store.retry();
    expect(texts()).toEqual(['Hello']);
    await turn();
    bridge.ready();
    await turn();
    expect(bridge.sendMessage).toHaveBeenCalledOnce();
  });

  it('is dropped with its chat when the user opens another one meanwhile', async () => {
    const store = start();
    store.send('Hello');
    store.selectMainSession(9);
    await turn();
    bridge.ready();
    await turn();
    expect([runtime.getControls().selectedChatId, bridge.sendMessage.mock.calls]).toEqual([9, []]);
  });
});

describe('a failed run', () => {
  beforeEach(async () => {
    const store = start();
    store.selectMainSession(7);
    bridge.ready();
    store.send('Hello');
    await turn();
    bridge.tell([phase('SENDING')]);
    bridge.tell([question('1', 'Hello'), phase('COMPLETED', 'error')], { canSend: true });
  });

  it('offers a retry that sends the message once, also after older ones have come', async () => {
    bridge.tell([question('0', 'Old')]);
    expect(texts()).toEqual(['Old', 'Hello', error]);
    expect(runtime.getFeed()).toMatchObject({ canRetry: true, retryMessageKey: view().messages.at(-1)?.key });
    bridge.sendMessage.mockClear();
    for (const _ of [1, 2]) runtime.getChat().retry();
    await turn();
    expect(bridge.sendMessage).toHaveBeenCalledOnce();
  });

  it('shows the message once while it is tried again, also when that fails or finds no service', async () => {
    runtime.getChat().retry();
    expect(texts()).toEqual(['Hello']);
    await turn();
    bridge.tell([phase('SENDING'), question('1', 'Hello')]);
    bridge.tell([phase('COMPLETED', 'error')], { canSend: true });
    expect(texts()).toEqual(['Hello', error]);
    bridge.sessions.fail();
    runtime.getChat().retry();
    expect(texts()).toEqual(['Hello']);
    bridge.sessions.fail();
    expect(texts()).toEqual(['Hello', error]);
  });

  it('offers none in another chat, and none after coming back', () => {
    runtime.store.selectMainSession(9);
    expect(runtime.getControls().canRetry).toBe(false);
    runtime.store.selectMainSession(7);
    expect(runtime.getControls().canRetry).toBe(false);
  });
});

it('shows that an answer was cut off before the page was there, and sends its question again with all it refers to', async () => {
  const store = start();
  store.selectMainSession(7);
  const refer = ChatMessageReference.create({ resourceIds: ['r1'], skillIds: ['s1'] });
  bridge.ready(question('1', 'Hello'), question('2', 'Hello', { refer }), message('3', 'Half an'), phase('COMPLETED', 'error'));
  expect([texts(), view().status]).toEqual([['Hello', 'Hello', 'Half an', error], 'idle']);
  expect(runtime.getFeed()).toMatchObject({ canRetry: true, retryMessageKey: view().messages.at(-1)?.key });
  store.retry();
  await turn();
  expect(texts()).toEqual(['Hello', 'Hello', 'Half an']);
  expect(bridge.sendMessage.mock.lastCall).toMatchObject([{ text: 'Hello', refer: { resourceIds: ['r1'], skillIds: ['s1'] } }]);
  bridge.tell([phase('SENDING'), removal('3'), question('2', 'Hello', { refer }), message('4', 'Whole')]);
  bridge.tell([phase('COMPLETED', 'success')], { canSend: true });
  expect([texts(), runtime.getControls().canRetry]).toEqual([['Hello', 'Hello', 'Whole'], false]);
});

it('sends no second time what arrived although it counted as failed', async () => {
  const store = start();
  store.selectMainSession(7);
  bridge.ready();
  bridge.sendMessage.mockRejectedValueOnce(new Error('no line'));
  store.send('Hello');
  await turn();
  bridge.sessions.fail();
  store.retry();
  expect(texts()).toEqual(['Hello']);
  bridge.ready(question('1', 'Hello'), message('2', 'Hi', { textStreaming: true }), phase('SENDING'));
  await turn();
  expect(texts()).toEqual(['Hello', 'Hi']);
  expect(bridge.sendMessage).toHaveBeenCalledOnce();
  bridge.tell([phase('COMPLETED', 'success')], { canSend: true });
  expect(runtime.getControls()).toMatchObject({ canRetry: false, canSend: true, mainRunSuccessNonce: 1 });
});

it.each([
  [{ resource_ids: ['1'] }, true],
  [{ output_ids: ['1'] }, true],
  [{ skill_ids: ['1'], task_ids: [] }, false],
])('says without a word what names something to act on: %o', (refer, isSent) => {
  const store = start();
  store.send(' ', { refer });
  expect(texts()).toEqual(isSent ? [''] : []);
});

it('gives views the same controls while an answer grows', async () => {
  const store = start();
  store.selectMainSession(7);
  bridge.ready();
  store.send('Hello');
  await turn();
  bridge.tell([phase('SENDING'), question('1', 'Hello'), message('2', 'H', { textStreaming: true })]);
  const controls = runtime.getControls();
  const feed = runtime.getFeed();
  bridge.tell([message('2', 'Hi', { textStreaming: true })]);
  expect(runtime.getControls()).toBe(controls);
  expect(runtime.getFeed()).not.toBe(feed);
});

describe('files', () => {
  const file = (name: string) => new File(['x'], name);

  it('go with the message, and stay for one that comes from elsewhere', async () => {
    const store = start();
    store.attachFiles([file('a.png'), file('b.txt')]);
    expect(runtime.getControls()).toMatchObject({ canSend: false, uploading: true });
    await turn();
    await turn();
    bridge.ready();
    await vi.waitFor(() => expect(runtime.getControls().canSend).toBe(true));
    expect(upload).toHaveBeenLastCalledWith(expect.objectContaining({ fileName: 'b.txt', resType: 'txt', resFromId: '7' }));

    store.send('Alone', { withoutAttachments: true });
    await turn();
    expect(bridge.sendMessage.mock.lastCall?.[0]).not.toHaveProperty('refer');
    expect(store.getSnapshot().attachments).toHaveLength(2);
    bridge.tell([phase('SENDING')]);
    bridge.tell([phase('COMPLETED')], { canSend: true });
    store.send('');
    await turn();
    expect(bridge.sendMessage.mock.lastCall?.[0]).toMatchObject({ text: '', refer: { resourceIds: ['r1'] } });
    expect(store.getSnapshot().attachments).toEqual([]);
  });

  it('hold the message back when they can’t be uploaded', async () => {
    const store = start();
    upload.mockResolvedValueOnce({ ok: false, reason: 'unavailable', message: '' });
    store.attachFiles([file('a.txt')]);
    await vi.waitFor(() => expect(store.getSnapshot().attachments).toMatchObject([{ status: 'error', errorMessage: 'Upload failed.' }]));
    store.send('Hello');
    expect(texts()).toEqual([]);
  });

  it('find place for nine, and go on after a reload in the chat that was open', async () => {
    const store = start({ persistDrafts: true });
    store.attachFiles(Array.from({ length: 12 }, (_, index) => file(`${index}.txt`)));
    expect(store.getSnapshot().attachments).toHaveLength(9);
    store.detach();
    persistMainChatAttachments([
      { localId: 'l', fileName: 'a.txt', contentType: 'a/b', isImage: false, isAudio: false, sourceDataUrl: 'data:a/b;base64,aGk=' },
    ]);
    upload.mockClear();
    bridge.createSession.mockClear();
    store.attach({ kind: 'session', session: { chatId: 9, chatType: 'main_chat' } });
    await vi.waitFor(() => expect(restoreMainChatAttachments()).toMatchObject([{ resIdStr: 'r1' }]));
    expect(upload).toHaveBeenCalledWith(expect.objectContaining({ resFromId: '9' }));
    expect(bridge.createSession).not.toHaveBeenCalled();
  });
});
