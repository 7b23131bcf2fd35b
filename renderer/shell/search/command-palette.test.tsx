// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AuthStateProvider } from '../../server/auth-state.tsx';
import { clearZeluQueryCache } from '../../server/query-state.ts';
import { GlobalCommandPalette } from './command-palette.tsx';

const onClose = vi.fn();
const onOpenTarget = vi.fn();
const files = vi.fn();
const user = { id: 7, nickname: 'Ada', email: '' };

beforeEach(async () => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  Element.prototype.scrollIntoView = () => {};
  Element.prototype.scrollTo = () => {};
  const auth = { onStateChanged: () => () => {} };
  vi.stubGlobal('zelu', { config: { agentApiBaseUrl: 'http://agent/' }, auth, memoryFile: { list: files } });
  files.mockImplementation(async ({ query }) => ({
    ok: true,
    data: { files: ['a', 'b', 'c'].map((id) => ({ file_id: id, title: `${query} ${id}` })) },
  }));
  render(
    <AuthStateProvider initialAuthState={{ isValidating: false, isLoading: false, userinfo: user as never }} skipInitialRevalidate>
      <GlobalCommandPalette open activeRouteId="memory" onClose={onClose} onOpenTarget={onOpenTarget} />
    </AuthStateProvider>,
  );
  await pass(0);
});
afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
  vi.useRealTimers();
});

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const field = () => screen.getByRole('searchbox');
const titles = () => screen.queryAllByRole('option').map(({ textContent }) => textContent?.trim());
const selected = () => screen.getByRole('option', { selected: true }).textContent?.trim();
const press = (key: string, more = {}) => fireEvent.keyDown(field(), { key, ...more });
const point = (row: number, clientY: number) =>
  fireEvent(screen.getAllByRole('option')[row] as Element, new MouseEvent('pointermove', { bubbles: true, clientX: 9, clientY }));

it('shows nothing that was found for an earlier text', async () => {
  expect(titles()).toEqual(['a', 'b', 'c']);
  fireEvent.change(field(), { target: { value: 'people' } });
  expect(titles()).toEqual([expect.stringContaining('navigation.memory.people')]);
  await pass(200);
  expect(titles().slice(0, 3)).toEqual(['people a', 'people b', 'people c']);
  expect(files.mock.calls.map(([{ query }]) => query)).toEqual(['', 'people']);
});

it('leaves all keys of a composition to the input method', () => {
  press('Enter', { isComposing: true });
  press('ArrowDown', { keyCode: 229 });
  press('Escape', { isComposing: true });
  expect([onOpenTarget.mock.calls, onClose.mock.calls, selected()]).toEqual([[], [], 'a']);
  press('ArrowDown');
  press('Enter');
  expect(onOpenTarget).toHaveBeenCalledWith({ routeId: 'memory.file', fileId: 'b' });
  expect(onClose).toHaveBeenCalledOnce();
});

it('selects the row under a pointer that moves, not under one at rest', () => {
  point(2, 100);
  expect(selected()).toBe('a');
  point(2, 101);
  expect(selected()).toBe('c');
  press('ArrowUp');
  point(0, 101);
  expect(selected()).toBe('b');
});
