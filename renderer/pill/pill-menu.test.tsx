// @vitest-environment jsdom
import { render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { FIRST_FLOATING_WINDOW_GROWTH } from '../../common/pill.ts';
import { PillMenu } from './pill-menu.tsx';

it('has room for a menu whose rows change while it is open', () => {
  let resize = () => {};
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(onResize: () => void) {
        resize = onResize;
      }
      observe() {}
      disconnect() {}
    },
  );
  const rect = vi.spyOn(Element.prototype, 'getBoundingClientRect');
  const stands = (left: number) => rect.mockReturnValue({ left, top: 88, right: 360, bottom: 124 } as DOMRect);
  const onPartChange = vi.fn();
  stands(199.6);
  const { unmount } = render(
    <PillMenu onPartChange={onPartChange} growth={FIRST_FLOATING_WINDOW_GROWTH}>
      Mute microphone
    </PillMenu>,
  );
  stands(180);
  resize();
  unmount();
  expect(onPartChange.mock.calls.map(([part]) => part?.width)).toEqual([160, 180, undefined]);
});
