// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import {
  blobFromDataUrl,
  composerAttachmentToDraft,
  normalizeAttachmentFile,
  readPersistableFileDataUrl,
  restoredAttachmentToComposer,
} from './attachment-files.ts';
import {
  CHAT_DRAFTS_STORAGE_KEY,
  MAIN_CHAT_ATTACHMENTS_STORAGE_KEY,
  ownsStoredFiles,
  persistChatDraft,
  persistMainChatAttachments,
  restoreChatDraft,
  restoreMainChatAttachments,
  setOwnerOfStoredFiles,
} from './stored-drafts.ts';

beforeEach(() => localStorage.clear());

const file = (localId: string, others = {}) => ({
  localId,
  fileName: 'a.txt',
  contentType: 'text/plain',
  isImage: false,
  isAudio: false,
  ...others,
});

it('keeps the unsent text of every chat, for its account alone', () => {
  persistChatDraft('ada', 7, 'Seven');
  persistChatDraft('ada', 'new', 'New');
  setOwnerOfStoredFiles('ada', 7);
  persistMainChatAttachments([file('1', { resIdStr: 'r' })]);
  persistChatDraft('ada', 'new', '');
  expect([restoreChatDraft('ada', 7), restoreChatDraft('ada', 'new'), ownsStoredFiles('ada', 7), ownsStoredFiles('ada', 'new')]).toEqual([
    'Seven',
    '',
    true,
    false,
  ]);
  expect(restoreChatDraft('grace', 7)).toBe('');
  expect([CHAT_DRAFTS_STORAGE_KEY, MAIN_CHAT_ATTACHMENTS_STORAGE_KEY].map((key) => localStorage.getItem(key))).toEqual([null, null]);
});

it('brings no old draft back when the storage is full, and loses none of another chat', () => {
  persistChatDraft('ada', 7, 'Old');
  persistChatDraft('ada', 8, 'Eight');
  const setItem = vi.spyOn(Storage.prototype, 'setItem');
  const fail = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  setItem.mockImplementationOnce(fail);
  persistChatDraft('ada', 7, 'New');
  setItem.mockImplementationOnce(fail);
  setOwnerOfStoredFiles('ada', 7);
  expect([restoreChatDraft('ada', 7), restoreChatDraft('ada', 8), ownsStoredFiles('ada', 7)]).toEqual(['', 'Eight', false]);
  setItem.mockImplementation(fail);
  persistChatDraft('ada', 8, 'New');
  setItem.mockRestore();
  expect(localStorage.getItem(CHAT_DRAFTS_STORAGE_KEY)).toBeNull();
});

it('keeps nine files, and none that couldn’t go on', () => {
  const files = [file('no bytes'), ...Array.from({ length: 12 }, (_, index) => file(`${index}`, { resIdStr: 'r', previewUrl: 'blob:x' }))];
  persistMainChatAttachments(files);
  const restored = restoreMainChatAttachments();
  expect(restored).toHaveLength(9);
  expect(restored[0]).toEqual(file('0', { resIdStr: 'r' }));
  for (const text of ['{', '{}', '[1, null, {"localId": 1}]']) {
    localStorage.setItem(MAIN_CHAT_ATTACHMENTS_STORAGE_KEY, text);
    expect(restoreMainChatAttachments()).toEqual([]);
  }
});

it.each([
  ['data:,hello', 'data:fall/back;base64,aGVsbG8='],
  ['data:text/plain;base64,aGk=', 'data:text/plain;base64,aGk='],
  ['data:text/plain;base64,%', undefined],
  ['hello', undefined],
])('reads the bytes of %s', async (url, bytes) => {
  const blob = blobFromDataUrl(url, 'fall/back');
  expect(blob && (await readPersistableFileDataUrl(blob))).toBe(bytes);
});

it('takes a file up where a reload left it', () => {
  const sourceDataUrl = 'data:image/png;base64,aGk=';
  const picture = file('1', { isImage: true, sourceDataUrl });
  expect(restoredAttachmentToComposer(picture)).toMatchObject({ status: 'uploading', previewUrl: sourceDataUrl });
  expect(restoredAttachmentToComposer({ ...picture, resIdStr: 'r' }).status).toBe('success');
  expect(restoredAttachmentToComposer(file('1')).status).toBe('error');
  const uploaded = { ...picture, status: 'success', resIdStr: 'r', resUrl: '/r', previewUrl: 'blob:x' } as const;
  expect(composerAttachmentToDraft(uploaded)).toEqual(file('1', { isImage: true, resIdStr: 'r', resUrl: '/r' }));
});

it('knows the type of a file by its name', () => {
  expect(normalizeAttachmentFile(new File([], 'report.PDF', { type: 'application/octet-stream' })).type).toBe('application/pdf');
  const own = new File([], 'x.unknown', { type: 'a/b' });
  expect(normalizeAttachmentFile(own)).toBe(own);
});
