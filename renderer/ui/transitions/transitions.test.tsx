// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { CrossFade } from './cross-fade.tsx';
import { usePresence } from './presence.ts';
import { ScreenStack, useScreenActive } from './screen-stack.tsx';

let reducedMotion: boolean;

beforeEach(() => {
  reducedMotion = false;
  window.matchMedia = (() => ({ matches: reducedMotion })) as never;
  vi.useFakeTimers();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const pass = (milliseconds: number) => act(() => vi.advanceTimersByTime(milliseconds));
const FRAME = 16;

/** The end of a transition, which the page's engine would report. */
function endTransition(element: Element, propertyName: string) {
  const event = new Event('transitionend', { bubbles: true });
  fireEvent(element, Object.assign(event, { propertyName }));
}

describe('presence', () => {
  const show = (open: boolean) => renderHook((props) => usePresence(props.open, 'contentSwap'), { initialProps: { open } });
  const phase = ({ current }: ReturnType<typeof show>['result']) => (current.mounted ? current.state : 'gone');

  it('paints a layer once in its off look before it becomes visible', () => {
    const { result } = show(true);
    expect(phase(result)).toBe('entering');
    pass(FRAME);
    expect(phase(result)).toBe('visible');
  });

  it('keeps a layer through its leave, until its own transition or the cap ends it', () => {
    const { result, rerender } = show(true);
    const layer = document.createElement('div');
    pass(FRAME);
    rerender({ open: false });
    act(() => result.current.onTransitionEnd({ target: document.body, currentTarget: layer } as never));
    expect(phase(result)).toBe('leaving');
    act(() => result.current.onTransitionEnd({ target: layer, currentTarget: layer } as never));
    expect(phase(result)).toBe('gone');

    rerender({ open: true });
    rerender({ open: false });
    pass(259);
    expect(phase(result)).toBe('leaving');
    pass(1);
    expect(phase(result)).toBe('gone');
  });

  it('turns back when it is opened again while it leaves', () => {
    const { result, rerender } = show(true);
    rerender({ open: false });
    pass(200);
    rerender({ open: true });
    expect(phase(result)).toBe('entering');
    pass(1000);
    expect(phase(result)).toBe('visible');
  });

  it('leaves at once for a user who wants no motion', () => {
    const { result, rerender } = show(true);
    reducedMotion = true;
    rerender({ open: false });
    pass(0);
    expect(phase(result)).toBe('gone');
  });
});

const layers = (container: Element) =>
  [...container.querySelectorAll('[data-role]')].map(
    (layer) => `${layer.getAttribute('data-role')} ${layer.getAttribute('data-state') ?? '-'} ${layer.textContent}`,
  );

describe('cross-fade', () => {
  const phase = (key: string, text = key) => <CrossFade phaseKey={key}>{text}</CrossFade>;

  it('fades the last content out and the new one in', () => {
    const { container, rerender } = render(phase('loading', 'Wait'));
    rerender(phase('loading', 'Wait a little'));
    rerender(phase('ready'));
    expect(layers(container)).toEqual(['leave start Wait a little', 'enter start ready']);
    pass(2 * FRAME);
    expect(layers(container)).toEqual(['leave active Wait a little', 'enter active ready']);
    pass(260 - 2 * FRAME);
    expect(layers(container)).toEqual(['enter active ready']);
  });

  it('never draws more than one leaving layer, nor a phase twice', () => {
    const { container, rerender } = render(phase('a'));
    rerender(phase('b'));
    rerender(phase('a'));
    expect(layers(container)).toEqual(['leave start b', 'enter start a']);
    rerender(phase('c'));
    expect(layers(container)).toEqual(['leave start a', 'enter start c']);
  });

  it('swaps at once for a user who wants no motion', () => {
    reducedMotion = true;
    const { container, rerender } = render(phase('a'));
    rerender(phase('b'));
    expect(layers(container)).toEqual(['enter active b']);
  });
});

function Screen({ name }: { name: string }) {
  return `${name} ${useScreenActive() ? 'on' : 'off'}`;
}

describe('screen stack', () => {
  const stack = (keys: number[], transition: 'push' | 'pop' | 'none', currentKey = keys.at(-1) as number) => (
    <ScreenStack
      entries={keys.map((key) => ({ key, name: `screen ${key}` }))}
      currentKey={currentKey}
      transition={transition}
      renderScreen={({ name }) => <Screen name={name} />}
    />
  );

  it('draws a popped screen until its own transform or the backstop ends', () => {
    const { container, rerender } = render(stack([1], 'none'));
    rerender(stack([1, 2], 'push'));
    expect(layers(container)).toEqual(['leave - screen 1 off', 'enter start screen 2 on']);
    endTransition(container.querySelector('[data-role=leave]') as Element, 'opacity');
    expect(layers(container)[0]).toBe('leave - screen 1 off');
    endTransition(container.querySelector('[data-role=leave]') as Element, 'transform');
    expect(layers(container)[0]).toMatch('hidden - ');

    rerender(stack([1], 'pop'));
    pass(289);
    expect(layers(container)).toEqual(['enter active screen 1 on', 'leave - screen 2 off']);
    pass(1);
    expect(layers(container)).toEqual(['enter active screen 1 on']);
  });

  it('returns to where the user had scrolled, and starts new screens at the top', () => {
    const { container, rerender } = render(stack([1, 2], 'none'));
    const layer = (key: number) => container.querySelector(`[data-screen-key="${key}"]`) as HTMLElement;
    const scroll = (key: number, offset: number) => {
      layer(key).scrollTop = offset;
      fireEvent.scroll(layer(key));
    };
    scroll(2, 300);
    rerender(stack([1, 2, 3], 'none'));
    // The engine forgets the offset of what it doesn't display.
    scroll(2, 0);
    rerender(stack([1, 2], 'none'));
    expect(layer(2).scrollTop).toBe(300);
    rerender(stack([1], 'none'));
    rerender(stack([1, 2], 'none'));
    expect(layer(2).scrollTop).toBe(0);
  });
});
