// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { prepareImages } from '../../../tests/support/pictures.ts';
import { announceAccountChange } from '../../store.ts';
import { ForeignImage } from './foreign-image.tsx';

const PICTURE = { ok: true, value: { data: new Uint8Array(1), contentType: 'image/png' } };
const fetchPicture = vi.fn(async (_: string): Promise<object> => PICTURE);
const onLoad = vi.fn();
let comeIntoView: () => void;
let made: number;

beforeEach(() => {
  made = 0;
  prepareImages();
  vi.stubGlobal('zelu', { external: { fetchPicture } });
  URL.createObjectURL = () => `blob:${++made}`;
  URL.revokeObjectURL = vi.fn();
  globalThis.IntersectionObserver = class {
    constructor(report: (entries: { isIntersecting: boolean }[]) => void) {
      comeIntoView = () => report([{ isIntersecting: true }]);
    }
    observe() {}
    disconnect() {}
  } as never;
});
afterEach(() => {
  cleanup();
  announceAccountChange();
  vi.clearAllMocks();
});

const source = () => document.querySelector('img')?.getAttribute('src');
const show = (url: string) => render(<ForeignImage url={url} alt="" onLoad={onLoad} />);

it.each(['data:image/png;base64,AAAA', 'a.png', '/a.png', `${location.origin}/a.png`])('shows %s as it is', (url) => {
  show(url);
  expect(source()).toBe(url);
});

it.each(['https://a.example/a.png', 'ht\ntps://a.example/a.png', 'HTTPS:\\\\a.example/a.png'])('has %j fetched', async (url) => {
  show(url);
  expect([source(), fetchPicture.mock.calls]).toEqual([null, []]);
  await act(async () => comeIntoView());
  expect([source(), fetchPicture.mock.calls]).toEqual(['blob:1', [['https://a.example/a.png']]]);
});

it('shows a picture at once that it has shown before, but not to the next user', async () => {
  show('https://a.example/a.png');
  await act(async () => comeIntoView());
  cleanup();
  show('https://a.example/a.png');
  expect([source(), fetchPicture.mock.calls.length]).toEqual(['blob:1', 1]);
  cleanup();
  announceAccountChange();
  show('https://a.example/a.png');
  expect(source()).toBeNull();
});

it('reports a picture that can not be had, and asks for it again with the next attempt', async () => {
  fetchPicture.mockResolvedValueOnce({ ok: false, reason: 'unavailable', message: '' });
  for (const expected of [null, 'blob:1']) {
    show('https://a.example/a.png');
    await act(async () => comeIntoView());
    expect(source()).toBe(expected);
    cleanup();
  }
  expect(onLoad.mock.calls).toEqual([[false]]);
});
