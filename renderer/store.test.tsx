// @vitest-environment jsdom
import { act, render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { Store, useStore } from './store.ts';

function Reader({ store, onDraw }: { store: Store<readonly string[]>; onDraw: () => void }) {
  onDraw();
  return useStore(store).join();
}

it('draws its readers again with each change, and only then', () => {
  const store = new Store<readonly string[]>(['a']);
  const onDraw = vi.fn();
  const { container, unmount } = render(<Reader store={store} onDraw={onDraw} />);
  act(() => store.set(['a', 'b']));
  act(() => store.set(store.getSnapshot()));
  expect([container.textContent, onDraw.mock.calls.length]).toEqual(['a,b', 2]);
  unmount();
  store.set([]);
  expect(onDraw).toHaveBeenCalledTimes(2);
});
