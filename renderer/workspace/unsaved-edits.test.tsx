// @vitest-environment jsdom
import { act, cleanup, fireEvent, render } from '@testing-library/react';
import { Activity } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import { dismissAllAlerts, getActiveAlert } from '../ui/dialogs/alert-queue.ts';
import { guardUnsavedEdits, mayDiscardUnsavedEdits, useUnsavedEdits } from './unsaved-edits.ts';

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
  let requestQuit = (_mayAsk: boolean) => {};
  const answerQuit = vi.fn();
  vi.stubGlobal('zelu', { window: { answerQuit, onQuitRequested: (listener: typeof requestQuit) => (requestQuit = listener) } });
  guardUnsavedEdits();
  const isReloadLeft = () =>
    [{ key: 'F5' }, { key: 'R', ctrlKey: true, shiftKey: true }].map((key) => fireEvent.keyDown(document.body, key));

  await act(async () => void requestQuit(true));
  expect([isReloadLeft(), answerQuit.mock.calls]).toEqual([[true, true], [['yes']]]);

  render(<Editor unsaved />);
  await act(async () => void requestQuit(true));
  expect(answerQuit.mock.lastCall).toEqual(['asking']);
  await act(async () => dismissAllAlerts());
  expect(answerQuit.mock.lastCall).toEqual(['no']);
  expect(isReloadLeft()).toEqual([false, false]);
  expect(getActiveAlert()?.title).toBe('Discard unsaved changes?');
  await act(async () => dismissAllAlerts());
  expect(getActiveAlert()).toBeNull();
});
