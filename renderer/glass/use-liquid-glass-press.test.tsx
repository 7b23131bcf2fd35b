// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LiquidGlass } from './liquid-glass.tsx';

const PRESS = { pointerId: 1, isPrimary: true, button: 0 };
const onClick = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  // jsdom has none.
  vi.stubGlobal('PointerEvent', PointerEventWithPointer);
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

class PointerEventWithPointer extends MouseEvent {
  readonly pointerId: number;
  readonly isPrimary: boolean;
  constructor(type: string, { pointerId = 0, isPrimary = false, ...init }: PointerEventInit = {}) {
    super(type, init);
    this.pointerId = pointerId;
    this.isPrimary = isPrimary;
  }
}

function show(interactive = true) {
  render(
    <LiquidGlass data-testid="glass" interactive={interactive}>
      <button type="button" onClick={onClick}>
        Stop
      </button>
      <button type="button" disabled>
        <i>Mute</i>
      </button>
      <span aria-disabled="true">Gone</span>
    </LiquidGlass>,
  );
  const wait = (time: number) => act(() => void vi.advanceTimersByTime(time));
  return { button: screen.getByText('Stop'), pressed: () => screen.getByTestId('glass').dataset.pressed, wait };
}

it('shows a quick click for as long as a press takes', () => {
  const { button, pressed, wait } = show();
  fireEvent.pointerDown(button, PRESS);
  fireEvent.pointerUp(button, PRESS);
  wait(100);
  expect(pressed()).toBe('true');
  wait(60);
  expect(pressed()).toBeUndefined();
});

it('shows a long press until the same pointer lets go', () => {
  const { button, pressed, wait } = show();
  fireEvent.pointerDown(button, PRESS);
  wait(1000);
  fireEvent.pointerUp(document, { ...PRESS, pointerId: 2 });
  expect(pressed()).toBe('true');
  fireEvent.pointerUp(document, PRESS);
  expect(pressed()).toBeUndefined();
});

it.each([
  ['the pointer is taken away', () => fireEvent.pointerCancel(document, PRESS)],
  ['the window loses the focus', () => fireEvent.blur(window)],
  ['it goes', cleanup],
])('ends at once when %s', (_, interrupt) => {
  const { button, pressed, wait } = show();
  const glass = screen.getByTestId('glass');
  fireEvent.pointerDown(button, PRESS);
  interrupt();
  expect(glass.dataset.pressed).toBeUndefined();
  if (glass.isConnected) {
    wait(1000);
    expect(pressed()).toBeUndefined();
  }
});

it.each<[string, string, PointerEventInit, boolean]>([
  ['a disabled button', 'Mute', PRESS, true],
  ['what is called disabled', 'Gone', PRESS, true],
  ['another mouse button', 'Stop', { ...PRESS, button: 2 }, true],
  ['a second finger', 'Stop', { ...PRESS, isPrimary: false }, true],
  ['glass that is only a ground', 'Stop', PRESS, false],
])('shows no press of %s', (_, name, press, interactive) => {
  const { pressed } = show(interactive);
  fireEvent.pointerDown(screen.getByText(name), press);
  expect(pressed()).toBeUndefined();
});
