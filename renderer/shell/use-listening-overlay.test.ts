// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { idleListeningState, type ListeningSessionInfo, type ListeningState } from '../../common/listening.ts';
import { LOCAL_START_TIMEOUT_MS, useListeningOverlay } from './use-listening-overlay.ts';

const session = { chat_id: 7 } as ListeningSessionInfo;
const starting: Partial<ListeningState> = { phase: 'starting' };
const silent: Partial<ListeningState> = { phase: 'recording', isThisDevice: true, session };
const recording: Partial<ListeningState> = { ...silent, captureReady: true };

let tell: (state: ListeningState) => void;
beforeEach(() => {
  vi.useFakeTimers();
  const listening = {
    getState: () => new Promise(() => {}),
    onState(listener: typeof tell) {
      tell = listener;
      return () => {};
    },
  };
  vi.stubGlobal('zelu', { listening });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function begin(state: Partial<ListeningState> = {}) {
  const { result, rerender } = renderHook(useListeningOverlay, { initialProps: { activeUrl: '/tasks', currentKey: 1 } });
  const become = (next: Partial<ListeningState>) => act(() => tell({ ...idleListeningState, ...next }));
  become(state);
  return {
    become,
    go: (activeUrl: string, currentKey: number) => rerender({ activeUrl, currentKey }),
    run: (action: (overlay: typeof result.current) => void) => act(() => action(result.current)),
    shown: () => (result.current.open ? result.current.listeningChatId : undefined),
  };
}

it.each<[string, [number | null, boolean?], Partial<ListeningState>[], number | undefined]>([
  ['once the session that was started here hears something', [null, true], [starting, silent, recording], 7],
  ['not while it hears nothing', [null, true], [starting, silent], undefined],
  ['not when the start fails', [null, true], [starting, {}, recording], undefined],
  ['not before the start', [null, true], [{}], undefined],
  ['once a session that is just starting hears something', [7], [recording], 7],
  ['at once for another session than the running one', [5], [], 5],
])('opens %s', (_, request, states, chat) => {
  const overlay = begin(request[0] === null ? {} : silent);
  overlay.run(({ show }) => show(...request));
  for (const state of states) overlay.become(state);
  expect(overlay.shown()).toBe(chat);
});

it('waits half a minute for a start, and closes when the user goes elsewhere', () => {
  const overlay = begin();
  overlay.run(({ show }) => show(null, true));
  act(() => void vi.advanceTimersByTime(LOCAL_START_TIMEOUT_MS));
  overlay.become(recording);
  expect(overlay.shown()).toBeUndefined();
  overlay.run(({ show }) => show(7));
  expect(overlay.shown()).toBe(7);
  overlay.go('/tasks/3', 2);
  expect(overlay.shown()).toBeUndefined();
});

const OUTPUT = '/tasks/9';
it('is there again when the user goes back from an output', () => {
  const overlay = begin(recording);
  const openOutput = () => {
    overlay.run(({ show }) => show(7));
    overlay.run(({ rememberOutputReturn, dismiss }) => {
      rememberOutputReturn(OUTPUT, 7);
      dismiss();
    });
    overlay.go(OUTPUT, 2);
  };
  openOutput();
  // The user is asked first whether to leave it, and stays for a while.
  overlay.run(({ returnFromOutput }) => expect(returnFromOutput(() => true)).toBe(true));
  overlay.become({ ...recording, captureReady: false });
  expect(overlay.shown()).toBeUndefined();
  overlay.go('/tasks', 1);
  expect(overlay.shown()).toBe(7);

  overlay.become(recording);
  openOutput();
  overlay.go('/chat', 3);
  overlay.run(({ returnFromOutput }) => expect(returnFromOutput(() => true)).toBe(false));

  overlay.run(({ rememberOutputReturn }) => rememberOutputReturn('/chat', 7));
  overlay.run(({ returnFromOutput }) => expect(returnFromOutput(() => false)).toBe(true));
  expect(overlay.shown()).toBe(7);
});
