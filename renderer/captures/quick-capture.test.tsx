// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, renderHook } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { captureMuteSnapshot, unmutedCaptureState } from '../../common/capture.ts';
import { idleListeningState, type ListeningState } from '../../common/listening.ts';
import { startI18n } from '../i18n/language.ts';
import { announceAccountChange } from '../store.ts';
import { toastQueue } from '../ui/notices/toast-queue.ts';
import type { QuickCaptureAudio } from './audio-clip.ts';
import { elapsedCaptureTime } from './clip-clock.tsx';
import { useQuickCaptureRows } from './quick-capture-menu.tsx';
import { useQuickCapture } from './use-quick-capture.ts';

const audio: QuickCaptureAudio = { recording: false, saving: false, startedAt: null, onStart() {}, onStop() {} };
const createCapture = vi.fn(async (_: object) => ({ ok: true }));
const uploadCapture = vi.fn(async (_: { fileName: string; chatId: string }) => ({ ok: true }));
const captureInteractive = vi.fn(async () => ({ ok: true, png: new Uint8Array([1]) }) as object);
let tell: (state: ListeningState) => void;

const sessionOf = (chat_id: number) =>
  ({ ...idleListeningState, isThisDevice: true, phase: 'recording', session: { chat_id, status: 'recording' } }) as ListeningState;

beforeAll(startI18n);
// The page of the tests lacks it.
Blob.prototype.arrayBuffer ??= async () => new ArrayBuffer(1);
beforeEach(() => {
  vi.clearAllMocks();
  toastQueue.clear();
  const mute = captureMuteSnapshot(unmutedCaptureState, { microphone: true, systemAudio: true });
  vi.stubGlobal('zelu', {
    app: { platform: 'linux' },
    listening: {
      getState: async () => sessionOf(7),
      onState: (listener: typeof tell) => {
        tell = listener;
        return () => {};
      },
      getCaptureMute: async () => mute,
      onCaptureMute: () => () => {},
    },
    timeline: { createCapture, uploadCapture },
    screenshot: { captureInteractive },
  });
});
afterEach(cleanup);

async function begin() {
  const { result } = renderHook(() => useQuickCapture({ audio }));
  await act(async () => {});
  return result;
}
const file = (name: string) => new File(['a'], name);
const notice = () => toastQueue.getSnapshot()[0]?.content;
const retry = () => act(async () => void notice()?.action?.onClick());
const sent = () => uploadCapture.mock.calls.map(([{ chatId, fileName }]) => `${chatId} ${fileName}`);

it('sends again only what has failed, to the chat that it was meant for', async () => {
  const capture = await begin();
  uploadCapture.mockResolvedValueOnce({ ok: true }).mockResolvedValueOnce({ ok: false }).mockRejectedValueOnce(new Error('gone'));
  await act(async () => {
    capture.current.onPickedFiles([file('a.txt'), file('b.txt')], 'mixed');
    capture.current.onPickedFiles([file('c.txt')], 'mixed');
  });
  expect([capture.current.busy, notice()?.title]).toEqual([false, 'Couldn’t save this capture.']);
  act(() => tell(sessionOf(8)));
  await retry();
  expect(sent()).toEqual(['7 a.txt', '7 b.txt', '7 c.txt', '7 b.txt', '7 c.txt']);
  expect(notice()).toBeUndefined();
});

it('still offers what has failed after the page was left and opened again', async () => {
  const capture = await begin();
  uploadCapture.mockResolvedValueOnce({ ok: false });
  await act(async () => capture.current.onPickedFiles([file('a.txt')], 'mixed'));
  cleanup();
  const later = await begin();
  await act(async () => later.current.onPickedFiles([file('b.txt')], 'mixed'));
  await retry();
  expect(sent()).toEqual(['7 a.txt', '7 b.txt', '7 a.txt']);
});

it('offers nobody what another user’s session has left', async () => {
  const capture = await begin();
  uploadCapture.mockResolvedValueOnce({ ok: false });
  await act(async () => capture.current.onPickedFiles([file('a.txt')], 'mixed'));
  act(announceAccountChange);
  await act(async () => capture.current.onPickedFiles([file('b.txt')], 'mixed'));
  expect(notice()).toBeUndefined();
});

it('tells of files that it can’t take, and offers no second chance', async () => {
  const capture = await begin();
  await act(async () => capture.current.onPickedFiles([file('a.txt'), file('b.exe')], 'mixed'));
  expect([sent(), notice()?.title, notice()?.action]).toEqual([['7 a.txt'], 'Couldn’t save this capture.', undefined]);
});

it('marks the moment of the press, however often it is tried, and once for two presses', async () => {
  const capture = await begin();
  createCapture.mockResolvedValueOnce({ ok: false });
  vi.spyOn(Date, 'now').mockReturnValueOnce(5000);
  await act(async () => {
    capture.current.onHighlight();
    capture.current.onHighlight();
  });
  await retry();
  const moment = { chatId: '7', captureType: 'highlight', highlightedAtMs: 5000 };
  expect(createCapture.mock.calls).toEqual([[moment], [moment]]);
});

it('saves a note in the session that it was begun in, and keeps it open until then', async () => {
  const capture = await begin();
  vi.spyOn(Date, 'now').mockReturnValueOnce(5000);
  act(() => capture.current.onOpenNote());
  act(() => tell(idleListeningState));
  createCapture.mockResolvedValueOnce({ ok: false });
  await act(async () => expect(await capture.current.onSaveNote(' ', 'Bring two')).toBe(false));
  expect([capture.current.visible, capture.current.noteOpen]).toEqual([false, true]);
  await act(async () => expect(await capture.current.onSaveNote(' Adapters ', 'Bring two')).toBe(true));
  expect(capture.current.noteOpen).toBe(false);
  const note = { chatId: '7', captureType: 'note', text: 'Bring two', highlightedAtMs: 5000 };
  expect(createCapture.mock.calls).toEqual([[note], [{ ...note, title: 'Adapters' }]]);
});

it('keeps a screenshot that is taken while a file is on its way', async () => {
  const capture = await begin();
  let finish = () => {};
  uploadCapture.mockReturnValueOnce(new Promise((resolve) => (finish = () => resolve({ ok: true }))));
  await act(async () => capture.current.onPickedFiles([file('a.txt')], 'mixed'));
  await act(async () => {
    capture.current.onScreenshot();
    await vi.waitFor(() => expect(captureInteractive).toHaveBeenCalled());
  });
  expect([capture.current.busy, sent()]).toEqual([true, ['7 a.txt']]);
  await act(async () => finish());
  expect(sent()[1]).toMatch(/^7 Screenshot \d{4}-\d\d-\d\d \d\d\.\d\d\.\d\d\.png$/);
});

it('leaves nothing of a user who has gone to the next one', async () => {
  const capture = await begin();
  const ends: ((answer: { ok: boolean }) => void)[] = [];
  const pending = () => new Promise<{ ok: boolean }>((resolve) => ends.push(resolve));
  uploadCapture.mockReturnValueOnce(pending());
  createCapture.mockReturnValueOnce(pending());
  captureInteractive.mockReturnValueOnce(pending().then(() => ({ ok: true, png: new Uint8Array([1]) })));
  await act(async () => {
    capture.current.onPickedFiles([file('a.txt'), file('b.txt'), file('c.exe')], 'mixed');
    capture.current.onHighlight();
    capture.current.onScreenshot();
    await vi.waitFor(() => expect(ends.length + captureInteractive.mock.calls.length).toBe(4));
  });
  await act(async () => announceAccountChange());
  await act(async () => {
    for (const end of ends) end({ ok: false });
  });
  expect([sent(), notice(), capture.current.busy]).toEqual([['7 a.txt'], undefined, false]);
});

it('takes no picture of its own menu', async () => {
  const capture = await begin();
  captureInteractive.mockResolvedValueOnce({ ok: false, reason: 'cancelled' });
  const menu = document.body.appendChild(document.createElement('div'));
  menu.setAttribute('role', 'menu');
  // However long a busy machine takes, its patience doesn't end.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  const looks = vi.spyOn(document, 'querySelector');
  capture.current.onScreenshot();
  await vi.waitFor(() => expect(looks.mock.calls.length).toBeGreaterThan(3));
  expect(captureInteractive).not.toHaveBeenCalled();
  for (const spy of [clock, looks]) spy.mockRestore();
  menu.remove();
  await vi.waitFor(() => expect(captureInteractive).toHaveBeenCalled());
});

it('lets the same file be chosen twice', async () => {
  const capture = await begin();
  const onPickedFiles = vi.fn();
  const { result } = renderHook(() => useQuickCaptureRows({ ...capture.current, onPickedFiles }));
  const input = render(result.current.pickers).container.querySelector('input')!;
  const cleared = vi.fn();
  const files = [file('a.txt')];
  Object.defineProperties(input, { files: { value: files }, value: { set: cleared } });
  fireEvent.change(input);
  expect([onPickedFiles.mock.calls, cleared.mock.calls]).toEqual([[[files, 'mixed']], [['']]]);
});

it.each([
  [-5, '00:00'],
  [59_999, '00:59'],
  [3_600_000, '01:00:00'],
  [360_000_000, '100:00:00'],
])('shows %i ms as %s', (elapsed, text) => {
  expect(elapsedCaptureTime(elapsed)).toBe(text);
});
