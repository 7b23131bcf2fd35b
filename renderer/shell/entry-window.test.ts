// @vitest-environment jsdom
import { act, renderHook, waitFor } from '@testing-library/react';
import { useLayoutEffect } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LOGIN_WINDOW_SIZE } from '../../common/entry-window.ts';
import { notify } from '../ui/notices/notify.ts';
import { type EntryWindowRequest, useEntryWindow } from './entry-window.ts';

vi.mock('react-i18next', () => ({ useTranslation: () => ({ t: (key: string) => key }) }));

const needsEntryWindowResize = vi.fn<(size: unknown) => Promise<boolean>>();
const setEntryWindowSize = vi.fn<(size: unknown) => Promise<void>>();
beforeEach(() => {
  needsEntryWindowResize.mockResolvedValue(false);
  setEntryWindowSize.mockResolvedValue();
  vi.stubGlobal('zelu', { window: { needsEntryWindowResize, setEntryWindowSize } });
});
afterEach(() => {
  vi.resetAllMocks();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** Waits as long as a busy machine needs. */
const eventually = (check: () => void) => waitFor(check, { timeout: 10_000 });

function start(first: EntryWindowRequest) {
  const seen: string[] = [];
  const { result, rerender } = renderHook(
    (request: EntryWindowRequest) => {
      const state = useEntryWindow(request);
      useLayoutEffect(() => void seen.push(`${state.ready ? 'ready' : 'covered'}${state.showLogo ? ' with mark' : ''}`));
      return state;
    },
    { initialProps: first },
  );
  return { result, rerender, seen: () => seen.filter((view, index) => view !== seen[index - 1]) };
}

it('sizes the window behind the splash, which shows its mark only until the first face', async () => {
  const { result, rerender, seen } = start('pending');
  expect(needsEntryWindowResize).not.toHaveBeenCalled();
  rerender(LOGIN_WINDOW_SIZE);
  await eventually(() => expect(result.current.ready).toBe(true));
  needsEntryWindowResize.mockResolvedValue(true);
  rerender('workspace');
  await eventually(() => expect(result.current.ready).toBe(true));
  expect(setEntryWindowSize.mock.calls).toEqual([[LOGIN_WINDOW_SIZE], [null]]);
  expect(seen()).toEqual(['covered with mark', 'ready with mark', 'covered', 'ready']);
});

it('shows the workspace at once in a window that was opened for it', async () => {
  const { seen } = start('workspace');
  await eventually(() => expect(setEntryWindowSize).toHaveBeenCalledWith(null));
  expect(seen()).toEqual(['ready with mark']);
});

it('covers the workspace while a window that still has the size of an entry face changes', async () => {
  vi.stubGlobal('innerWidth', LOGIN_WINDOW_SIZE.width);
  vi.stubGlobal('innerHeight', LOGIN_WINDOW_SIZE.height);
  vi.stubGlobal('screen', { availWidth: 1440, availHeight: 900 });
  needsEntryWindowResize.mockResolvedValue(true);
  const { result, seen } = start('workspace');
  await eventually(() => expect(result.current.ready).toBe(true));
  expect(seen()).toEqual(['covered with mark', 'covered', 'ready']);
});

it('fades the mark before the first change of size', async () => {
  needsEntryWindowResize.mockResolvedValue(true);
  const { result, seen } = start(LOGIN_WINDOW_SIZE);
  await eventually(() => expect(result.current.ready).toBe(true));
  expect(seen()).toEqual(['covered with mark', 'covered', 'ready']);
});

it('tells that the window has not followed, and tries again when the user asks for it', async () => {
  const error = vi.spyOn(notify, 'error');
  setEntryWindowSize.mockRejectedValueOnce(new Error('refused'));
  const { result } = start(LOGIN_WINDOW_SIZE);
  await eventually(() => expect(result.current).toMatchObject({ ready: false, resizeFailed: true }));
  const [message, options] = error.mock.calls[0] ?? [];
  expect(message).toBe('auth.error.windowResize');
  act(() => options?.action?.onClick());
  await eventually(() => expect(result.current).toMatchObject({ ready: true, resizeFailed: false }));
});
