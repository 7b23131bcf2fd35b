// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type CaptureDiagnostics, type InputDevice, idleCaptureDiagnostics, idleCaptureLevels } from '../../../common/capture.ts';
import type { LevelProbeSample, LevelProbeStart } from '../../../common/level-probe.ts';
import { DEFAULT_ZELU_PREFERENCES, type ZeluPreferences, type ZeluPreferencesPatch } from '../../../common/preferences.ts';
import { startI18n } from '../../i18n/language.ts';
import { toMeterFraction } from '../../ui/controls/level-bar.tsx';
import { notify } from '../../ui/notices/notify.ts';
import { SoundRecordingGroup } from './sound-recording-group.tsx';
import { useSettingsNativeControls } from './use-settings-native-controls.ts';

const DESK = { uid: 'desk', name: 'Desk', isDefault: true };
const HEADSET = { uid: 'headset', name: 'Headset', isDefault: false };

let push = { level: (_: LevelProbeSample) => {}, diagnostics: (_: CaptureDiagnostics) => {}, preferences: (_: ZeluPreferences) => {} };
const audioDevices = {
  listInputDevices: vi.fn(async (): Promise<InputDevice[]> => [DESK, HEADSET]),
  getSelected: vi.fn(async (): Promise<string | null> => null),
  setSelected: vi.fn(async (_: string | null) => {}),
  startLevelProbe: vi.fn(async (): Promise<LevelProbeStart> => ({ ok: true })),
  onLevelProbe: (listener: typeof push.level) => {
    push.level = listener;
    return () => {};
  },
};
const listening = {
  getCaptureDiagnostics: async () => idleCaptureDiagnostics,
  onCaptureDiagnostics: (listener: typeof push.diagnostics) => {
    push.diagnostics = listener;
    return () => {};
  },
};

const preferences = {
  get: async () => DEFAULT_ZELU_PREFERENCES,
  update: vi.fn(async (_: ZeluPreferencesPatch) => {}),
  onChanged: (listener: typeof push.preferences) => {
    push.preferences = listener;
    return () => {};
  },
};

beforeAll(() => {
  Element.prototype.scrollIntoView = () => {};
  startI18n();
});
beforeEach(() => {
  push = { level: () => {}, diagnostics: () => {}, preferences: () => {} };
  vi.stubGlobal('zelu', { app: { platform: 'linux' }, audioDevices, listening, preferences });
});
afterEach(() => {
  cleanup();
  vi.clearAllMocks();
});

let drawings = 0;
function Rows() {
  drawings++;
  return <SoundRecordingGroup controls={useSettingsNativeControls().permissions} />;
}
const open = () => act(async () => render(<Rows />));
const choice = () => screen.getByRole<HTMLButtonElement>('button', { name: /Input device/ });
const test = () => screen.getByRole<HTMLButtonElement>('button', { name: /^(Test|Listening\.\.\.)$/ });
const bar = () => document.querySelector('[data-active]');

async function choose(name: string): Promise<void> {
  fireEvent.keyDown(choice(), { key: 'Enter' });
  await act(async () => fireEvent.click(screen.getByRole('menuitemradio', { name })));
}

it('offers the system’s default and every microphone, and goes back to what is stored when a choice fails', async () => {
  const error = vi.spyOn(notify, 'error').mockReturnValue('');
  await open();
  fireEvent.keyDown(choice(), { key: 'Enter' });
  expect(screen.getAllByRole('menuitemradio').map(({ textContent }) => textContent)).toEqual([
    'System default',
    'Desk (system default)',
    'Headset',
  ]);
  fireEvent.keyDown(document.activeElement as Element, { key: 'Escape' });
  await choose('Headset');
  await choose('Headset');
  expect([choice().textContent, audioDevices.setSelected.mock.calls]).toEqual(['Headset', [['headset']]]);

  let fail = (_: Error) => {};
  audioDevices.setSelected.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
  await choose('System default');
  await choose('Desk (system default)');
  await act(async () => fail(new Error('The disk is full')));
  expect(error).toHaveBeenCalledWith('Could not change the input device.', { description: 'The disk is full' });
  expect(choice().textContent).toBe('Desk (system default)');
  audioDevices.setSelected.mockRejectedValueOnce(new Error('The disk is full'));
  audioDevices.getSelected.mockResolvedValueOnce('headset');
  await choose('System default');
  expect(choice().textContent).toBe('Headset');
});

it('shows what the tested microphone hears until the test ends', async () => {
  await open();
  const level = { kind: 'level', target: 'microphone', micRms: 0.1, micPeak: 0.5, systemTapActive: false } as const;
  const device = { uid: 'desk', name: 'Desk', source: 'selected' } as const;
  const hear = () => push.level({ ...level, systemAudioUnavailable: null, framesProcessed: 10, activeInputDevice: device });
  // In another window
  act(hear);
  expect([bar(), screen.queryByText('Desk')]).toEqual([null, null]);
  await act(async () => fireEvent.click(test()));
  expect([test().disabled, bar()?.getAttribute('data-active')]).toEqual([true, 'false']);
  act(hear);
  expect([...(bar()?.children ?? [])].map((part) => part.getAttribute('style'))).toEqual(['width: 66.7%;', 'left: 90%;']);
  expect(screen.getByText('Desk')).toBeDefined();
  act(() => push.level({ kind: 'stopped', target: 'microphone' }));
  expect([test().disabled, bar()]).toEqual([false, null]);
});

it('tells why a test doesn’t start', async () => {
  const info = vi.spyOn(notify, 'info').mockReturnValue('');
  await open();
  audioDevices.startLevelProbe.mockResolvedValueOnce({ ok: false, reason: 'recording' });
  await act(async () => fireEvent.click(test()));
  expect([test().disabled, info.mock.calls]).toEqual([false, [['Stop the current recording before testing the microphone.']]]);
});

it('locks both while this device records, and names the microphone that stands in for the chosen one', async () => {
  audioDevices.getSelected.mockResolvedValueOnce('unplugged');
  await open();
  expect(choice().textContent).toBe('Unavailable');
  const device = { uid: 'desk', name: 'Desk', source: 'fallback' } as const;
  act(() => push.diagnostics({ ...idleCaptureDiagnostics, phase: 'recording', activeInputDevice: device }));
  expect([choice().disabled, test().disabled]).toEqual([true, true]);
  for (const text of ['Desk', /capture fell back automatically/]) screen.getByText(text);
  expect(screen.getAllByText('Applies to the next recording.')).toHaveLength(3);
  act(() => push.diagnostics({ ...idleCaptureDiagnostics, phase: 'recording', activeInputDevice: { ...device, uid: '', name: '' } }));
  screen.getByText('No input device available');
});

it('draws nothing anew while a recording only tells how loud it is', async () => {
  await open();
  const device = { uid: 'desk', name: 'Desk', source: 'selected' } as const;
  const hear = (rms: number) => {
    const levels = { ...idleCaptureLevels, micIn: { rms, peak: rms, active: true } };
    push.diagnostics({ ...idleCaptureDiagnostics, phase: 'recording', levels, activeInputDevice: { ...device } });
  };
  act(() => hear(0.1));
  const before = drawings;
  for (const rms of [0.2, 0.3, 0.4]) act(() => hear(rms));
  expect(drawings).toBe(before);
});

it('lets nobody turn off both sources, not even while the first is being saved', async () => {
  await open();
  const source = (name: string) => screen.getByRole<HTMLButtonElement>('switch', { name });
  const [microphone, system] = [source('Capture microphone'), source('Capture system audio')];
  let save = () => {};
  preferences.update.mockReturnValueOnce(new Promise((resolve) => (save = resolve)));
  await act(async () => fireEvent.click(microphone));
  expect([preferences.update.mock.calls, microphone.disabled, system.disabled]).toEqual([
    [[{ captureMicrophoneEnabled: false }]],
    true,
    true,
  ]);
  expect(microphone.getAttribute('aria-checked')).toBe('true');
  act(() => push.preferences({ ...DEFAULT_ZELU_PREFERENCES, captureMicrophoneEnabled: false }));
  await act(async () => save());
  expect([microphone.getAttribute('aria-checked'), microphone.disabled, system.disabled]).toEqual(['false', false, true]);
  screen.getByText('At least one capture source stays on.');
});

it('says where there is no microphone', async () => {
  audioDevices.listInputDevices.mockResolvedValueOnce([]);
  await open();
  expect([choice().disabled, test().disabled]).toEqual([true, true]);
  screen.getByText('No input device available');
});

it.each([
  [0, 0],
  [0.001, 0],
  [0.1, 0.667],
  [0.5, 0.9],
  [2, 1],
])('draws an amplitude of %d at %d', (amplitude, fraction) => expect(toMeterFraction(amplitude)).toBeCloseTo(fraction, 3));
