import { afterEach, expect, it, vi } from 'vitest';
import { type CaptureStatus, captureMuteSnapshot, idleCaptureStatus, unmutedCaptureState } from '../../common/capture.ts';
import type { CaptureSelfTestResult } from '../../common/capture-self-test.ts';
import { FakeDesktop } from '../../tests/support/fake-desktop.ts';
import type { CaptureSupervisor } from './capture-supervisor.ts';
import { registerCaptureMuteShortcut } from './mute-shortcut.ts';
import { registerCaptureIpc } from './requests.ts';

afterEach(() => void vi.restoreAllMocks());

function setUp() {
  const supervisor = { start: vi.fn(async () => ({ ok: true })), setCaptureMute: vi.fn(), setProactiveVariant: vi.fn() };
  const desktop = new FakeDesktop();
  let finish = (_: CaptureSelfTestResult) => {};
  const selfTest = vi.fn(() => new Promise<CaptureSelfTestResult>((resolve) => (finish = resolve)));
  const requests = { handle: (channel: string, handler: never) => desktop.handle(channel, handler) };
  registerCaptureIpc(requests as never, supervisor as unknown as CaptureSupervisor, selfTest);
  return { supervisor, selfTest, finish: () => finish({} as CaptureSelfTestResult), ask: desktop.ask.bind(desktop) };
}

it('takes a session over only for a chat', async () => {
  const { supervisor, ask } = setUp();
  expect(await ask('listening.takeOver', '12')).toEqual({ ok: false, reason: 'invalid-chat-id', message: 'invalid chat id' });
  expect(supervisor.start).not.toHaveBeenCalled();
  await ask('listening.takeOver', 12);
  expect(supervisor.start).toHaveBeenCalledWith('switch_from_watch');
});

it('passes on only what it understands', async () => {
  const { supervisor, ask } = setUp();
  await ask('listening.setCaptureMute', { microphone: 'true', systemAudio: true });
  expect(supervisor.setCaptureMute).toHaveBeenCalledWith({ systemAudio: true }, 'capsule');
  await ask('listening.setProactiveVariant', 7);
  expect(supervisor.setProactiveVariant).toHaveBeenCalledWith('');
});

it('runs one self-test for all who ask meanwhile', async () => {
  const { selfTest, finish, ask } = setUp();
  const both = [ask('listening.runSelfTest'), ask('listening.runSelfTest')];
  await vi.waitFor(() => expect(selfTest).toHaveBeenCalled());
  finish();
  await Promise.all(both);
  void ask('listening.runSelfTest');
  expect(selfTest).toHaveBeenCalledTimes(2);
});

it('gives the microphone a key while it is recorded', () => {
  const desktop = new FakeDesktop();
  let status: CaptureStatus = idleCaptureStatus;
  let state = unmutedCaptureState;
  let hasMicrophone = true;
  let follow = () => {};
  const setCaptureMute = vi.fn(async (patch: object) => {
    state = { ...state, ...patch };
    throw new Error('the service is gone');
  });
  const release = registerCaptureMuteShortcut(
    {
      getCaptureStatus: () => status,
      getCaptureMute: () => captureMuteSnapshot(state, { microphone: hasMicrophone, systemAudio: true }),
      setCaptureMute,
      onCaptureStatusChanged: (listener) => {
        follow = listener as () => void;
        return () => {};
      },
      onCaptureDiagnosticsChanged: () => () => {},
    },
    desktop,
  );
  const become = (phase: 'recording' | 'stopping') => {
    status = { phase, chatId: 1, startedAt: 0, pendingUploads: 0, linkHealth: 'live' };
    follow();
  };
  expect(desktop.shortcuts.size).toBe(0);
  become('recording');
  const press = desktop.shortcuts.get('CommandOrControl+Alt+Shift+M');
  press?.();
  become('stopping');
  press?.();
  expect(setCaptureMute.mock.calls).toEqual([
    [{ microphone: true }, 'shortcut'],
    [{ microphone: false }, 'shortcut'],
  ]);
  hasMicrophone = false;
  follow();
  expect(desktop.shortcuts.size).toBe(0);

  hasMicrophone = true;
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const stopOther = desktop.registerShortcut('CommandOrControl+Alt+Shift+M', () => {});
  follow();
  expect(warn).toHaveBeenCalledOnce();
  stopOther?.();
  follow();
  release();
  expect(desktop.shortcuts.size).toBe(0);
});
