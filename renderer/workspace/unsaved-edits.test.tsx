// @vitest-environment jsdom
import { act, cleanup, fireEvent, render } from '@testing-library/react';
import { Activity } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import type { QuitRequest } from '../../bridge/contract/shell.ts';
import { startI18n } from '../i18n/language.ts';
import { dismissAllAlerts, getActiveAlert } from '../ui/dialogs/alert-queue.ts';
import { guardUnsavedEdits, holdRestartWhileTyping, mayDiscardUnsavedEdits, useUnsavedEdits } from './unsaved-edits.ts';

startI18n();
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

function Editor({ unsaved }: { unsaved: boolean }) {
  useUnsavedEdits(unsaved);
  return null;
}

it('hears of what is saved or closed while its screen is hidden', async () => {
  const screen = (unsaved: boolean | undefined, mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>{unsaved === undefined ? null : <Editor unsaved={unsaved} />}</Activity>
  );
  const { rerender } = render(screen(true, 'visible'));
  const isAsked = async () => {
    const answered = mayDiscardUnsavedEdits();
    const asks = getActiveAlert() !== null;
    dismissAllAlerts();
    return asks && !(await answered);
  };
  const seen = [];
  for (const unsaved of [true, false, true, undefined]) {
    rerender(screen(unsaved, 'hidden'));
    await act(async () => {});
    seen.push(await isAsked());
  }
  expect(seen).toEqual([true, false, true, false]);
});

it('lets nobody quit or reload past unsaved text without a question', async () => {
  let requestQuit = (_: QuitRequest) => {};
  const answerQuit = vi.fn();
  vi.stubGlobal('zelu', { window: { answerQuit, onQuitRequested: (listener: typeof requestQuit) => (requestQuit = listener) } });
  const mayStopListening = vi.fn(async () => true);
  guardUnsavedEdits(mayStopListening);
  const quit = (isListening = false) => act(async () => void requestQuit({ mayAsk: true, isListening }));
  const isReloadLeft = () =>
    [{ key: 'F5' }, { key: 'R', ctrlKey: true, shiftKey: true }].map((key) => fireEvent.keyDown(document.body, key));

  await quit();
  expect([isReloadLeft(), answerQuit.mock.calls]).toEqual([[true, true], [['yes']]]);
  mayStopListening.mockResolvedValueOnce(false);
  await quit(true);
  await quit(true);
  expect(answerQuit.mock.calls.slice(1)).toEqual([['asking'], ['no'], ['asking'], ['yes']]);

  render(<Editor unsaved />);
  await quit(true);
  expect(answerQuit.mock.lastCall).toEqual(['asking']);
  await act(async () => dismissAllAlerts());
  expect([answerQuit.mock.lastCall, mayStopListening.mock.calls.length]).toEqual([['no'], 2]);
  expect(isReloadLeft()).toEqual([false, false]);
  expect(getActiveAlert()?.title).toBe('Discard unsaved changes?');
  await act(async () => dismissAllAlerts());
  expect(getActiveAlert()).toBeNull();
});

it('lets Zelu restart by itself only a minute after the last key in a text field', async () => {
  vi.useFakeTimers();
  const held = new Set<string>();
  const request = async (name: string, _: object, hold: () => Promise<void>) => {
    held.add(name);
    await hold();
    held.delete(name);
  };
  vi.stubGlobal('navigator', { locks: { request } });
  holdRestartWhileTyping();
  const { container } = render(
    <>
      <button type="button">Press</button>
      <textarea />
    </>,
  );
  const press = (name: string) => fireEvent.keyDown(container.querySelector(name) as Element, { key: 'a' });
  press('button');
  expect(held.size).toBe(0);
  press('textarea');
  await vi.advanceTimersByTimeAsync(40_000);
  press('textarea');
  await vi.advanceTimersByTimeAsync(40_000);
  expect(held.size).toBe(1);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(held.size).toBe(0);
  vi.useRealTimers();
});
