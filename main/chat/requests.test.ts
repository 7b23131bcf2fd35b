import { expect, it, vi } from 'vitest';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerChatIpc } from './requests.ts';

const page = { id: 1, onEnd: () => () => {} } as unknown as PageDocument;

/** The requests before a service whose every method answers the same. */
function setUp(answer: unknown = {}) {
  const service = vi.fn((_method: string, _request: unknown) => answer);
  const chat = new Proxy({}, { get: (_, method: string) => (request: unknown) => service(method, request) }) as ZeluClient['chat'];
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  const dispose = registerChatIpc(requests, { chat });
  return { service, dispose, ask: async (method: string, payload?: unknown) => handlers.get(`chat.${method}`)?.(payload, page) };
}

it.each([
  ['createSession', { chatType: 'chat' }, 'invalid-chat-type', 'invalid chat creation request'],
  ['createSession', { chatType: 'task_chat', taskId: '' }, 'invalid-chat-type', 'invalid chat creation request'],
  ['createSession', { chatType: 'main_chat', taskId: null }, 'invalid-chat-type', 'invalid chat creation request'],
  ['renameSession', { chatId: '7' }, 'rejected', 'invalid chat rename request'],
  ['deleteSession', { chatId: '' }, 'rejected', 'invalid chat delete request'],
  ['markSessionRead', null, 'rejected', 'invalid chat mark-read request'],
  ['subscribeSession', { subscriptionId: 'a', chatId: '7', pageSize: null }, 'invalid', 'invalid chat subscription'],
  ['subscribeList', { subscriptionId: '' }, 'invalid', 'invalid chat list subscription'],
  ['loadGap', { chatId: '7', gapToken: '' }, 'invalid', 'invalid chat gap request'],
  ['sendMessage', { chatId: '7' }, 'invalid', 'invalid chat message request'],
  ['sendMessage', { chatId: '7', text: '', hiddenText: null }, 'invalid', 'invalid chat message request'],
  ['sendMessage', { chatId: '7', text: '', refer: { view: { page: 'a' } } }, 'invalid', 'invalid chat message request'],
  ['interruptSend', { chatId: 7 }, 'invalid', 'invalid chat id'],
])('refuses %s of %o without asking the service', async (method, payload, reason, message) => {
  const { ask, service } = setUp();
  expect(await ask(method, payload)).toEqual({ ok: false, reason, message });
  expect(service).not.toHaveBeenCalled();
});

it.each([
  ['createSession', { chatType: 'main_chat' }, { 1: 'unavailable', 2: 'invalid-chat-type', 3: 'rejected', 4: 'unavailable' }],
  ['renameSession', { chatId: '7', title: '' }, { 0: 'unavailable', 2: 'invalid-title', 3: 'rejected', 4: 'unavailable' }],
  ['deleteSession', { chatId: '7' }, { 0: 'unavailable', 2: 'rejected', 3: 'unavailable', [-1]: 'unavailable' }],
  ['markSessionRead', { chatId: '7' }, { 0: 'unavailable', 2: 'rejected', 3: 'unavailable', 99: 'unavailable' }],
])('tells how %s has failed', async (method, payload, reasons) => {
  for (const [error, reason] of Object.entries(reasons)) {
    const { ask } = setUp({ error: Number(error), message: 'why', chatId: '' });
    expect(await ask(method, payload), error).toEqual({ ok: false, reason, message: 'why' });
  }
});

it.each([
  ['createSession', { chatType: 'main_chat', taskId: '', more: 1 }, 'createChatSession', { chatType: 'main_chat', taskId: '' }],
  ['renameSession', { chatId: '7', title: '' }, 'renameChatSession', { chatId: '7', title: '' }],
  ['markSessionRead', { chatId: '7' }, 'markChatSessionRead', { chatId: '7', unread: false }],
  ['subscribeSession', { subscriptionId: 'a', chatId: '7' }, 'subscribeChatSession', { chatId: '7', pageSize: 0 }],
  ['loadMore', null, 'loadMoreChats', {}],
  ['interruptSend', { chatId: '7' }, 'interruptChatSend', { chatId: '7', stopToken: '' }],
])('hands on %s of %o', async (method, payload, called, request) => {
  const { ask, service } = setUp({ error: 1, chatId: '7', title: 'a' });
  expect(await ask(method, payload)).toMatchObject({ ok: true });
  expect(service.mock.calls).toEqual([[called, request]]);
});

it('sends a message with all lists of its reference, and says when it is not taken', async () => {
  const { ask, service } = setUp({ accepted: true });
  expect(await ask('sendMessage', { chatId: '7', text: '', refer: { resourceIds: ['a'], insightIds: ['b'], skillEditId: '' } })).toEqual({
    ok: true,
  });
  const refer = expect.objectContaining({ quotedText: '', resourceIds: ['a'], todoIds: [], insightIds: [], skillEditId: '' });
  expect(service).toHaveBeenCalledWith('sendChatMessage', { chatId: '7', text: '', quotedText: '', chatType: '', refer });
  expect(await setUp({ accepted: false }).ask('sendMessage', { chatId: '7', text: 'a' })).toEqual({
    ok: false,
    reason: 'rejected',
    message: 'the chat session did not accept the message',
  });
});

it('closes the streams of both kinds at the end', async () => {
  const close = vi.fn();
  const { ask, dispose } = setUp(close);
  await ask('subscribeSession', { subscriptionId: 'a', chatId: '7' });
  expect(await ask('subscribeList', { subscriptionId: 'a' })).toEqual({ ok: true, subscriptionId: 'a' });
  dispose();
  expect(close).toHaveBeenCalledTimes(2);
});
