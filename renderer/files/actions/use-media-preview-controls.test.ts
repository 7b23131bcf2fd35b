import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { prepareImages } from '../../../tests/support/pictures.ts';
import type { MediaDescriptor } from '../file-view.ts';
import { MediaLoading } from './use-media-preview-controls.ts';

setupI18n();

const picture: MediaDescriptor = { resourceId: 'r', revisionKey: '1', kind: 'image', autoLoad: true };
const text: MediaDescriptor = { ...picture, kind: 'markdown' };

/** Each request waits until it is answered here. */
let requests: ((answer: object) => void)[];
let live: Set<string>;
let loading: MediaLoading;

beforeEach(() => {
  requests = [];
  live = new Set();
  loading = new MediaLoading();
  vi.stubGlobal('zelu', { resource: { readBytes: () => new Promise((resolve) => requests.push(resolve)) } });
  vi.stubGlobal('window', globalThis);
  prepareImages();
  vi.spyOn(URL, 'createObjectURL').mockImplementation(() => {
    const url = `blob:${requests.length}-${live.size}`;
    live.add(url);
    return url;
  });
  vi.spyOn(URL, 'revokeObjectURL').mockImplementation((url) => void live.delete(url));
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const status = () => loading.getSnapshot()?.status;
const answer = async (index: number, contents = 'text') => {
  requests[index]?.({ ok: true, value: { data: new TextEncoder().encode(contents), contentType: '' } });
  await vi.waitFor(() => expect(status()).not.toBe('loading'));
  await new Promise((resolve) => setTimeout(resolve));
};

it('keeps what is shown until there is something newer of the same file, and has one address at most', async () => {
  loading.follow(picture, 0);
  expect(status()).toBe('loading');
  await answer(0);
  const first = loading.getSnapshot();
  loading.follow({ ...picture }, 0);
  expect(requests).toHaveLength(1);

  loading.follow({ ...picture, revisionKey: '2' }, 0);
  expect([loading.getSnapshot(), live.size]).toEqual([first, 1]);
  await answer(1);
  expect(loading.getSnapshot()).not.toEqual(first);
  expect(live.size).toBe(1);

  loading.follow({ ...picture, revisionKey: '2' }, 1);
  expect([requests.length, status()]).toEqual([3, 'ready']);
  loading.follow({ ...picture, resourceId: 'other' }, 1);
  expect([status(), live.size]).toEqual(['loading', 0]);
});

it('shows that it loads again when the user asks for that', async () => {
  loading.follow(picture, 0);
  await answer(0);
  void loading.load();
  expect(status()).toBe('loading');
  await answer(1);
  expect([status(), live.size]).toEqual(['ready', 1]);
});

it('drops what comes too late', async () => {
  loading.follow(picture, 0);
  loading.follow({ ...picture, autoLoad: false }, 0);
  expect(status()).toBe('idle');
  await answer(0);
  expect([status(), live.size]).toEqual(['idle', 0]);
});

it('gives the room of a picture back while nobody sees it, and loads it again on return', async () => {
  loading.follow(picture, 0);
  await answer(0);
  loading.rest();
  expect([status(), live.size]).toEqual(['ready', 0]);
  loading.follow(picture, 0);
  expect(status()).toBe('ready');
  await answer(1);
  expect(live.size).toBe(1);
});

it('hands out the text that it has, as long as the file is the same', async () => {
  loading.follow(text, 0);
  expect(loading.getLoadedText('r', '1')).toBeUndefined();
  await answer(0, '# Plan');
  expect([loading.getLoadedText('r', '1'), loading.getLoadedText('r', '2'), loading.getLoadedText('s', '1')]).toEqual([
    '# Plan',
    undefined,
    undefined,
  ]);
  loading.rest();
  loading.follow(text, 0);
  expect(requests).toHaveLength(1);
  loading.follow({ ...text, revisionKey: '2' }, 0);
  expect(loading.getLoadedText('r', '1')).toBeUndefined();
  requests[1]?.({ ok: false, reason: 'rejected', message: 'status 6' });
  await vi.waitFor(() => expect(loading.getSnapshot()).toEqual({ status: 'error', message: "Couldn't load this file." }));
});
