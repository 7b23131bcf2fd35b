// @vitest-environment jsdom

import { act, renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import type { HomeContext } from '../../workspace/ask-zelu.ts';
import { type AskPanelState, bindAskPanel, initialAskPanelState, toggleAskPanel, useAskPanelState } from './ask-panel-state.ts';
import type { AskPanelTarget } from './ask-panel-target.ts';

const chat = (chatId: number): AskPanelTarget => ({ kind: 'session', session: { chatId, chatType: 'main_chat' } });
const task = (taskId: string): AskPanelTarget => ({ kind: 'create', request: { chatType: 'task_chat', taskId } });
const home: HomeContext = { title: 'Briefing' };
const fromHome: AskPanelTarget = { kind: 'create', request: { chatType: 'main_chat' }, home };

type Step = (state: AskPanelState) => AskPanelState;
const ask =
  (url: string, target: AskPanelTarget | null = null, ensureOpen = false): Step =>
  (state) =>
    toggleAskPanel(state, url, target, ensureOpen);
const bind =
  (chatId: number, chatType = 'main_chat'): Step =>
  (state) =>
    bindAskPanel(state, { chatId, chatType });
const leave: Step = (state) => ({ ...state, openUrl: null });

/** The panel as "page#generation", in brackets while it is closed, and what it shows. */
function summary({ openUrl, pageUrl, generation, target }: AskPanelState): string {
  const key = `${pageUrl}#${generation}`;
  const shown =
    target?.kind === 'session' ? `chat ${target.session.chatId}` : (target?.request.taskId ?? target?.request.chatType ?? 'new');
  return `${openUrl === null ? `(${key})` : key} ${shown}${target?.home ? ' from home' : ''}`;
}

it.each<[string, string, Step[]]>([
  ['opens beside its page', 'a#0 new', [ask('a')]],
  ['closes with the next press', '(a#0) new', [ask('a'), ask('a')]],
  ['stays open where that is asked for', 'a#0 new', [ask('a'), ask('a', null, true)]],
  ['shows the same conversation again', 'a#0 chat 7', [ask('a'), bind(7), ask('a'), ask('a')]],
  ['keeps its conversation when it gets its chat', 'a#0 chat 7', [ask('a'), bind(7)]],
  ['has no chat to keep while it is closed', '(a#0) new', [ask('a'), leave, bind(7)]],
  ['comes back to the chat of its page', 'a#0 chat 7', [ask('a'), bind(7), leave, ask('b'), bind(8), leave, ask('a')]],
  ['begins anew on another page', 'b#0 new', [ask('a'), bind(7), leave, ask('b')]],
  ['gives way to another chat', 'a#1 chat 8', [ask('a', chat(7)), ask('a', chat(8))]],
  ['remembers the chat that was asked for', 'a#0 chat 8', [ask('a', chat(8)), leave, ask('b'), leave, ask('a')]],
  ['closes when the same chat is asked for', '(a#0) chat 7', [ask('a', chat(7)), ask('a', chat(7))]],
  ['closes when its own request is repeated', '(a#0) chat 7', [ask('a', task('t1')), bind(7), ask('a', task('t1'))]],
  [
    'resumes the chat that a request has led to',
    'a#0 chat 7',
    [ask('a', task('t1')), bind(7), leave, ask('b'), leave, ask('a', task('t1'))],
  ],
  ['creates a chat for another request', 'a#1 t2', [ask('a', task('t1')), bind(7), leave, ask('a', task('t2'))]],
  ['is a new one after a request that led to nothing', 'a#1 new', [ask('a', task('t1')), leave, ask('a')]],
  ['is a new one each time it opens from the home page', 'h#1 main_chat from home', [ask('h', fromHome), leave, ask('h', fromHome)]],
  ['shows the chat of the same item again', 'h#1 chat 7 from home', [ask('h', fromHome), bind(7), leave, ask('h', fromHome)]],
  ['only takes the new item while it is open', 'h#0 chat 7 from home', [ask('h', fromHome), bind(7), ask('h', fromHome, true)]],
])('%s', (_, expected, steps) => {
  expect(summary(steps.reduce((state, step) => step(state), initialAskPanelState))).toBe(expected);
});

it('takes the item and the callback of the latest request', () => {
  const onPresented = () => {};
  const open = toggleAskPanel(initialAskPanelState, 'h', fromHome, false);
  const next = { ...fromHome, home: { title: 'Recap' }, onPresented };
  expect(toggleAskPanel(open, 'h', next, true).target).toEqual(next);
});

it('closes when the user goes to another page, and tells whether a press has opened it', () => {
  const { result, rerender } = renderHook(({ url }) => useAskPanelState(url), { initialProps: { url: 'a' } });
  const press = () => act(() => void answers.push(result.current.toggle()));
  const answers: boolean[] = [];
  press();
  expect(result.current).toMatchObject({ open: true, panelKey: 'a#0' });
  rerender({ url: 'b' });
  expect(result.current.open).toBe(false);
  rerender({ url: 'a' });
  expect(result.current.open).toBe(false);
  press();
  press();
  expect(answers).toEqual([true, true, false]);
});
