import { expect, test, vi } from 'vitest';
import { Toggle } from './toggle.ts';

const FRAME = 1 / 60;

/** Lets time pass, frame by frame. Answers when it is over. */
function play(toggle: Toggle, from: number, seconds: number): number {
  for (let time = from; time < from + seconds; time += FRAME) toggle.update(time);
  return from + seconds;
}

type Step = number | 'up' | 'cancel' | 'disable';

test.each<[string, boolean, Step[], boolean, boolean[]]>([
  ['A tap turns it', false, ['up'], true, [true]],
  ['A small drag away from the other end is a tap', false, [-30, 'up'], true, [true]],
  ['A drag to the other end turns it once', false, [30, 'up'], true, [true]],
  ['A drag there and back tells nothing', false, [30, 0, 'up'], false, []],
  ['A drag from on to off', true, [-30, 'up'], false, [false]],
  ['An interrupted tap changes nothing', false, ['cancel'], false, []],
  ['An interrupted drag goes back', false, [30, 'cancel'], false, []],
  ['Disabled while pressed', true, [-30, 'disable', 'up'], true, []],
])('%s', (_, on, steps, expected, told) => {
  const changed = vi.fn();
  const toggle = new Toggle(on, changed);
  toggle.pointerDown(0);
  for (const step of steps) {
    if (step === 'up') toggle.pointerUp(1);
    else if (step === 'cancel') toggle.cancel(1);
    else if (step === 'disable') toggle.setEnabled(false);
    else toggle.pointerMove(step);
  }
  expect(toggle.on).toBe(expected);
  expect(changed.mock.calls.flat()).toEqual(told);
  play(toggle, 1, 3);
  expect(toggle.settled).toBe(true);
  expect(toggle.centerSpring.value).toBe(toggle.endpoint(expected));
  expect(toggle.geometry()).toMatchObject({ active: false, restAlpha: 1, pair: 0, width: 37, height: 24 });
});

test('After a quick tap the knob still rises before it falls', () => {
  const toggle = new Toggle(false);
  toggle.pointerDown(0);
  toggle.update(0);
  toggle.pointerUp(0.05);
  play(toggle, 0, 0.2);
  expect(toggle.liftSpring.target).toBe(1);
  expect(toggle.geometry().liftProgress).toBeGreaterThan(0.8);
  toggle.update(0.23);
  expect(toggle.liftSpring.target).toBe(0);
});

test('The owner has the last word, also during a press', () => {
  const changed = vi.fn();
  const toggle = new Toggle(false, changed);
  toggle.pointerDown(0);
  toggle.setOn(true);
  toggle.pointerUp(1);
  expect(toggle.on).toBe(true);
  expect(changed).not.toHaveBeenCalled();
});

test('A long gap between two frames, and a pause, move it little', () => {
  const toggle = new Toggle(false);
  toggle.setOn(true);
  toggle.update(0);
  toggle.update(5);
  const { value } = toggle.centerSpring;
  expect(value).toBeLessThan(35);
  toggle.pause();
  toggle.update(9);
  expect(toggle.centerSpring.value).toBe(value);
});

test('The held knob is the glass of its theme', () => {
  const toggle = new Toggle(false);
  const held = { liftProgress: 1, height: 40 };
  expect(toggle.material(held)).toMatchObject({ innerRefractionAmount: -11.5, faceBlack: 0.1, ringShadowMask: 0 });
  toggle.scheme = 'dark';
  expect(toggle.material(held)).toMatchObject({ innerRefractionAmount: -6, innerRefractionHeight: 4, faceBlack: 0, keyFillOffset: -1 });
  expect(toggle.material({ liftProgress: 0, height: 24 })).toMatchObject({ faceOpacity: 0, ringShadowMask: 1, keyFillAmount: 0.4 });
});
