// @vitest-environment jsdom

import { act, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { zeluAgentSdk, zeluServerSdk } from '../../../common/server/runtime.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { AskZelu } from '../../workspace/ask-zelu.ts';
import { useDeepLinkChatHandoff } from './chat-handoff.ts';

// The spies sit on shared SDK and notify objects; left in place, a rejecting one would carry over
// into the next test.
afterEach(() => vi.restoreAllMocks());

it('opens the chat that a message is for, and sends nothing to one that isn’t there', async () => {
  // Answers with chat 5 whichever id is asked for, which is what makes the later request for chat
  // 6 a mismatch.
  const detail = vi.spyOn(zeluAgentSdk.chat, 'detail').mockResolvedValue({ chat_id: 5, chat_type: 'main_chat' } as never);
  const onError = vi.spyOn(notify, 'error').mockReturnValue(undefined as never);
  const openChatPage = vi.fn();
  const { result, unmount } = renderHook(() => useDeepLinkChatHandoff({ openChatPage, toggleAskPanel: () => true }));
  // Reads result.current at each call, so it uses the callback of the latest render.
  const send = (chatId?: number) => act(async () => result.current.sendChatMessageFromTarget('Hello', 'hidden', chatId));

  // Without a chat id no particular chat is handed to the page, and the message still becomes
  // pending with nonce 1.
  await send();
  expect(openChatPage).toHaveBeenLastCalledWith(false, undefined);
  expect(result.current.pendingChatMessage).toEqual({ text: 'Hello', hiddenText: 'hidden', nonce: 1 });
  await send(5);
  expect(openChatPage).toHaveBeenLastCalledWith(false, { chatId: 5, chatType: 'main_chat' });
  expect(result.current.pendingChatMessage).toMatchObject({ newSession: false, nonce: 2 });

  // Three ways to fail: the answer is about chat 5 when 6 was asked for, the lookup rejects, and
  // the id is negative. Each gives one error, and the nonce stays at 2 because no new message
  // became pending.
  await send(6);
  detail.mockRejectedValue(new Error('no line'));
  await send(5);
  await send(-1);
  expect(onError).toHaveBeenCalledTimes(3);
  expect(result.current.pendingChatMessage?.nonce).toBe(2);

  // Forgets the earlier calls, so that the last check speaks only of the send after the unmount.
  openChatPage.mockClear();
  unmount();
  await send();
  expect(openChatPage).not.toHaveBeenCalled();
});

it('presses the button of a card, whose message it sends, and says when the card takes no answer', async () => {
  const form = vi.spyOn(zeluServerSdk.card, 'form').mockResolvedValue({} as never);
  const onError = vi.spyOn(notify, 'error').mockReturnValue(undefined as never);
  const { result } = renderHook(() => useDeepLinkChatHandoff({ openChatPage: vi.fn(), toggleAskPanel: () => true }));
  // The button is itself a link: its text parameter, "Hi", becomes the pending message once the
  // card's form call has succeeded.
  const action = { chatId: 6, cardId: 'c1', button: 'zelu://action/message?text=Hi', selection: [] };
  await act(() => result.current.runCardAction(action));
  expect(result.current.pendingChatMessage).toMatchObject({ text: 'Hi', nonce: 1 });
  // A refused form stops the hand-off: one error is shown, and the nonce stays at 1 although the
  // button is the same.
  form.mockRejectedValue(new Error('refused'));
  await act(() => result.current.runCardAction(action));
  expect([onError.mock.calls.length, result.current.pendingChatMessage?.nonce]).toEqual([1, 1]);
});

it('hands a draft to the ask panel, unless the press has closed it, or to a chat', () => {
  // The answer tells whether the panel is open after the press; true lets the draft through.
  const toggleAskPanel = vi.fn(() => true);
  const openChatPage = vi.fn();
  const { result } = renderHook(() => useDeepLinkChatHandoff({ openChatPage, toggleAskPanel }));
  const ask = (...request: Parameters<AskZelu>) => act(() => result.current.askZelu(...request));
  const session = { chatId: 7, chatType: 'main_chat' };
  const home = { title: 'Briefing' };
  ask('Why?', { session, referenceTitle: 'Budget' });
  expect(result.current.pendingChatDraft).toEqual({ text: 'Why?', referenceTitle: 'Budget', nonce: 1 });
  ask('Sum it up', { sendImmediately: true });
  ask('', { home });
  // A session is passed on as it is, no session gives null, and a home page asks for a new main
  // chat. The second argument is true only for the request with sendImmediately.
  expect(toggleAskPanel.mock.calls).toEqual([
    [{ kind: 'session', session }, false],
    [null, true],
    [{ kind: 'create', request: { chatType: 'main_chat' }, home }, false],
  ]);
  // Now the press closes the panel. The nonce stays at the 3 reached by the three requests before,
  // so "Why?" was not handed over again.
  toggleAskPanel.mockReturnValue(false);
  ask('Why?');
  expect(result.current.pendingChatDraft?.nonce).toBe(3);
  // Goes to the chat page, not the panel, so the draft arrives although toggleAskPanel still
  // answers false. An empty text counts as a draft too and takes nonce 4.
  act(() => result.current.prefillChatDraft(session, '', { referenceTitle: 'Fares' }));
  expect([openChatPage.mock.lastCall, result.current.pendingChatDraft]).toEqual([
    [false, session],
    { text: '', referenceTitle: 'Fares', nonce: 4 },
  ]);
});
