// @vitest-environment jsdom
import { fireEvent } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { showTextHints } from './text-hints.ts';

afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

it('says nothing about what a pressed pointer is dragged over, until it comes again', () => {
  vi.useFakeTimers();
  HTMLElement.prototype.showPopover = () => {};
  document.body.innerHTML = '<p>A text</p><button data-tooltip="Ferries"></button>';
  const stop = showTextHints();
  const [text, button] = [...document.body.children] as [Element, Element];
  const hintAfter = (target: Element, buttons: number) => {
    fireEvent(target, new MouseEvent('pointermove', { buttons, bubbles: true }));
    vi.advanceTimersByTime(1000);
    return document.querySelector('.zelu-tooltip-content')?.textContent;
  };
  expect([hintAfter(button, 0), hintAfter(text, 0), hintAfter(button, 1), hintAfter(button, 0)]).toEqual([
    'Ferries',
    undefined,
    undefined,
    'Ferries',
  ]);
  // What was pressed itself needs no hint until the next visit.
  fireEvent.pointerDown(button);
  expect([hintAfter(button, 1), hintAfter(button, 0)]).toEqual([undefined, undefined]);
  stop();
});
