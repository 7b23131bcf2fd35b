// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeChatBridge } from '../../../tests/support/chat-bridge.ts';
import { startI18n } from '../../i18n/language.ts';
import { type ChatRuntime, useChatRuntimeObject } from './chat-runtime.ts';
import type { PendingMessage } from './send-queue.ts';
import { IndependentChatRuntimeProvider, WorkspaceChatRuntimeProvider, type WorkspaceScope } from './workspace-runtimes.tsx';

startI18n();

let bridge: FakeChatBridge;
let active: ChatRuntime;
const onSessionBound = vi.fn();

function Probe() {
  active = useChatRuntimeObject();
  return null;
}

let chatBeside: ChatRuntime;

function ProbeBeside() {
  chatBeside = useChatRuntimeObject();
  return null;
}

const chat = (key: string, chatId?: number): WorkspaceScope => ({
  key,
  target: chatId ? { kind: 'session', session: { chatId, chatType: 'main_chat' } } : null,
});
const shell = chat('shell');

const workspace = (scopes: readonly WorkspaceScope[], activeScopeKey: string, pendingMessage?: PendingMessage, accountId = 'ada') => (
  <WorkspaceChatRuntimeProvider {...{ scopes, activeScopeKey, pendingMessage, accountId, onSessionBound }}>
    <Probe />
  </WorkspaceChatRuntimeProvider>
);

const draft = () => active.composer.value.getSnapshot().draft;
const type = (text: string) => act(() => active.composer.value.getSnapshot().setDraft(text));
const settle = () => act(async () => {});

beforeEach(() => {
  localStorage.clear();
  bridge = new FakeChatBridge().install();
});
afterEach(() => {
  cleanup();
  vi.clearAllMocks();
  vi.unstubAllGlobals();
});

it('gives every chat its own unsent text, also when its page was closed or the window reloaded', () => {
  const [seven, eight, fresh] = [chat('page:1', 7), chat('page:2', 8), chat('page:3')];
  const { rerender, unmount } = render(workspace([shell, seven, eight], 'page:1'));
  type('Seven');
  rerender(workspace([shell, seven, eight], 'page:2'));
  expect(draft()).toBe('');
  rerender(workspace([shell, eight], 'page:2'));
  rerender(workspace([shell, chat('page:4', 7)], 'page:4'));
  expect(draft()).toBe('Seven');
  rerender(workspace([shell, fresh], 'page:3'));
  type('New');
  rerender(workspace([shell], 'shell'));
  expect(draft()).toBe('');
  unmount();
  render(workspace([shell, chat('page:1')], 'page:1'));
  expect(draft()).toBe('New');
  cleanup();
  render(workspace([shell, chat('page:1')], 'page:1', undefined, 'grace'));
  expect(draft()).toBe('');
});

it('keeps the skill and the routine of an unsent message for its chat', () => {
  const [skill, routine] = [
    { id: 's', title: 'To-dos', command: '/todos' },
    { id: 'r', title: 'Morning brief' },
  ];
  const { rerender } = render(workspace([shell, chat('page:1', 7)], 'page:1'));
  const composer = () => active.composer.value.getSnapshot();
  act(() => composer().selectRoutine(routine));
  rerender(workspace([shell, chat('page:2', 8)], 'page:2'));
  expect(composer()).toMatchObject({ selectedSkill: null, selectedRoutine: null });
  rerender(workspace([shell, chat('page:3', 7)], 'page:3'));
  expect(composer()).toMatchObject({ draft: '', selectedRoutine: routine });
  type('/todos Buy milk');
  act(() => composer().selectSkill(skill));
  rerender(workspace([shell], 'shell'));
  rerender(workspace([shell, chat('page:4', 7)], 'page:4'));
  expect(composer()).toMatchObject({ draft: '/todos Buy milk', selectedSkill: skill, selectedRoutine: routine });
});

it('sends a message into the chat that was in front when it came, and tells which chat a new one became', async () => {
  const scopes = [shell, chat('page:1'), chat('page:2', 8)];
  const { rerender } = render(workspace(scopes, 'page:1', { nonce: 1, text: 'Hello', newSession: true }));
  rerender(workspace(scopes, 'page:2', { nonce: 1, text: 'Hello', newSession: true }));
  await settle();
  expect(bridge.createSession).toHaveBeenCalledOnce();
  expect(onSessionBound.mock.calls).toContainEqual(['page:1', { chatId: 7, chatType: 'main_chat' }]);
  act(() => bridge.ready());
  await settle();
  expect(bridge.sendMessage.mock.calls).toEqual([[expect.objectContaining({ chatId: '7', text: 'Hello' })]]);
});

it('sends a message into a chat that was opened for it, as soon as that can take it', async () => {
  const { rerender } = render(workspace([shell], 'shell'));
  rerender(workspace([shell, chat('page:1', 9)], 'page:1', { nonce: 1, text: 'Hello' }));
  await settle();
  act(() => bridge.ready());
  await settle();
  expect(bridge.sendMessage.mock.calls).toEqual([[expect.objectContaining({ chatId: '9', text: 'Hello' })]]);
});

it('keeps a conversation whose page was closed until its first message has gone', async () => {
  const { rerender } = render(workspace([shell, chat('page:1')], 'page:1'));
  act(() => active.getChat().send('Hello'));
  rerender(workspace([shell], 'shell'));
  await settle();
  act(() => bridge.ready());
  await settle();
  expect(bridge.sendMessage).toHaveBeenCalledOnce();
  expect(bridge.sessions.unsubscribe).toHaveBeenCalledOnce();
});

it('goes on with a message that is on its way when its chat is opened again', async () => {
  const { rerender } = render(workspace([shell, chat('page:1', 7)], 'page:1'));
  act(() => bridge.ready());
  await settle();
  let accept = (_: { ok: true }) => {};
  bridge.sendMessage.mockReturnValueOnce(new Promise((resolve) => (accept = resolve)));
  type('Hello');
  await act(async () => active.composer.value.getSnapshot().submit());
  rerender(workspace([shell, chat('page:2', 8)], 'page:2'));
  rerender(workspace([shell, chat('page:3', 7)], 'page:3'));
  expect(active.getControls().submittingMessage).toBe(true);
  accept({ ok: true });
  await settle();
  expect([active.getControls().submittingMessage, draft()]).toEqual([false, '']);
});

it('has what was sent about something of the home page again where the window ended before the chat took it', async () => {
  const seven = chat('page:1', 7);
  const show = () => render(workspace([shell, seven], 'page:1'));
  const { unmount } = show();
  act(() => bridge.ready());
  await settle();
  let accept = (_: { ok: true }) => {};
  bridge.sendMessage.mockReturnValueOnce(new Promise((resolve) => (accept = resolve)));
  const composer = active.composer.value.getSnapshot();
  act(() => composer.stageTimelineReply({ title: 'Recap', refer: { home_content: { kind: 'recap' } } }));
  type('Who books the hotel?');
  await act(async () => composer.submit());
  expect(draft()).toBe('');
  type('And the flight?');
  const kept = { ...localStorage };
  accept({ ok: true });
  await settle();
  unmount();
  show();
  expect(draft()).toBe('And the flight?');
  cleanup();
  Object.assign(localStorage, kept);
  show();
  expect(draft()).toBe('Who books the hotel?\nAnd the flight?');
});

it('leaves the unsent text of a new chat to the next new one, also when a file had created it', async () => {
  const { unmount } = render(workspace([shell, chat('page:1')], 'page:1'));
  type('About this file');
  act(() => active.getChat().attachFiles([new File(['x'], 'a.txt')]));
  await settle();
  expect(active.getControls().selectedChatId).toBe(7);
  unmount();
  render(workspace([shell, chat('page:1')], 'page:1'));
  expect(draft()).toBe('About this file');
  expect(active.getControls().attachments).toMatchObject([{ fileName: 'a.txt' }]);
});

it('keeps what was written while a new chat took its first message, also for whoever has gone to another chat meanwhile', async () => {
  const [fresh, other] = [chat('page:1'), chat('page:2', 8)];
  const { rerender } = render(workspace([shell, fresh], 'page:1'));
  type('Call Anna');
  const { submit, setNextText } = active.composer.value.getSnapshot();
  act(submit);
  act(() => setNextText('And Tom'));
  rerender(workspace([shell, other], 'page:2'));
  await settle();
  act(() => bridge.ready());
  await settle();
  rerender(workspace([shell, other, chat('page:3', 7)], 'page:3'));
  expect(draft()).toBe('And Tom');
});

it('keeps what is written on another new page while the chat of a message is being created', async () => {
  let create = (_: object) => {};
  bridge.createSession.mockReturnValueOnce(new Promise((resolve) => (create = resolve)));
  const first = chat('page:1');
  const { rerender, unmount } = render(workspace([shell, first], 'page:1'));
  type('Call Anna');
  act(active.composer.value.getSnapshot().submit);
  rerender(workspace([shell, first, chat('page:2')], 'page:2'));
  type('Buy milk');
  create({ ok: true, chatId: '7' });
  await settle();
  unmount();
  const { rerender: show } = render(workspace([shell, chat('page:1')], 'page:1'));
  expect(draft()).toBe('Buy milk');
  show(workspace([shell, chat('page:2', 7)], 'page:2'));
  expect(draft()).toBe('Call Anna');
});

it('keeps what is unsent in the ask panel for its page, and for its chat once there is one', () => {
  const ask = (place: string, generation = 0, chatId?: number) => ({ ...chat(`ask:${place}#${generation}`, chatId), place });
  const { rerender } = render(workspace([shell, ask('/task/1')], 'ask:/task/1#0'));
  type('About the first task');
  rerender(workspace([shell, ask('/task/2')], 'ask:/task/2#0'));
  expect(draft()).toBe('');
  rerender(workspace([shell, ask('/task/1', 1)], 'ask:/task/1#1'));
  expect(draft()).toBe('About the first task');
  rerender(workspace([shell, chat('page:1')], 'page:1'));
  expect(draft()).toBe('');
  rerender(workspace([shell, ask('/task/2', 1, 8)], 'ask:/task/2#1'));
  type('About the second task');
  rerender(workspace([shell, chat('page:2', 8)], 'page:2'));
  expect(draft()).toBe('About the second task');
});

it('goes on with the text of a chat wherever else the user has written in it', () => {
  const scopes = [shell, chat('page:1', 7), chat('ask:/task/1#0', 7)];
  const { rerender } = render(workspace(scopes, 'page:1'));
  const texts = ['ask:/task/1#0', 'page:1', 'ask:/task/1#0'].map((key, index) => {
    type(`${draft()}${index}`);
    rerender(workspace(scopes, key));
    return draft();
  });
  expect(texts).toEqual(['0', '01', '012']);
  type('');
  rerender(workspace(scopes, 'page:1'));
  expect(draft()).toBe('');
});

it('leaves unsent text and files in the session of a listening in which they were written', async () => {
  const listening = { ...chat('listening'), place: 'listening' };
  render(workspace([shell, listening], 'listening'));
  const show = (chatId: number) => act(async () => active.getChat().selectSession(chatId, 'listening_chat'));
  await show(7);
  type('About today');
  act(() => active.getChat().attachFiles([new File(['x'], 'a.txt'), new File(['x'.repeat(300_000)], 'too large to keep.txt')]));
  await settle();
  await show(8);
  expect([draft(), active.getControls().attachments]).toEqual(['', []]);
  type('About tomorrow');
  await show(7);
  expect(draft()).toBe('About today');
  expect(active.getControls().attachments).toMatchObject([{ fileName: 'a.txt' }, { fileName: 'too large to keep.txt', status: 'error' }]);
  cleanup();
  render(workspace([shell, listening], 'listening'));
  await show(8);
  expect(draft()).toBe('About tomorrow');
});

it('leaves a chat its own text when something was written before it was there', async () => {
  const listening = { ...chat('listening'), place: 'listening' };
  render(workspace([shell, listening], 'listening'));
  const show = (chatId: number) => act(async () => active.getChat().selectSession(chatId, 'listening_chat'));
  await show(7);
  type('About today');
  cleanup();
  const { unmount } = render(workspace([shell, listening], 'listening'));
  type('Too early');
  await show(7);
  expect(draft()).toBe('About today');
  unmount();
  render(workspace([shell, listening], 'listening'));
  expect(draft()).toBe('Too early');
});

it('finishes the work of an independent chat whose view has gone, and keeps its text for the chat', async () => {
  const view = (isOpen: boolean) => (
    <WorkspaceChatRuntimeProvider scopes={[shell]} activeScopeKey="shell" accountId="ada" onSessionBound={onSessionBound}>
      <Probe />
      {isOpen && (
        <IndependentChatRuntimeProvider target={{ kind: 'session', session: { chatId: 7, chatType: 'routine_chat' } }}>
          <ProbeBeside />
        </IndependentChatRuntimeProvider>
      )}
    </WorkspaceChatRuntimeProvider>
  );
  const { rerender } = render(view(true));
  expect(chatBeside).not.toBe(active);
  act(() => bridge.ready());
  await settle();
  let accept = (_: { ok: true }) => {};
  bridge.sendMessage.mockReturnValueOnce(new Promise((resolve) => (accept = resolve)));
  act(() => chatBeside.getChat().send('Hello'));
  act(() => chatBeside.composer.value.getSnapshot().setDraft('And then'));
  rerender(view(false));
  expect(bridge.sessions.unsubscribe).not.toHaveBeenCalled();
  accept({ ok: true });
  await settle();
  rerender(view(true));
  expect(chatBeside.composer.value.getSnapshot().draft).toBe('And then');
});
