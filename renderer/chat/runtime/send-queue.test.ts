import { expect, it, vi } from 'vitest';
import type { ChatMessageVM } from '../messages/message.ts';
import { awaitingFirstTokenIn, ChatSendQueue } from './send-queue.ts';

const send = vi.fn();
const startNewSession = vi.fn();
const onQueued = vi.fn();
const chat = (status: 'loading' | 'idle' | 'streaming' | 'error', others = {}) => ({
  ...{
    creatingSession: false,
    state: { status, hydrated: true },
    canSendWithoutAttachments: status !== 'streaming',
    send,
    startNewSession,
  },
  ...others,
});
const sent = () => send.mock.calls.splice(0).map(([text]) => text);

it('sends what is handed over once the answer has ended, and tells so once', () => {
  const queue = new ChatSendQueue('ada');
  const message = { nonce: 1, text: 'Next', newSession: true };
  for (const _ of [1, 2]) queue.advance(chat('streaming'), message, onQueued, 'ada');
  expect(onQueued).toHaveBeenCalledOnce();
  expect(queue.value.getSnapshot().hasPendingMessages).toBe(true);
  for (const _ of [1, 2]) queue.advance(chat('idle'), message, onQueued, 'ada');
  expect(startNewSession).toHaveBeenCalledOnce();
  expect(send.mock.calls[0]).toEqual(['Next', { withoutAttachments: true }]);
  expect(sent()).toEqual(['Next']);
});

it('drops what waited for a run that failed, and sends what comes later', () => {
  const queue = new ChatSendQueue('ada');
  queue.sendMessage('Before');
  queue.advance(chat('streaming'), undefined, onQueued, 'ada');
  const failed = chat('error', { retryMessageKey: 'e1' });
  queue.advance(failed, undefined, onQueued, 'ada');
  expect(sent()).toEqual([]);
  queue.sendMessage('After');
  queue.advance(failed, { nonce: 1, text: 'Later' }, onQueued, 'ada');
  queue.advance(failed, { nonce: 1, text: 'Later' }, onQueued, 'ada');
  expect(sent()).toEqual(['After', 'Later']);
});

it('sends what waited for a chat to open, also when its last answer was cut off', () => {
  const queue = new ChatSendQueue('ada');
  queue.sendMessage('Next');
  queue.advance(chat('loading'), undefined, onQueued, 'ada');
  queue.advance(chat('idle', { retryMessageKey: 'e1' }), undefined, onQueued, 'ada');
  expect(sent()).toEqual(['Next']);
});

it('sends nothing of one user for another', () => {
  const queue = new ChatSendQueue('ada');
  queue.sendMessage('Mine');
  for (const _ of [1, 2]) queue.advance(chat('idle'), { nonce: 1, text: 'Mine too' }, onQueued, 'grace');
  expect(sent()).toEqual([]);
});

it('waits for the first sign of an answer', () => {
  const question = { role: 'user', text: 'Hi', cards: [] } as unknown as ChatMessageVM;
  const answer = { role: 'assistant', text: '', isStreaming: false, cards: [] } as unknown as ChatMessageVM;
  expect(awaitingFirstTokenIn([{ ...answer, text: 'Old' }, question, answer])).toBe(true);
  expect(awaitingFirstTokenIn([question, { ...answer, cards: [{}] as never }])).toBe(false);
  expect(awaitingFirstTokenIn([{ ...answer, text: 'Welcome' }])).toBe(false);
});
