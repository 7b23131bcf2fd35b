// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { RoutineEntry } from '../../../common/services/routine/routine.ts';
import { startI18n } from '../../i18n/language.ts';
import { announceAccountChange } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { routineEntry } from '../models.ts';
import { type RoutinePreview, RoutineShareStaleError } from './share-clients.ts';
import { isRoutineShared, noteRoutineShared } from './shared-routines.ts';
import { useRoutineShare } from './use-routine-share.ts';

const lisbon = routineEntry(RoutineEntry.create({ id: 'l', name: 'Lisbon' }));
const badges = routineEntry(RoutineEntry.create({ id: 'b', name: 'Badges' }));
const copyOf = (name: string, fields: Partial<RoutinePreview> = {}): RoutinePreview => ({
  ...{ name, tagline: '', icon: '', iconUrl: '', triggerText: '', reads: '', samples: [] },
  ...{ snapshotId: `copy of ${name}`, shared: false, link: null },
  ...fields,
});

const preview = vi.fn();
const createLink = vi.fn();
const writeText = vi.fn();
const told: string[] = [];

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} }, clipboard: { writeText } });
  startI18n();
  vi.spyOn(notify, 'error').mockImplementation((text) => `${told.push(`✗ ${text}`)}`);
  vi.spyOn(notify, 'success').mockImplementation((text) => `${told.push(`✓ ${text}`)}`);
});
beforeEach(() => {
  for (const mock of [preview, createLink, writeText]) mock.mockReset();
  told.length = 0;
  noteRoutineShared('l', false);
});
afterEach(cleanup);

const begin = () => renderHook(() => useRoutineShare({ preview, createLink })).result;
const run = (step: () => void) => act(async () => step());

it('makes one link for two presses, and copies it', async () => {
  preview.mockResolvedValue(copyOf('Lisbon'));
  createLink.mockResolvedValue({ url: 'https://link' });
  const share = begin();
  await run(() => share.current.onShare(lisbon));
  expect(share.current.sheet).toMatchObject({ open: true, state: 'ready', linkStatus: 'idle', preview: { name: 'Lisbon' } });
  await run(() => share.current.sheet.controls.onShare());
  await run(() => share.current.sheet.controls.onShare());
  expect(createLink.mock.calls).toEqual([[{ snapshotId: 'copy of Lisbon' }]]);
  expect([share.current.sheet.linkStatus, writeText.mock.calls, told, isRoutineShared('l')]).toEqual([
    'created',
    [['https://link']],
    ['✓ Link copied'],
    true,
  ]);
});

it('offers the link that there is, also after it could not be copied', async () => {
  preview.mockResolvedValue(copyOf('Lisbon', { shared: true, link: { url: 'https://old' } }));
  writeText.mockRejectedValueOnce(new Error('no clipboard'));
  const share = begin();
  await run(() => share.current.onShare(lisbon));
  expect([share.current.sheet.linkStatus, isRoutineShared('l')]).toEqual(['created', true]);
  await run(() => share.current.sheet.controls.onCopy());
  await run(() => share.current.sheet.controls.onCopy());
  expect([share.current.sheet.linkStatus, told]).toEqual(['created', ['✗ Couldn’t create the link. Please try again.', '✓ Link copied']]);
});

it('reads the copy again when the routine has changed since', async () => {
  preview.mockResolvedValueOnce(copyOf('Lisbon')).mockResolvedValueOnce(copyOf('Porto'));
  createLink.mockRejectedValueOnce(new RoutineShareStaleError()).mockResolvedValueOnce({ url: 'https://link' });
  const share = begin();
  await run(() => share.current.onShare(lisbon));
  await run(() => share.current.sheet.controls.onShare());
  expect([share.current.sheet.preview?.name, told.length]).toEqual(['Porto', 1]);
  await run(() => share.current.sheet.controls.onShare());
  expect(createLink.mock.lastCall).toEqual([{ snapshotId: 'copy of Porto' }]);
});

it('leaves the clipboard of the next user alone', async () => {
  let answer = (_: object) => {};
  preview.mockResolvedValue(copyOf('Lisbon'));
  createLink.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const share = begin();
  await run(() => share.current.onShare(lisbon));
  await run(() => share.current.sheet.controls.onShare());
  await run(announceAccountChange);
  await run(() => answer({ url: 'https://link' }));
  expect([writeText.mock.calls, told, isRoutineShared('l')]).toEqual([[], [], false]);
});

it('never shows one routine for another', async () => {
  let answer = (_: RoutinePreview) => {};
  preview.mockReturnValueOnce(new Promise((resolve) => (answer = resolve))).mockResolvedValueOnce(copyOf('Badges'));
  const share = begin();
  await run(() => share.current.onShare(lisbon));
  await run(() => share.current.sheet.controls.onClose());
  await run(() => share.current.onShare(badges));
  await run(() => answer(copyOf('Lisbon')));
  expect(share.current.sheet.preview?.name).toBe('Badges');
});
