// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { notify } from './notify.ts';
import { toastQueue } from './toast-queue.ts';
import { ZeluToaster } from './toaster.tsx';

// The tests look up the region by its translated name, so the translations must be started first.
startI18n();

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // jsdom has no ResizeObserver, and ToastItem creates one for each notice that it measures.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  render(<ZeluToaster />);
});
afterEach(() => {
  // Unmounts first, so that emptying the queue doesn't update a mounted toaster outside act.
  cleanup();
  notify.dismiss();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * The queue tells its listeners in a microtask. The async act waits for it, so the notices are on
 * the page when this resolves.
 */
const tell = (...notices: (() => unknown)[]) =>
  act(async () => {
    for (const notice of notices) notice();
  });
const click = (name: string) => act(async () => fireEvent.click(screen.getByRole('button', { name })));
const titles = () => toastQueue.getSnapshot().map(({ content }) => content.title);

it('closes a notice once its action has succeeded', async () => {
  // The first click fails and later ones succeed.
  const onClick = vi.fn().mockRejectedValueOnce(new Error('Offline')).mockResolvedValue(undefined);
  await tell(() => notify.error('Not saved', { action: { label: 'Retry', onClick } }));
  await click('Retry');
  expect(titles()).toEqual(['Not saved']);
  await click('Retry');
  expect([titles(), onClick.mock.calls.length]).toEqual([[], 2]);
});

it('leaves the notice that took the place of the one whose action has ended', async () => {
  // Holds the action open until the test calls finish, so that the notice can be replaced in
  // between.
  let finish = () => {};
  const onClick = () => new Promise<void>((resolve) => (finish = resolve));
  await tell(() => notify.error('Not sent', { id: 'send', action: { label: 'Retry', onClick } }));
  await click('Retry');
  await tell(() => notify.loading('Sending', { id: 'send' }));
  // The action succeeds, but the key "send" now holds other content, which closeIfUnchanged leaves
  // alone.
  await act(async () => finish());
  expect(titles()).toEqual(['Sending']);
});

it('closes a notice when the user comes back with the work done', async () => {
  // One answer for each return to the window: not done, failed, done. Only the last may close the
  // notice.
  const checkOnReturn = vi.fn().mockResolvedValueOnce(false).mockRejectedValueOnce(new Error('Unknown')).mockResolvedValue(true);
  await tell(() => notify.warning('No access', { action: { label: 'Settings', onClick: () => {}, checkOnReturn } }));
  await click('Settings');
  const left = [];
  for (let visit = 0; visit < 3; visit++) {
    await act(async () => fireEvent.focus(window));
    left.push(titles().length);
  }
  expect(left).toEqual([1, 1, 0]);
});

it('activates a notice as a whole, by pointer and keys, but not through its buttons', async () => {
  const onActivate = vi.fn().mockRejectedValue(new Error('Not now'));
  // The failing onActivate and keepOpen both keep the notice open, so that several attempts can be
  // made on the same one.
  await tell(() => notify.info('New routine', { onActivate, action: { label: 'Later', onClick: () => {}, keepOpen: true } }));
  await click('Later');
  expect(onActivate).not.toHaveBeenCalled();
  const notice = screen.getByText('New routine').closest('[data-zelu-toast]') as HTMLElement;
  expect(notice.getAttribute('role')).toBe('button');
  await act(async () => fireEvent.click(screen.getByText('New routine')));
  for (const key of ['Enter', ' ', 'a']) await act(async () => fireEvent.keyDown(notice, { key }));
  // The three calls are the click, Enter and the space bar; "a" does nothing.
  expect([onActivate.mock.calls.length, titles()]).toEqual([3, ['New routine']]);
});

it('spreads the stack out for pointer and focus until Escape, and keeps the rest out of reach', async () => {
  // Newest first, so "d" stands in front and "a" at place 3, the first one out of sight.
  await tell(...['a', 'b', 'c', 'd'].map((title) => () => notify.info(title)));
  const region = screen.getByRole('region', { name: 'Notifications' });
  const notices = () => [...region.querySelectorAll<HTMLElement>('[data-zelu-toast]')].map(({ tabIndex }) => tabIndex);
  // Collapsed, only the front notice can be reached with Tab.
  expect(notices()).toEqual([0, -1, -1, -1]);
  fireEvent.pointerEnter(region);
  // Expanded, places 0 to 2 can be reached, while place 3 stays out of the tab order.
  expect([notices(), region.dataset.expanded]).toEqual([[0, 0, 0, -1], 'true']);
  fireEvent.keyDown(region, { key: 'Escape' });
  // The pointer is still over the region here, so Escape has to outweigh it.
  expect(region.dataset.expanded).toBeUndefined();
});

it('collapses again when the notice that had the focus is gone', async () => {
  await tell(
    () => notify.info('a'),
    () => notify.info('b'),
  );
  const region = screen.getByRole('region', { name: 'Notifications' });
  // The first button belongs to the front notice "b", which has no action and therefore just its
  // close button.
  const dismiss = region.querySelector('button') as HTMLButtonElement;
  act(() => dismiss.focus());
  expect(region.dataset.expanded).toBe('true');
  await act(async () => dismiss.click());
  // The button keeps its notice expanded until the exit is over and the item is removed, so the
  // collapse has to be waited for.
  await vi.waitFor(() => expect([region.dataset.expanded, titles()]).toEqual([undefined, ['a']]));
});
