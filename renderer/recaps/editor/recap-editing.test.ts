// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { EditorProgress } from '../../files/markdown-editor/editor-handle.ts';
import { announceAccountChange } from '../../store.ts';
import { cancelAlert, dismissActiveAlert, getActiveAlert } from '../../ui/dialogs/alert-queue.ts';
import { toastQueue } from '../../ui/notices/toast-queue.ts';
import { mayDiscardUnsavedEdits } from '../../workspace/unsaved-edits.ts';
import { type RecapEditing, recapEditing } from './recap-editing.ts';

const snapshot = { title: 'Plan', summary: 'Short', body: 'Old', updatedAt: 5 };
const readForEdit = vi.fn();
const edit = vi.fn();
const writeText = vi.fn();
const destroy = vi.fn();

let type: (text: string) => void;
vi.mock('../../files/markdown-editor/create-editing.ts', () => ({
  async createMarkdownEditing(beginning: string, onProgress: (progress: EditorProgress) => void) {
    let text = beginning;
    type = (typed) => {
      text = typed;
      onProgress({ canUndo: true, canRedo: false, isChanged: text !== beginning });
    };
    return { destroy, read: () => ({ markdown: `${text}\n`, pristine: text === beginning }) };
  },
}));

let editing: RecapEditing;

beforeEach(() => {
  vi.clearAllMocks();
  readForEdit.mockResolvedValue({ ok: true, snapshot });
  edit.mockImplementation(async ({ title, summary, body }) => ({ ok: true, snapshot: { title, summary, body, updatedAt: 6 } }));
  vi.stubGlobal('zelu', { recap: { readForEdit, edit }, clipboard: { writeText } });
  editing = recapEditing(7, 'episode');
});
afterEach(() => {
  announceAccountChange();
  toastQueue.clear();
});

const state = () => {
  const { draft, loading, saving } = editing.getSnapshot();
  return { text: draft?.editing.read().markdown, loading, saving };
};
const closed = { text: undefined, loading: false, saving: false };
const notices = () => toastQueue.getSnapshot().map(({ content }) => content);
const answer = (agrees: boolean) => {
  const alert = getActiveAlert();
  if (alert?.kind !== 'confirm') throw new Error('Nothing was asked');
  if (agrees) alert.resolve(true);
  else cancelAlert(alert);
  dismissActiveAlert(alert.id);
};

it('saves the last letter typed, as a change of what was read', async () => {
  const starts = [editing.start(), editing.start()];
  expect(state().loading).toBe(true);
  await Promise.all(starts);
  expect(readForEdit).toHaveBeenCalledExactlyOnceWith({ chatId: '7', recapId: 'episode' });
  type('New');
  const saves = [editing.save(), editing.save()];
  expect(state()).toEqual({ text: 'New\n', loading: false, saving: true });
  expect(await Promise.all(saves)).toEqual([{ ...snapshot, body: 'New\n', updatedAt: 6 }, undefined]);
  expect(edit).toHaveBeenCalledExactlyOnceWith({ chatId: '7', recapId: 'episode', ...snapshot, body: 'New\n' });
  expect([state(), destroy.mock.calls.length]).toEqual([closed, 1]);
});

it('closes without a request or a question when nothing has changed', async () => {
  for (const end of [editing.save, editing.cancel]) {
    await editing.start();
    type('Old');
    expect(await end()).toBeUndefined();
    expect([state(), edit.mock.calls.length, getActiveAlert()]).toEqual([closed, 0, null]);
  }
});

it('asks before it throws away what was typed', async () => {
  await editing.start();
  expect(await mayDiscardUnsavedEdits()).toBe(true);
  type('New');
  const declined = editing.cancel();
  answer(false);
  await declined;
  expect(state().text).toBe('New\n');
  const signOut = mayDiscardUnsavedEdits();
  answer(false);
  expect(await signOut).toBe(false);
  const agreed = editing.cancel();
  answer(true);
  await agreed;
  expect([state(), await mayDiscardUnsavedEdits()]).toEqual([closed, true]);
});

it('saves again after an answer that got lost, unless somebody else has written meanwhile', async () => {
  await editing.start();
  type('New');
  edit.mockRejectedValueOnce(new Error('offline'));
  await editing.save();
  type('Newer');
  const conflict = { ok: false, reason: 'conflict', message: '' };
  edit.mockResolvedValueOnce(conflict);
  readForEdit.mockResolvedValueOnce({ ok: true, snapshot: { ...snapshot, body: 'Theirs', updatedAt: 6 } });
  expect(await editing.save()).toBeUndefined();
  edit.mockResolvedValueOnce(conflict);
  readForEdit.mockResolvedValueOnce({ ok: true, snapshot: { ...snapshot, body: 'New\n', updatedAt: 7 } });
  expect(await editing.save()).toMatchObject({ body: 'Newer\n' });
  expect(edit.mock.calls.map(([{ updatedAt }]) => updatedAt)).toEqual([5, 5, 5, 7]);
});

it.each(['conflict', 'not_found'])(
  'keeps a text that can be saved no more (%s), and offers to copy what it reads by then',
  async (reason) => {
    await editing.start();
    type('New');
    edit.mockResolvedValue({ ok: false, reason, message: '' });
    expect(await editing.save()).toBeUndefined();
    expect(state()).toEqual({ text: 'New\n', loading: false, saving: false });
    type('Newer');
    await notices()[0]?.action?.onClick();
    expect(writeText).toHaveBeenLastCalledWith('Newer\n');
    // Another draft of the same recap isn't that text.
    editing.close();
    await editing.start();
    await notices()[0]?.action?.onClick();
    expect(writeText).toHaveBeenLastCalledWith('Newer\n');
  },
);

it.each([
  ['refused', () => edit.mockResolvedValue({ ok: false, reason: 'legacy', message: '' })],
  ['failing', () => edit.mockRejectedValue(new Error('offline'))],
])('keeps the text after a save that is %s', async (_, prepare) => {
  await editing.start();
  type('New');
  prepare();
  await editing.save();
  expect([state().text, state().saving, notices().length]).toEqual(['New\n', false, 1]);
});

it('stays open behind other pages only for a changed text', async () => {
  await editing.start();
  editing.leave();
  expect(state()).toEqual(closed);
  await editing.start();
  type('New');
  editing.leave();
  expect(state().text).toBe('New\n');
});

it('gives the text back when the service hangs', async () => {
  await editing.start();
  type('New');
  vi.useFakeTimers();
  edit.mockReturnValue(new Promise(() => {}));
  const save = editing.save();
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  await save;
  expect([state(), notices().length]).toEqual([{ text: 'New\n', loading: false, saving: false }, 1]);
});

it.each([
  ['refused', () => readForEdit.mockResolvedValue({ ok: false, reason: 'not_ready', message: '' })],
  ['failing', () => readForEdit.mockRejectedValue(new Error('offline'))],
])('opens nothing after a read that is %s', async (_, prepare) => {
  prepare();
  await editing.start();
  expect([state(), notices().length]).toEqual([closed, 1]);
});

it('shows nothing of one user to the next, however late it comes', async () => {
  const start = editing.start();
  announceAccountChange();
  await start;
  expect([state(), destroy.mock.calls.length]).toEqual([closed, 0]);
  expect(recapEditing(7, 'episode')).not.toBe(editing);
});
