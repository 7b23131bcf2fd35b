// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { ComposerActions, MicrophoneButton } from './composer-actions.tsx';
import { VoiceWaveform } from './voice-waveform.tsx';

beforeAll(startI18n);
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/** The test's document knows no pointer events. */
const press = (element: HTMLElement, button = 0) => fireEvent(element, new MouseEvent('pointerdown', { bubbles: true, button }));
const voiceOf = (onStart: () => void) => ({ status: 'idle', level: 0, onStart, onConfirm() {}, onCancel() {} }) as const;

it('begins to dictate once for each press, by mouse or by key', () => {
  const onStart = vi.fn();
  render(<MicrophoneButton voice={voiceOf(onStart)} canSend isTaken={false} />);
  const microphone = screen.getByRole('button', { name: 'Dictate' });
  press(microphone);
  fireEvent.click(microphone, { detail: 1 });
  expect(onStart).toHaveBeenCalledTimes(1);
  press(microphone, 2);
  expect(onStart).toHaveBeenCalledTimes(1);
  fireEvent.click(microphone, { detail: 0 });
  expect(onStart).toHaveBeenCalledTimes(2);
});

it('says why nobody can dictate now', () => {
  const onStart = vi.fn();
  const { rerender } = render(<MicrophoneButton voice={voiceOf(onStart)} canSend={false} isTaken />);
  press(screen.getByRole('button', { name: /when the current action ends/ }));
  rerender(<MicrophoneButton voice={voiceOf(onStart)} canSend isTaken />);
  press(screen.getByRole('button', { name: /when listening has finished/ }));
  expect(onStart).not.toHaveBeenCalled();
});

it('sends by a double click, whose second half does not stop the answer', () => {
  const [onSend, onStop] = [vi.fn(), vi.fn()];
  const actions = (showStop: boolean) => (
    <ComposerActions
      {...{ onSend, onStop, showStop, voice: undefined, isDictating: false, isMicrophoneTaken: false }}
      canSend
      isSendable
      canStop
    />
  );
  const { rerender } = render(actions(false));
  fireEvent.click(screen.getByRole('button'), { detail: 1 });
  rerender(actions(true));
  fireEvent.click(screen.getByRole('button'), { detail: 2 });
  expect([onSend.mock.calls.length, onStop.mock.calls.length]).toEqual([1, 0]);
  fireEvent.click(screen.getByRole('button'), { detail: 1 });
  expect(onStop).toHaveBeenCalledOnce();
});

it('draws what was heard, the newest at the end, and rests when nobody records', () => {
  vi.useFakeTimers();
  const { container, rerender } = render(<VoiceWaveform voice={{ status: 'recording', level: 0.2 }} />);
  const heights = () => [...container.querySelectorAll<HTMLElement>('span > span')].slice(-3).map(({ style }) => style.height);
  expect(heights()).toEqual(['3px', '3px', '3px']);
  act(() => vi.advanceTimersByTime(80));
  rerender(<VoiceWaveform voice={{ status: 'recording', level: 0.9 }} />);
  act(() => vi.advanceTimersByTime(80));
  expect(heights()).toEqual(['3px', '12px', '18px']);
  rerender(<VoiceWaveform voice={{ status: 'stopping', level: 0.9 }} />);
  act(() => vi.advanceTimersByTime(800));
  expect(heights()).toEqual(['3px', '12px', '18px']);
});
