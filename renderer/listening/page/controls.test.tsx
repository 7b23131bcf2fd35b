// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type CaptureMuteState, captureMuteSnapshot } from '../../../common/capture.ts';
import * as analytics from '../../analytics/analytics.ts';
import { startI18n } from '../../i18n/language.ts';
import { notify } from '../../ui/notices/notify.ts';
import { ListeningActionBar } from './action-bar.tsx';
import { deriveListeningActionModel, type ListeningActionOptions, listeningStatusKey } from './action-model.ts';
import { type CaptureControlsOptions, useListeningCaptureControls } from './use-capture-controls.ts';

const idle: ListeningActionOptions = {
  overlayListeningChatId: null,
  currentListeningChatId: null,
  phase: 'idle',
  controlKind: 'start',
  ending: false,
};

it.each<[Partial<ListeningActionOptions>, string, string]>([
  [{}, 'start', 'idle'],
  [{ currentListeningChatId: 7, controlKind: 'switchHere' }, 'switchHere', 'idle'],
  [{ currentListeningChatId: 7, overlayListeningChatId: 7, phase: 'recording', controlKind: 'busy' }, 'stop', 'recording'],
  [{ currentListeningChatId: 7, overlayListeningChatId: 7, ending: true, controlKind: 'recover' }, 'stop', 'idle'],
  [{ currentListeningChatId: 7, overlayListeningChatId: 5, phase: 'recording', controlKind: 'stop' }, 'busy', 'ended'],
])('for %o offers "%s" and says "%s"', (options, kind, status) => {
  const model = deriveListeningActionModel({ ...idle, ...options });
  expect(model.kind).toBe(kind);
  expect(listeningStatusKey({ ...idle, ...options }.phase, model.targetsCurrentOverlay)).toBe(`listening.workspace.status.${status}`);
});

const listening = {
  engage: vi.fn(async () => ({ ok: true })),
  stop: vi.fn(async () => {}),
  setCaptureMute: vi.fn(async () => {}),
};
const complain = vi.spyOn(notify, 'error').mockReturnValue('');
const inform = vi.spyOn(notify, 'info').mockReturnValue('');
const muted = (state: Partial<CaptureMuteState>, systemAudio = true) =>
  captureMuteSnapshot({ microphone: false, systemAudio: false, ...state }, { microphone: true, systemAudio });

beforeAll(startI18n);
beforeEach(() => {
  vi.clearAllMocks();
  vi.spyOn(analytics, 'captureRendererException').mockImplementation(() => {});
  vi.stubGlobal('zelu', { listening, i18n: { setLanguage: async () => {} } });
});
afterEach(cleanup);

function controls(options: Partial<CaptureControlsOptions> = {}) {
  const initialProps = { controlKind: 'start', phase: 'idle', mute: muted({}), enabled: true, trigger: 'action_bar', ...options } as const;
  return renderHook(useListeningCaptureControls, { initialProps }).result;
}

it('says when it could not stop, and can try again', async () => {
  listening.stop.mockRejectedValueOnce(new Error('no'));
  const result = controls({ phase: 'recording' });
  act(() => {
    result.current.endListening();
    result.current.endListening();
  });
  expect(result.current.ending).toBe(true);
  await act(async () => {});
  expect([listening.stop.mock.calls.length, result.current.ending]).toEqual([1, false]);
  expect(complain).toHaveBeenCalledWith("Couldn't stop listening. Please try again.");
  await act(async () => result.current.endListening());
  expect(listening.stop).toHaveBeenCalledTimes(2);
});

it('acts on no other session than the one that the page shows', async () => {
  const { current } = controls({ enabled: false });
  await act(async () => {
    current.engageListening();
    current.endListening();
    current.toggleMicMuted();
  });
  expect(Object.values(listening).map(({ mock }) => mock.calls.length)).toEqual([0, 0, 0]);
  expect(inform).toHaveBeenCalledWith('Mute controls are not connected yet.');
});

it.each<[Partial<CaptureMuteState>, boolean, boolean]>([
  [{}, true, true],
  [{ microphone: true }, true, true],
  [{ microphone: true }, false, false],
])('with %o muted pauses or resumes everything: %#', (state, hasSystemAudio, mutes) => {
  const { current } = controls({ mute: muted(state, hasSystemAudio) });
  act(() => current.togglePaused());
  expect(listening.setCaptureMute).toHaveBeenCalledWith({ microphone: mutes, systemAudio: mutes });
});

const nothing = () => {};
const showBar = () =>
  render(
    <ListeningActionBar
      controlKind="stop"
      engagePending={false}
      stopPending={false}
      mute={muted({ systemAudio: true })}
      onEngage={nothing}
      onStop={nothing}
      onToggleAll={nothing}
      onToggleMicrophone={nothing}
      onToggleSystemAudio={nothing}
      capture={null}
      transcript={null}
    />,
  );
const sources = () => screen.queryByRole('group', { name: 'Capture sources' });

it('shows the sources while the pointer is on its way to them, and until the focus has gone or Escape is pressed', () => {
  vi.useFakeTimers();
  showBar();
  const pause = screen.getByRole('button', { name: 'Pause capture' });
  fireEvent.pointerOver(pause);
  fireEvent.pointerLeave(pause.parentElement as HTMLElement);
  act(() => void vi.advanceTimersByTime(100));
  expect(sources()?.textContent).toBe('Mute microphoneUnmute system audio');
  act(() => void vi.advanceTimersByTime(100));
  expect(sources()).toBeNull();

  fireEvent.pointerDown(pause);
  act(() => pause.focus());
  expect(sources()).toBeNull();
  act(() => pause.blur());
  act(() => pause.focus());
  const onKey = vi.fn();
  window.addEventListener('keydown', onKey);
  fireEvent.keyDown(screen.getByRole('button', { name: 'Mute microphone' }), { key: 'Escape' });
  window.removeEventListener('keydown', onKey);
  expect([sources(), onKey.mock.calls.length, document.activeElement]).toEqual([null, 0, pause]);
  vi.useRealTimers();
});
