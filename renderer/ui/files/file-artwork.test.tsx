// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import type { FileArtworkSource } from './artwork-kind.ts';
import { FileArtwork, FileIcon } from './file-artwork.tsx';
import { FileRow, type FileRowRecord } from './file-row.tsx';
import { FileThumbnailProvider } from './file-thumbnails.tsx';
import { FileTypeIcon, MediaArtwork } from './file-type-icon.tsx';
import { ImageFallback } from './image-fallback.tsx';

startI18n();
let size: [width: number, height: number] | undefined;

beforeEach(() => {
  size = undefined;
  // A picture is complete as soon as it has a size.
  vi.spyOn(HTMLImageElement.prototype, 'complete', 'get').mockImplementation(() => size !== undefined);
  vi.spyOn(HTMLImageElement.prototype, 'naturalWidth', 'get').mockImplementation(() => size?.[0] ?? 0);
  vi.spyOn(HTMLImageElement.prototype, 'naturalHeight', 'get').mockImplementation(() => size?.[1] ?? 0);
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const kind = () => document.querySelector('[data-kind]')?.getAttribute('data-kind');
const card = () => ({ ...document.querySelector<HTMLElement>('[data-shape]')?.dataset });
const image = () => document.querySelector('img') as HTMLImageElement;

it('shows a picture once its shape is known, and starts over with another', () => {
  const { rerender } = render(<MediaArtwork url="blob:a" />);
  expect(card()).toEqual({ shape: 'portrait', measuring: 'true' });
  size = [1200, 800];
  fireEvent.load(image());
  expect(card()).toEqual({ shape: 'landscape' });
  size = undefined;
  rerender(<MediaArtwork url="blob:b" />);
  expect(card()).toEqual({ shape: 'portrait', measuring: 'true' });
  size = [800, 800];
  fireEvent.load(image());
  expect(card()).toEqual({ shape: 'portrait' });
});

it('measures a picture that was complete before anybody heard of it', () => {
  size = [1200, 800];
  render(<FileTypeIcon kind="image" imageUrl=" https://a.example/a.png " />);
  expect([card(), kind()]).toEqual([{ shape: 'landscape' }, 'image']);
  cleanup();
  size = [0, 0];
  render(<FileTypeIcon kind="video" imageUrl="blob:broken" />);
  expect([card(), kind()]).toEqual([{}, 'backup']);
});

it('gives up a failed picture, but tries the next', () => {
  const { rerender } = render(<FileTypeIcon kind="image" imageUrl="blob:a" />);
  fireEvent.error(image());
  expect([image(), kind()]).toEqual([null, 'image']);
  rerender(<FileTypeIcon kind="image" imageUrl="blob:b" />);
  expect(image().getAttribute('src')).toBe('blob:b');
});

it.each(['javascript:alert(1)', '//tracker.example/a.png', 'file:///etc/hostname'])('never asks for %s', (imageUrl) => {
  render(<FileTypeIcon kind="image" imageUrl={imageUrl} />);
  expect(image()).toBeNull();
});

const photo: FileArtworkSource = { title: 'a.png', previewKind: 'image', resourceId: 'r' };

it('fetches a picture where the server has none ready', async () => {
  URL.revokeObjectURL = vi.fn();
  let answer = (_: string) => {};
  const fetch = vi.fn(
    () =>
      new Promise<string>((resolve) => {
        answer = resolve;
      }),
  );
  const draw = (file: FileArtworkSource) => (
    <FileThumbnailProvider loadScreenshotUrl={fetch}>
      <FileArtwork file={file} />
    </FileThumbnailProvider>
  );
  const { rerender } = render(draw(photo));
  expect(kind()).toBe('loading');
  await act(async () => answer('blob:r'));
  expect(image().getAttribute('src')).toBe('blob:r');
  for (const other of [{ thumbnailUrl: 'https://a.example/a.png' }, { previewKind: 'pdf', title: 'a.pdf', resourceId: 'p' }] as const) {
    rerender(draw({ ...photo, ...other }));
  }
  expect(fetch.mock.calls).toEqual([['r', 'large']]);
  cleanup();
  render(<FileArtwork file={photo} />);
  expect(kind()).toBe('image');
});

it.each([
  [80, '1'],
  [{ width: 120, height: 36 }, '0.75'],
])('scales the drawing in a box of %o', (box, scale) => {
  const { container } = render(<FileIcon kind="webpage" size={box} />);
  expect((container.firstChild as HTMLElement).style.getPropertyValue('--file-icon-scale')).toBe(scale);
});

it('keeps a press on "Retry" from the card around the picture', () => {
  const [onRetry, onHost] = [vi.fn(), vi.fn()];
  render(
    // biome-ignore lint/a11y/noStaticElementInteractions: stands for any host
    <div onClick={onHost} onKeyDown={onHost}>
      <ImageFallback variant="preview" onRetry={onRetry} />
    </div>,
  );
  fireEvent.keyDown(screen.getByRole('button'), { key: 'Enter' });
  fireEvent.click(screen.getByRole('button'));
  expect([onRetry.mock.calls.length, onHost.mock.calls.length]).toEqual([1, 0]);
});

const sheet: FileRowRecord = { title: 'Budget', previewKind: 'sheet' };

it.each<[string, Partial<FileRowRecord>, object, string]>([
  ['time and type', { time: '2 h ago', typeLabel: 'PDF' }, {}, 'Budget2 h agoPDF'],
  ['no type where it is hidden', { time: '2 h ago', typeLabel: 'PDF' }, { hideType: true }, 'Budget2 h ago'],
  ['only that it is deleted', { deleted: true, statusLabel: 'Shared', versionCount: 1 }, {}, 'BudgetDeleted'],
  ['its version', { summary: 'Q3', statusLabel: 'Shared', versionCount: 3 }, { appearance: 'card' }, 'BudgetQ3Sharedv3'],
  ['no summary while it is made', { summary: 'Q3' }, { processing: true }, 'Budget'],
])('tells of a file %s', (_, fields, props, text) => {
  render(<FileRow file={{ ...sheet, ...fields }} {...props} />);
  expect(screen.getByRole('button').textContent).toBe(text);
});

it('is one button, which opens the file or can not be pressed', () => {
  const onOpen = vi.fn();
  const { rerender } = render(<FileRow file={sheet} appearance="card" processing onOpen={onOpen} />);
  const row = screen.getByRole('button');
  fireEvent.click(row);
  expect([onOpen.mock.calls, row.getAttribute('aria-busy')]).toEqual([[[sheet]], 'true']);
  rerender(<FileRow file={sheet} appearance="card" />);
  expect(screen.getByRole('button').hasAttribute('disabled')).toBe(true);
});
