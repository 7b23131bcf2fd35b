// @vitest-environment jsdom
import { fireEvent } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { followPresses } from './presses.ts';

const follower = { begin: vi.fn(() => true), move: vi.fn(), end: vi.fn() };
let stop: Disposer;

beforeEach(() => {
  vi.clearAllMocks();
  document.body.innerHTML = `
    <div id="glass">
      <button id="stop"><i id="icon"></i></button><a id="link" href="#"></a><button id="off" disabled></button><input id="field">
      <div popover="manual"><button id="card"></button></div>
    </div>`;
  stop = followPresses(element('glass'), follower);
});
afterEach(() => stop());

const element = (id: string) => document.getElementById(id) as HTMLElement;
const counts = () => [follower.begin, follower.move, follower.end].map(({ mock }) => mock.calls.length);
/** jsdom's pointer events have no pointer. */
const pointer = (type: string, target: EventTarget, init = {}) =>
  fireEvent(target as Element, Object.assign(new MouseEvent(type, { bubbles: true }), { pointerId: 1, isPrimary: true, ...init }));

it('follows one pointer until it lets go', () => {
  pointer('pointerdown', element('icon'));
  pointer('pointerdown', element('link'), { pointerId: 2 });
  pointer('pointermove', document, { pointerId: 2 });
  pointer('pointermove', document);
  pointer('pointerup', document, { pointerId: 2 });
  expect(counts()).toEqual([1, 1, 0]);
  pointer('pointerup', document);
  pointer('pointermove', document);
  expect(counts()).toEqual([1, 1, 1]);
});

it.each([
  ['stop', ' ', 1],
  ['link', 'Enter', 1],
  ['stop', 'a', 0],
  ['field', ' ', 0],
  ['card', ' ', 0],
])('with the focus on "%s", the key "%s" begins %d presses', (id, key, count) => {
  fireEvent.keyDown(element(id), { key });
  fireEvent.keyDown(element(id), { key, repeat: true });
  fireEvent.keyUp(document, { key: 'Tab' });
  expect(counts()).toEqual([count, 0, 0]);
  fireEvent.keyUp(document, { key });
  expect(counts()).toEqual([count, 0, count]);
});

it.each([
  ['the window loses the focus', () => fireEvent.blur(window)],
  ['the surface goes', () => stop()],
])('ends a press when %s', (_, interrupt) => {
  pointer('pointerdown', element('stop'));
  interrupt();
  expect(counts()).toEqual([1, 0, 1]);
});

it('hears nothing of what is disabled or only stands over the glass', () => {
  for (const id of ['off', 'card']) pointer('pointerdown', element(id));
  expect(counts()).toEqual([0, 0, 0]);
});
