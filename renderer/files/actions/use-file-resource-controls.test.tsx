// @vitest-environment jsdom

import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { announceAccountChange } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useFileResourceControls } from './use-file-resource-controls.ts';

beforeAll(startI18n);
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const file = { resourceId: 'r', fileName: 'Talk.mp3', canEditText: false, canPreviewAudio: true };

function open(resource: object) {
  vi.stubGlobal('zelu', { resource });
  const refreshDetail = async () => {};
  return renderHook(() => useFileResourceControls({ resourceId: 'r', previewMedia: undefined, refreshDetail })).result;
}

it('does one thing at a time, and tells what has become of it', async () => {
  const notices = [vi.spyOn(notify, 'success'), vi.spyOn(notify, 'error')];
  let answer = (_: object) => {};
  const download = vi.fn(() => new Promise((resolve) => (answer = resolve)));
  const readBytes = vi.fn(() => new Promise(() => {}));
  const controls = open({ download, readBytes });
  const finish = async (outcome: object) => {
    act(() => void controls.current.resource.onDownload?.(file));
    expect(controls.current.resource.busy).toBe('download');
    act(() => void controls.current.audio.onLoad?.(file));
    expect(readBytes).not.toHaveBeenCalled();
    answer(outcome);
    await waitFor(() => expect(controls.current.resource.busy).toBeNull());
    return notices.map((notice) => notice.mock.calls.length);
  };
  expect(await finish({ ok: false, reason: 'cancelled', message: 'Download cancelled.' })).toEqual([0, 0]);
  expect(await finish({ ok: true, path: '/a' })).toEqual([1, 0]);
  expect(await finish({ ok: false, reason: 'download-failed', message: 'The disk is full.' })).toEqual([1, 1]);
  expect(notices[1]?.mock.lastCall).toEqual(['Could not download this file.', { description: 'The disk is full.' }]);

  // The next user hears nothing of it.
  act(() => void controls.current.resource.onDownload?.(file));
  announceAccountChange();
  answer({ ok: true, path: '/a' });
  await waitFor(() => expect(controls.current.resource.busy).toBeNull());
  expect(notices[0]).toHaveBeenCalledTimes(1);

  act(() => void controls.current.audio.onLoad?.(file));
  expect(controls.current.resource.busy).toBe('audio');
  act(() => void controls.current.resource.onDownload?.(file));
  expect(download).toHaveBeenCalledTimes(4);
});
