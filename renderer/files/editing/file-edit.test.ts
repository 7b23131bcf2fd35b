// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { announceAccountChange } from '../../store.ts';
import { dismissActiveAlert, dismissAllAlerts, getActiveAlert } from '../../ui/dialogs/alert-queue.ts';
import { toastQueue } from '../../ui/notices/toast-queue.ts';
import { mayDiscardUnsavedEdits } from '../../workspace/unsaved-edits.ts';
import { resourceRevisionKey } from '../revision-key.ts';
import { FileEdit, fileEdit } from './file-edit.ts';

const record = { activeVersion: 1, updateAt: 5, resSize: 3 };
let stored: Uint8Array;
const resource = {
  editStart: vi.fn(),
  editDiscard: vi.fn(),
  updateContent: vi.fn(),
  editCommit: vi.fn(),
  detail: vi.fn(),
  readBytes: vi.fn(),
};
const getLoadedText = vi.fn<(key: string) => string | undefined>();
const saved = vi.fn();
let edit: FileEdit;

const answer = (value: object) => async () => ({ ok: true, value });
const refusal = { ok: false, reason: 'rejected', message: 'status 6' };

beforeEach(() => {
  vi.clearAllMocks();
  stored = new TextEncoder().encode('Old');
  for (const request of Object.values(resource)) request.mockImplementation(answer({}));
  resource.detail.mockImplementation(answer(record));
  resource.readBytes.mockImplementation(async () => ({ ok: true, value: { data: stored } }));
  getLoadedText.mockReturnValue(undefined);
  vi.stubGlobal('zelu', { resource });
  edit = fileEdit(1, 'f');
  edit.saved.add(saved);
});
afterEach(() => {
  announceAccountChange();
  toastQueue.clear();
});

const start = () => edit.start({ editFormat: 'plain', getLoadedText });
const text = () => edit.getSnapshot().draft?.editing.read().text;
const type = (typed: string) => {
  const area = edit.getSnapshot().draft?.editing.body.element as HTMLTextAreaElement;
  area.value = typed;
  area.dispatchEvent(new InputEvent('input'));
};
const notice = () => toastQueue.getSnapshot()[0]?.content;
const open = async () => {
  await start();
  type('New');
};

it('saves the text once, tells the page, and is closed', async () => {
  await Promise.all([start(), start()]);
  type('New');
  await Promise.all([edit.save(), edit.save()]);
  expect(resource.editStart.mock.calls).toEqual([[{ resourceId: 'f' }]]);
  expect(resource.updateContent.mock.calls).toEqual([[{ resourceId: 'f', content: 'New' }]]);
  expect([text(), resource.editCommit.mock.calls.length, saved.mock.calls.length]).toEqual([undefined, 1, 1]);
});

it.each([
  ['has read this revision', 'Old', record, 0],
  ['has read less than the file holds', 'Ol', record, 1],
  ['has left out what it could not read', 'O\uFFFD', { ...record, resSize: 4 }, 1],
])('reads the file again unless the preview %s', async (_, loaded, current, reads) => {
  resource.detail.mockImplementation(answer(current));
  getLoadedText.mockImplementation((key) => (key === resourceRevisionKey(current) ? loaded : undefined));
  await start();
  expect([text(), resource.readBytes.mock.calls.length]).toEqual(['Old', reads]);
});

it('refuses a text that it could not write back, and gives up the draft', async () => {
  stored = Uint8Array.of(0x43, 0x61, 0x66, 0xe9);
  await start();
  expect([edit.getSnapshot().failure, text(), resource.editDiscard.mock.calls.length]).toEqual([expect.any(String), undefined, 1]);
  stored = new TextEncoder().encode('Café');
  await start();
  expect([edit.getSnapshot().failure, text()]).toEqual([null, 'Café']);
});

it('keeps a text that was not saved, and saves it once however often it is tried', async () => {
  await open();
  resource.updateContent.mockResolvedValueOnce(refusal);
  await edit.save();
  expect([text(), notice()?.description]).toEqual(['New', undefined]);
  // The answer gets lost, but the version is there.
  resource.editCommit.mockImplementationOnce(async () => {
    stored = new TextEncoder().encode('New');
    throw new Error('offline');
  });
  await notice()?.action?.onClick();
  await vi.waitFor(() => expect(notice()?.description).toBe('offline'));
  expect(await mayDiscard()).toBe('asked');
  await notice()?.action?.onClick();
  await vi.waitFor(() => expect(saved).toHaveBeenCalledOnce());
  expect([resource.editCommit.mock.calls.length, text()]).toEqual([1, undefined]);
});

async function mayDiscard() {
  const answer = mayDiscardUnsavedEdits();
  const alert = getActiveAlert();
  if (!alert) return answer;
  dismissActiveAlert(alert.id);
  return 'asked';
}

it('discards a draft that came late, but not one that somebody else has begun to use', async () => {
  let begin = () => {};
  resource.editStart.mockImplementationOnce(() => new Promise((resolve) => (begin = () => resolve({ ok: true, value: {} }))));
  const late = start();
  edit.leave();
  const next = start();
  begin();
  await Promise.all([late, next]);
  expect([text(), resource.editDiscard.mock.calls.length]).toEqual(['Old', 0]);
  edit.leave();
  expect([text(), resource.editDiscard.mock.calls.length]).toEqual([undefined, 1]);
});

describe('after Zelu has ended without a question', () => {
  /** The next start has nothing but the storage. */
  const restart = async (accountId = 1) => {
    edit = new FileEdit(accountId, 'f');
    await start();
  };
  const isKept = () => vi.waitFor(() => expect(localStorage.getItem('zelu.files.unsaved.v1')).toContain('New'));

  beforeEach(async () => {
    await open();
    await isKept();
  });
  afterEach(() => edit.close());

  it('goes on with the text that was typed, until the user gives it up', async () => {
    await restart();
    expect([text(), edit.getSnapshot().progress.isChanged]).toEqual(['New', true]);
    type('Old');
    expect(edit.getSnapshot().draft?.editing.read().pristine).toBe(true);
    type('Newer');
    await edit.save();
    expect(resource.updateContent.mock.lastCall).toEqual([{ resourceId: 'f', content: 'Newer' }]);
    await restart();
    expect(text()).toBe('Old');
  });

  it('offers the text to be copied when the file has changed since', async () => {
    resource.detail.mockImplementation(answer({ ...record, activeVersion: 2 }));
    stored = new TextEncoder().encode('Theirs');
    await restart();
    expect([text(), edit.getSnapshot().progress.isChanged]).toEqual(['Theirs', false]);
    const writeText = vi.fn(async () => {});
    vi.stubGlobal('zelu', { resource, clipboard: { writeText } });
    await notice()?.action?.onClick();
    expect(writeText).toHaveBeenCalledWith('New');
  });

  it.each([
    ['another account', async () => {}, 2],
    ['a user who has quit and agreed to lose it', discardAll, 1],
    ['the next user', async () => announceAccountChange(), 1],
  ])('shows nothing of it to %s', async (_, end, accountId) => {
    await end();
    await restart(accountId);
    expect([text(), localStorage.getItem('zelu.files.unsaved.v1')]).toEqual(['Old', null]);
  });
});

async function discardAll() {
  const answer = mayDiscardUnsavedEdits();
  const alert = getActiveAlert();
  if (alert?.kind === 'confirm') alert.resolve(true);
  dismissAllAlerts();
  expect(await answer).toBe(true);
}
