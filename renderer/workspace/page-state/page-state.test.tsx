// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ZeluApiError } from '../../../common/server/errors.ts';
import { startI18n } from '../../i18n/language.ts';
import { notify } from '../../ui/notices/notify.ts';
import { resolveLoadStatus } from './load-status.ts';
import { usePageAppend } from './page-append.ts';
import { useSearchLoadingGate } from './search-loading-gate.ts';
import { ShareActionMenu } from './share-action-menu.tsx';
import { usePersistentState, WorkspaceViewStateProvider } from './view-state.tsx';

startI18n();
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

describe('resolveLoadStatus', () => {
  const refusal = new ZeluApiError({ code: 1, message: 'no', status: 500 });
  const state = { isLoading: false, data: undefined, error: undefined };

  it.each([
    ['ready', { ...state, isLoading: true, data: [], error: refusal }, {}],
    ['loading', { ...state, isLoading: true }, {}],
    ['error', { ...state, error: refusal }, {}],
    ['ready', { ...state, error: refusal }, { apiErrorIsEmpty: true }],
    ['error', { ...state, error: new TypeError('offline') }, { apiErrorIsEmpty: true }],
  ])('is %s for %j with %j', (status, query, options) => expect(resolveLoadStatus(true, query, options)).toBe(status));

  it('has the caller’s own word for a query that isn’t asked', () => {
    expect([resolveLoadStatus(false, state), resolveLoadStatus(false, state, { whenDisabled: 'unavailable' })]).toEqual([
      'ready',
      'unavailable',
    ]);
  });
});

describe('usePageAppend', () => {
  interface TestPage {
    readonly rows: string[];
    readonly next: string;
  }

  /** A list "a" whose first page ends at the cursor "1". */
  function setUp() {
    const fetches: { readonly cursor: string; readonly answer: (page: TestPage) => void; readonly fail: () => void }[] = [];
    const fetchPage = (cursor: string) =>
      new Promise<TestPage>((answer, fail) => fetches.push({ cursor, answer, fail: () => fail(new Error('offline')) }));
    const { result, rerender } = renderHook(
      ({ resetKey }) =>
        usePageAppend({
          resetKey,
          baseCursor: '1',
          fetchPage,
          rowsOf: ({ rows }) => rows,
          cursorOf: ({ next }) => next,
          rowKey: (row) => row.trim(),
        }),
      { initialProps: { resetKey: 'a' } },
    );
    return {
      fetches,
      show: (resetKey: string) => rerender({ resetKey }),
      list: () => result.current,
      do: (step: () => unknown) => act(async () => void step()),
    };
  }

  it('appends page after page, each row once', async () => {
    const { fetches, list, do: run } = setUp();
    await run(() => [list().loadMore(), list().loadMore()]);
    expect([fetches.length, list().loadingMore]).toEqual([1, true]);
    await run(() => fetches[0]?.answer({ rows: ['c', 'd', ' ', ' '], next: '2' }));
    await run(() => list().loadMore());
    await run(() => fetches[1]?.answer({ rows: ['d', 'e'], next: '' }));
    await run(() => list().updateRows((rows) => rows.filter((row) => row !== 'c')));
    await run(() => list().loadMore());
    expect([list().rows, list().hasMore, fetches.map(({ cursor }) => cursor)]).toEqual([['d', ' ', ' ', 'e'], false, ['1', '2']]);
  });

  it('keeps what is there when a page fails, and tries that page again', async () => {
    const { fetches, list, do: run } = setUp();
    await run(() => list().loadMore());
    await run(() => fetches[0]?.fail());
    expect([list().loadMoreError, list().hasMore, list().loadingMore]).toEqual([true, true, false]);
    await run(() => list().loadMore());
    expect([list().loadMoreError, fetches[1]?.cursor]).toEqual([false, '1']);
  });

  it.each<[string, (list: ReturnType<typeof setUp>) => void]>([
    ['another list', ({ show }) => show('b')],
    ['a reset', ({ list }) => act(() => list().reset())],
  ])('drops what comes late for %s', async (_, end) => {
    const list = setUp();
    await list.do(() => list.list().loadMore());
    end(list);
    await list.do(() => list.list().loadMore());
    await list.do(() => list.fetches[0]?.answer({ rows: ['late'], next: '9' }));
    expect([list.list().rows, list.list().loadingMore]).toEqual([[], true]);
    await list.do(() => list.fetches[1]?.answer({ rows: ['own'], next: '2' }));
    expect(list.list().rows).toEqual(['own']);
  });
});

function Page() {
  const [tab, setTab] = usePersistentState('tab', 'recent');
  return (
    <button type="button" onClick={() => [setTab('all'), setTab((last) => `${last}!`)]}>
      {tab}
    </button>
  );
}

it('remembers how a page was left for as long as the workspace stands', () => {
  const workspace = (account: number, page: ReactNode) => <WorkspaceViewStateProvider key={account}>{page}</WorkspaceViewStateProvider>;
  const { rerender, container } = render(workspace(1, <Page />));
  fireEvent.click(screen.getByText('recent'));
  const seen = [container.textContent];
  for (const [account, page] of [
    [1, null],
    [1, <Page key="" />],
    [2, <Page key="" />],
  ] as const) {
    rerender(workspace(account, page));
    seen.push(container.textContent);
  }
  expect(seen).toEqual(['all!', '', 'all!', 'recent']);
});

describe('useSearchLoadingGate', () => {
  it('holds from the first key until the list has answered for the last one', async () => {
    vi.useFakeTimers();
    const { result, rerender } = renderHook(useSearchLoadingGate, {
      initialProps: { query: '', debouncedQuery: '', isValidating: false, active: true },
    });
    const seen = [result.current];
    const steps = [
      ['a ', '', false],
      ['a ', 'a', false],
      ['a ', 'a', true],
      ['a ', 'a', false],
      ['ab', 'a', false],
      ['a', 'a', false],
    ] as const;
    for (const [index, [query, debouncedQuery, isValidating]] of steps.entries()) {
      rerender({ query, debouncedQuery, isValidating, active: true });
      // The list begins to read right after it was drawn for the new text.
      if (index !== 1) act(() => void vi.advanceTimersByTime(1));
      seen.push(result.current);
    }
    rerender({ query: 'b', debouncedQuery: 'a', isValidating: true, active: false });
    seen.push(result.current);
    vi.useRealTimers();
    expect(seen).toEqual([false, true, true, true, false, true, false, false]);
  });
});

describe('ShareActionMenu', () => {
  beforeEach(() => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    Element.prototype.scrollIntoView = () => {};
  });

  function setUp(writeText: (text: string) => Promise<void>) {
    vi.stubGlobal('zelu', { clipboard: { writeText } });
    const createLink = vi.fn(async () => 'https://example.com/s');
    const onResult = vi.fn();
    const [success, error] = [vi.spyOn(notify, 'success'), vi.spyOn(notify, 'error')];
    render(<ShareActionMenu createLink={createLink} onResult={onResult} />);
    const choose = async (name: string) => {
      fireEvent.keyDown(screen.getByRole('button', { name: 'Share' }), { key: 'Enter' });
      const item = await screen.findByRole('menuitem', { name });
      await act(async () => {
        fireEvent.click(item);
        fireEvent.click(item);
      });
    };
    return { createLink, onResult, success, error, choose };
  }

  it('copies one link, however quickly it is chosen again', async () => {
    const writeText = vi.fn(async () => {});
    const { createLink, onResult, success, choose } = setUp(writeText);
    await choose('Copy share link');
    expect([createLink, writeText, success].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 1]);
    expect([writeText.mock.calls, onResult.mock.calls]).toEqual([[['https://example.com/s']], [['copy_link', 'success']]]);
  });

  it('says when a link can’t be shared, and can be used again', async () => {
    const { createLink, onResult, error, choose } = setUp(() => Promise.reject(new Error('full')));
    await choose('Copy share link');
    await choose('Copy share link');
    expect([createLink.mock.calls.length, error.mock.calls.length, onResult.mock.lastCall]).toEqual([2, 2, ['copy_link', 'error']]);
  });
});
