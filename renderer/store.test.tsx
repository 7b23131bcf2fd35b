// @vitest-environment jsdom
import { act, render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { AccountStore, announceAccountChange, Store, useStore } from './store.ts';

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

it('forgets what was kept of the last user, and tells what comes late from what is the next one’s', () => {
  const drafts = new AccountStore<readonly string[]>([]);
  const isCurrent = drafts.isCurrent;
  drafts.set(['for Grace']);
  expect(isCurrent()).toBe(true);
  announceAccountChange();
  expect([drafts.getSnapshot(), isCurrent(), drafts.isCurrent()]).toEqual([[], false, true]);
});
