// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type CaptureStatus, captureMuteSnapshot, idleCaptureStatus, unmutedCaptureState } from '../../common/capture.ts';
import { idleListeningState, type ListeningSessionInfo, type ListeningState } from '../../common/listening.ts';
import * as analytics from '../analytics/analytics.ts';
import { startI18n } from '../i18n/language.ts';
import { getActiveAlert } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';
import { deriveSidebarListeningControlModel, type PendingAction, remoteListeningDeviceKind } from './sidebar-control-model.ts';
import { SidebarListeningControl } from './sidebar-listening-control.tsx';

const session = { chat_id: 7, owner_device_type: 'Apple Watch' } as ListeningSessionInfo;
const here = { session, isThisDevice: true } as const;
const recording: CaptureStatus = { phase: 'recording', chatId: 9, startedAt: 0, pendingUploads: 0, linkHealth: 'live' };

it.each<[Partial<ListeningState>, CaptureStatus, PendingAction | undefined, object]>([
  [{}, idleCaptureStatus, undefined, { type: 'start', loading: false, resume: false }],
  [{}, idleCaptureStatus, 'start', { type: 'start', loading: true }],
  [{ ...here, phase: 'error', controlKind: 'recover' }, idleCaptureStatus, undefined, { type: 'start', resume: true }],
  [{ ...here, phase: 'recording', controlKind: 'stop' }, recording, undefined, { type: 'listening', loading: false, listeningChatId: 9 }],
  [{ ...here, phase: 'stopping' }, idleCaptureStatus, undefined, { type: 'listening', loading: true, listeningChatId: 7 }],
  [{ ...here, controlKind: 'busy' }, idleCaptureStatus, undefined, { type: 'listening', loading: true }],
  [{ session, controlKind: 'busy' }, idleCaptureStatus, undefined, { type: 'switch', loading: true, switching: false }],
  [{ session, ownerLinkStage: 'offline_paused' }, idleCaptureStatus, 'switch', { type: 'switch', switching: true, link: 'lost' }],
])('for %o shows the face %#', (state, status, pending, model) => {
  expect(deriveSidebarListeningControlModel({ ...idleListeningState, ...state }, status, pending)).toMatchObject(model);
});

it.each([
  ['WearOS phone', 'watch'],
  ['MacBook', 'laptop'],
  [null, 'phone'],
])('takes %s for a %s', (type, kind) => expect(remoteListeningDeviceKind(type)).toBe(kind));

let tell: (state: ListeningState) => void;
let answer: (result: object) => void;
const onOpenListening = vi.fn();
const listening = {
  getState: async () => idleListeningState,
  onState(listener: typeof tell) {
    tell = listener;
    return () => {};
  },
  getCaptureStatus: async () => idleCaptureStatus,
  onCaptureStatus: () => () => {},
  getCaptureMute: async () => captureMuteSnapshot(unmutedCaptureState, { microphone: true, systemAudio: true }),
  onCaptureMute: () => () => {},
  engage: vi.fn((..._: unknown[]) => new Promise((resolve) => (answer = resolve))),
  stop: vi.fn(async () => {}),
  setCaptureMute: vi.fn(async () => {}),
};
const complain = vi.spyOn(notify, 'error').mockReturnValue('');

beforeAll(startI18n);
beforeEach(async () => {
  vi.clearAllMocks();
  vi.spyOn(analytics, 'captureRendererException').mockImplementation(() => {});
  vi.stubGlobal('zelu', { app: { platform: 'linux' }, listening, i18n: { setLanguage: async () => {} } });
  await act(async () => void render(<SidebarListeningControl onOpenListening={onOpenListening} />));
});
afterEach(cleanup);

const become = (state: Partial<ListeningState>) => act(async () => tell({ ...idleListeningState, ...state }));
const press = (name: string) => act(async () => void fireEvent.click(screen.getByRole('button', { name })));

it.each<[object, number, boolean]>([
  [{ ok: false, reason: 'session-start-failed' }, 1, false],
  [{ ok: false, reason: 'cancelled' }, 0, false],
  [{ ok: false, reason: 'microphone-permission-denied' }, 0, true],
])('after the answer %o can start again', async (result, complaints, asks) => {
  await press('Start listening');
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Starting' }).disabled).toBe(true);
  expect(listening.engage.mock.calls).toEqual([['global_zelu_menu']]);
  await act(async () => answer(result));
  expect([complain.mock.calls.length, getActiveAlert() !== null]).toEqual([complaints, asks]);
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Start listening' }).disabled).toBe(false);
});

it('does one thing at a time, but mutes at any time', async () => {
  await become({ ...here, phase: 'recording', controlKind: 'stop', captureReady: true });
  listening.stop.mockReturnValueOnce(new Promise(() => {}));
  const stop = screen.getByRole('button', { name: 'Stop listening' });
  await act(async () => {
    fireEvent.click(stop);
    fireEvent.click(stop);
    fireEvent.click(screen.getByRole('button', { name: 'Mute microphone' }));
  });
  expect([listening.stop.mock.calls.length, listening.setCaptureMute.mock.calls]).toEqual([1, [[{ microphone: true }]]]);
});

it('says when it could not stop', async () => {
  await become({ ...here, phase: 'recording', controlKind: 'stop', captureReady: true });
  listening.stop.mockRejectedValueOnce(new Error('no'));
  await press('Stop listening');
  expect(complain).toHaveBeenCalledWith("Couldn't stop listening. Please try again.");
});

it('keeps the focus through its faces, and takes it from nobody', async () => {
  screen.getByRole('button', { name: 'Start listening' }).focus();
  await become({ ...here, phase: 'recording', controlKind: 'stop' });
  // The status can't be pressed yet; no other button takes the keys that were meant for it.
  expect(document.activeElement).toBe(document.body);
  await become({ ...here, phase: 'recording', controlKind: 'stop', captureReady: true });
  expect(document.activeElement?.getAttribute('data-action')).toBe('status');
  screen.getByRole('button', { name: 'Stop listening' }).focus();
  await become({ session, controlKind: 'switchHere' });
  expect(document.activeElement?.getAttribute('data-action')).toBe('status');
  const elsewhere = document.body.appendChild(document.createElement('input'));
  elsewhere.focus();
  await become({});
  expect(document.activeElement).toBe(elsewhere);
});
