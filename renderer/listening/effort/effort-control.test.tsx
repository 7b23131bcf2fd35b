// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import type { ListeningEffortContent } from './effort-content.ts';
import { ListeningEffortControl } from './effort-control.tsx';

const content = (selectedIndex: number, syncNonce = 0): ListeningEffortContent => ({
  levels: ['silent', 'light', 'balanced', 'active'].map((id) => ({ id, title: `${id} mode`, triggerLabel: id, summary: `${id}.` })),
  selectedIndex,
  defaultIndex: 2,
  models: ['quick', 'thorough'].map((id) => ({ id, name: id, costTierLabel: '', selected: id === 'quick' })),
  modelName: 'quick',
  syncNonce,
});
const events = { onSelectLevel: vi.fn(), onSelectModel: vi.fn(), onOpenChange: vi.fn() };
let frames: Map<number, FrameRequestCallback>;

beforeAll(startI18n);
beforeEach(() => {
  vi.clearAllMocks();
  frames = new Map();
  let last = 0;
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  vi.stubGlobal('matchMedia', () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  vi.stubGlobal('requestAnimationFrame', (callback: FrameRequestCallback) => frames.set(++last, callback) && last);
  vi.stubGlobal('cancelAnimationFrame', (id: number) => frames.delete(id));
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(268);
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

function show(selectedIndex = 2, more: object = {}) {
  const control = (props: object) => (
    <ListeningEffortControl
      content={content(selectedIndex)}
      disabled={false}
      triggerActivation="pointerDown"
      {...events}
      {...more}
      {...props}
    />
  );
  const { rerender } = render(control({}));
  return (props: object) => rerender(control(props));
}
const trigger = () => screen.getByRole('button', { name: /^AI Effort/ });
const slider = () => screen.getByRole('slider');
const title = () => screen.getByRole('dialog').querySelector('h2')?.textContent;
const press = (x: number) => fireEvent(slider(), pointer('pointerdown', x));
const pointer = (type: string, x: number) =>
  Object.assign(new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x, button: 0 }), { pointerId: 1 });
const move = (type: string, x: number) => act(() => void window.dispatchEvent(pointer(type, x)));

it('opens on the press or by a key, and closes when it is disabled', () => {
  const change = show();
  fireEvent(trigger(), pointer('pointerdown', 0));
  fireEvent.click(trigger(), { detail: 1 });
  expect(trigger().getAttribute('aria-expanded')).toBe('true');
  change({ disabled: true });
  expect(trigger().getAttribute('aria-expanded')).toBe('false');
  change({});
  expect(trigger().getAttribute('aria-expanded')).toBe('false');
  fireEvent.click(trigger(), { detail: 0 });
  expect(events.onOpenChange.mock.calls).toEqual([[true], [false], [true]]);
  expect(document.activeElement).toBe(slider());
  change({ content: undefined });
  expect(trigger()).toHaveProperty('disabled', true);
  expect(events.onOpenChange).toHaveBeenLastCalledWith(false);
});

/** The steps stand at 13, 94, 174 and 255. */
it.each([
  ['a press beside the knob that is nearest to it', [195], 'balanced mode', []],
  ['a press near another step', [250], 'active mode', [3]],
  ['a short pull', [174, 238], 'balanced mode', []],
  ['a long pull', [174, 107], 'light mode', [1]],
  ['a pull there and back', [174, 20, 174], 'balanced mode', []],
])('after %s shows the step under the knob, and chooses it on release', (_, places, shown, chosen) => {
  show();
  fireEvent.click(trigger(), { detail: 0 });
  const [start = 0, ...others] = places;
  press(start);
  for (const place of others) move('pointermove', place);
  expect([title(), trigger().getAttribute('aria-label')]).toEqual([shown, 'AI Effort: quick balanced']);
  expect(events.onSelectLevel).not.toHaveBeenCalled();
  move('pointerup', places.at(-1) ?? start);
  expect(events.onSelectLevel.mock.calls.flat()).toEqual(chosen);
});

it.each(['pointercancel', 'blur'])('goes back to where it began on %s', (type) => {
  show();
  fireEvent.click(trigger(), { detail: 0 });
  press(20);
  expect(title()).toBe('silent mode');
  move(type, 20);
  move('pointerup', 20);
  expect([title(), events.onSelectLevel.mock.calls]).toEqual(['balanced mode', []]);
});

it('goes by keys, and back when the choice was refused', () => {
  const change = show();
  fireEvent.click(trigger(), { detail: 0 });
  const filled = () => slider().querySelectorAll('[data-filled]').length;
  for (const key of ['End', 'ArrowRight', 'a']) fireEvent.keyDown(slider(), { key });
  expect([events.onSelectLevel.mock.calls, filled()]).toEqual([[[3]], 4]);
  change({ content: content(2, 1) });
  expect(filled()).toBe(3);
});

it('resets the level, which is disabled where that changes nothing', () => {
  const change = show(3);
  fireEvent.click(trigger(), { detail: 0 });
  const reset = () => screen.getByRole('button', { name: 'Reset AI Effort' });
  fireEvent.click(reset());
  expect([events.onSelectLevel.mock.calls, document.activeElement]).toEqual([[[2]], slider()]);
  change({ content: content(2) });
  expect(reset()).toHaveProperty('disabled', true);
});

it('takes the keyboard in, and back to its button at either end', () => {
  show();
  fireEvent.click(trigger(), { detail: 0 });
  expect(document.activeElement).toBe(slider());
  for (const [from, shiftKey] of [
    [slider, false],
    [() => screen.getByRole('button', { name: /^Model/ }), true],
  ] as const) {
    fireEvent.keyDown(from(), { key: 'Tab', shiftKey });
    expect([document.activeElement, trigger().getAttribute('aria-expanded')]).toEqual([trigger(), 'false']);
    fireEvent.click(trigger(), { detail: 0 });
    from().focus();
  }
});
