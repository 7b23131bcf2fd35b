// @vitest-environment jsdom
import { act, cleanup, fireEvent, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ResourceImage, ResourceImageProvider, resourceIdFromUrl } from './resource-image.tsx';

it.each([
  ['/agent/resource/abc', 'abc'],
  ['/agent/resource/a%20b?size=2', 'a b'],
  ['/agent/resource/abc#top', 'abc'],
  ['/agent/resource/%2e%2e', '..'],
  ['/agent/resource/', null],
  ['/agent/resource/a/b', null],
  ['/agent/resource/%ZZ', null],
  ['https://a.example/agent/resource/abc', null],
])('finds in %s the resource %s', (url, id) => {
  expect(resourceIdFromUrl(url)).toBe(id);
});

let answers: Map<string, { resolve: (source: string) => void; reject: (failure: Error) => void }>;
const load = (id: string) => new Promise<string>((resolve, reject) => answers.set(id, { resolve, reject }));
const answer = (id: string) => act(async () => answers.get(id)!.resolve(`blob:${id}`));
const revoked = vi.fn();
const onLoad = vi.fn();
const image = () => document.querySelector('img')!;
const settle = (width: number) => {
  Object.defineProperty(image(), 'naturalWidth', { value: width, configurable: true });
  fireEvent.load(image());
};

const picture = (url: string) => (
  <ResourceImageProvider loadResourceImageUrl={load}>
    <ResourceImage url={url} alt="" onLoad={onLoad} />
  </ResourceImageProvider>
);

beforeEach(() => {
  answers = new Map();
  URL.revokeObjectURL = revoked;
});
afterEach(() => {
  cleanup();
  vi.clearAllMocks();
});

it('shows a stored picture once it has loaded, and releases it when it goes', async () => {
  const { unmount } = render(picture(' /agent/resource/abc '));
  await answer('abc');
  expect([image().src, image().dataset.loaded]).toEqual(['blob:abc', undefined]);
  settle(10);
  expect([image().dataset.loaded, onLoad.mock.calls]).toEqual(['', [[true]]]);
  unmount();
  expect(revoked.mock.calls).toEqual([['blob:abc']]);
});

it('releases a picture that arrives after its address has changed, and ignores a late failure', async () => {
  const { rerender, unmount } = render(picture('/agent/resource/late'));
  rerender(picture('/agent/resource/failing'));
  rerender(picture('/agent/resource/new'));
  await answer('late');
  await act(async () => answers.get('failing')!.reject(new Error('Gone')));
  expect([revoked.mock.calls, image().getAttribute('src'), onLoad.mock.calls]).toEqual([[['blob:late']], null, []]);
  await act(async () => answers.get('new')!.reject(new Error('Gone')));
  expect(onLoad.mock.calls).toEqual([[false]]);
  unmount();
  expect(revoked).toHaveBeenCalledOnce();
});

it.each(['/agent/resource/a/b', 'javascript:x', ''])('reports %j as failed and loads nothing', (url) => {
  render(picture(url));
  expect([image().getAttribute('src'), onLoad.mock.calls, answers.size]).toEqual([null, [[false]], 0]);
});

it('reports a stored picture as failed when nobody can load it', () => {
  render(<ResourceImage url="/agent/resource/abc" alt="" onLoad={onLoad} />);
  expect(onLoad.mock.calls).toEqual([[false]]);
});

it('hides a picture without width, or one that fails after it was seen', () => {
  render(picture('https://a.example/a.png'));
  for (const [event, expected] of [
    [() => settle(5), ''],
    [() => settle(0), undefined],
    [() => settle(5), ''],
    [() => fireEvent.error(image()), undefined],
  ] as const) {
    event();
    expect(image().dataset.loaded).toBe(expected);
  }
  expect(onLoad.mock.calls.flat()).toEqual([true, false, true, false]);
});
