// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { useListeningScrollFade } from './scroll-fade.ts';

// The distance left is 1000 - 100 - scrollTop: 899 leaves 1 px, which is tolerated, 898 leaves 2.
// A held list counts at 0 too.
it.each([
  [899, false, 'true'],
  [898, false, 'false'],
  [0, true, 'true'],
])('marks a list of 1000 px that stands at %i px, held: %s', (scrollTop, isHeld, atBottom) => {
  const list = document.createElement('div');
  // jsdom lays nothing out, so the sizes are defined by hand.
  for (const [name, value] of Object.entries({ scrollHeight: 1000, clientHeight: 100 })) Object.defineProperty(list, name, { value });
  renderHook(() => useListeningScrollFade({ current: list }, 'list', isHeld));
  list.scrollTop = scrollTop;
  list.dispatchEvent(new Event('scroll'));
  expect(list.dataset.atBottom).toBe(atBottom);
});
