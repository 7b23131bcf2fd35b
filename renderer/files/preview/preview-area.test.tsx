// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ComponentProps } from 'react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { FILE_PREVIEW_SIZE_MESSAGE } from '../../../common/document-preview.ts';
import type { TableSheet } from '../../../common/documents/content.ts';
import { loadMarkdownRenderer } from '../../content/markdown/markdown.tsx';
import { startI18n } from '../../i18n/language.ts';
import { notify } from '../../ui/notices/notify.ts';
import { FilePreviewReadyProvider } from '../../ui/workspace/file-preview-ready.tsx';
import type { AudioState, MediaState } from '../file-controls.ts';
import type { FilePreview } from '../file-view.ts';
import { documentPreviewHeight } from './frames.tsx';
import type { FileMediaContent } from './media-content.ts';
import { FilePreviewArea } from './preview-area.tsx';
import { MARKDOWN_RENDER_MAX_CHARS } from './text-content.tsx';

startI18n();
const play = vi.fn<() => Promise<void>>();
const onReady = vi.fn();

beforeAll(async () => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  HTMLMediaElement.prototype.play = play;
  await loadMarkdownRenderer();
});
beforeEach(() => {
  play.mockResolvedValue();
  vi.useFakeTimers();
});
afterEach(() => {
  cleanup();
  vi.clearAllMocks();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const empty: FilePreview = { mode: 'sheet', modeLabel: 'Sheet', renderable: false, highlights: [] };
const media = { resourceId: 'r1', kind: 'text', revisionKey: '1', autoLoad: true } as const;
const resource = { resourceId: 'r1', fileName: 'Talk.mp3', canEditText: false, canPreviewAudio: true };

const area = (props: Partial<ComponentProps<typeof FilePreviewArea>>) => (
  <FilePreviewReadyProvider onReady={onReady}>
    <FilePreviewArea preview={empty} {...props} />
  </FilePreviewReadyProvider>
);
const draw = (props: Partial<ComponentProps<typeof FilePreviewArea>>) => {
  const { rerender } = render(area(props));
  return (next: Partial<ComponentProps<typeof FilePreviewArea>>) => rerender(area(next));
};
const showing = (content: FileMediaContent) => ({ preview: { ...empty, media }, media: { state: { status: 'ready', content } as const } });
const markdown = (text: string, truncated = false) => showing({ kind: 'text', format: 'markdown', text, truncated });
const frames = () => act(() => vi.advanceTimersByTime(1000));

it('keeps the height of a document while it is read again', () => {
  const document = (url: string) => {
    const { preview, media: controls } = showing({ kind: 'html', url });
    return { preview: { ...preview, media: { ...media, kind: 'docx' as const } }, media: controls };
  };
  const frame = () => screen.getByTitle<HTMLIFrameElement>('Sheet');
  const redraw = draw(document('about:blank#1'));
  const data = { type: FILE_PREVIEW_SIZE_MESSAGE, height: 812.2, width: 1 };
  act(() => void dispatchEvent(new MessageEvent('message', { origin: 'null', source: frame().contentWindow, data })));
  const first = frame();
  redraw(document('about:blank#2'));
  expect([frame() === first, frame().style.height]).toEqual([false, '813px']);
});

it.each([
  [{ height: 812.2, width: 701 }, 813],
  [{ height: 812, width: 702 }, null],
  [{ height: 0, width: 700 }, null],
  [{ height: Number.NaN, width: 700 }, null],
  [{ height: 10_000_001, width: 700 }, null],
  [{ height: 10 }, null],
])('takes %j of a frame 700 wide as the height %s', (size, height) => {
  expect(documentPreviewHeight({ type: 'zelu:file-preview-size', ...size }, 700)).toBe(height);
  expect(documentPreviewHeight(size, 700)).toBeNull();
});

it('says why there is no preview, and is never ready then', () => {
  const redraw = draw({ preview: { ...empty, highlights: [{ id: '1', text: 'The budget holds' }] } });
  expect(screen.getByRole('heading', { name: 'Sheet preview' })).toBeTruthy();
  expect(screen.getByText("Inline preview for this file type isn't available on desktop yet.")).toBeTruthy();
  expect(screen.getByText('The budget holds')).toBeTruthy();
  redraw({ preview: { ...empty, mode: 'unavailable' } });
  expect(screen.getByText('No preview was returned for this file.')).toBeTruthy();
  frames();
  expect(onReady).not.toHaveBeenCalled();
});

it('leads from the question for a large file to its contents', () => {
  const onLoad = vi.fn();
  const withState = (state: MediaState) => ({ preview: { ...empty, media }, media: { state, onLoad } });
  const redraw = draw(withState({ status: 'idle' }));
  fireEvent.click(screen.getByRole('button', { name: 'Load preview' }));
  expect(onLoad).toHaveBeenCalledOnce();
  redraw(withState({ status: 'error', message: 'It is gone' }));
  expect(screen.getByText('It is gone')).toBeTruthy();
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  expect(onLoad).toHaveBeenCalledTimes(2);
  redraw(withState({ status: 'loading' }));
  frames();
  expect(onReady).not.toHaveBeenCalled();
  redraw(withState({ status: 'ready', content: { kind: 'text', format: 'plain', text: 'Here it is', truncated: false } }));
  frames();
  expect(onReady).toHaveBeenCalledOnce();
});

it('offers a file for download that it can’t show, and to read it again only where that may help', () => {
  const onDownload = vi.fn();
  const controls = { resource, onDownload, preview: { ...empty, media: { ...media, kind: 'video' as const } } };
  const withState = (state: MediaState) => ({ ...controls, media: { state, onLoad: vi.fn() } });
  const offered = () => screen.getAllByRole('button').map(({ textContent }) => textContent);
  const redraw = draw(withState({ status: 'error', message: 'It is too large. Download it' }));
  expect(offered()).toEqual(['Retry', 'Download']);
  redraw(withState({ status: 'ready', content: { kind: 'video', url: 'blob:film' } }));
  fireEvent.error(screen.getByLabelText('Sheet'));
  expect(offered()).toEqual(['Download']);
  fireEvent.click(screen.getByRole('button'));
  expect(onDownload).toHaveBeenCalledWith(resource);
});

it('shows Markdown as it is read or written, and each file as it is read first', () => {
  const redraw = draw(markdown('# One'));
  fireEvent.click(screen.getByRole('button', { name: 'Source' }));
  expect(screen.getByText('# One')).toBeTruthy();
  redraw(markdown('# Two'));
  expect(screen.getByRole('heading', { name: 'Two' })).toBeTruthy();
  redraw({ ...markdown('# Two'), sourceView: true });
  expect(screen.getByText('# Two')).toBeTruthy();
  expect(screen.queryByRole('button', { name: 'Source' })).toBeNull();
  redraw(markdown(`# ${'a'.repeat(MARKDOWN_RENDER_MAX_CHARS - 1)}`));
  expect(screen.queryByRole('button', { name: 'Source' })).toBeNull();
  expect(screen.queryByRole('heading')).toBeNull();
});

it('lets a file open what the user has, but not speak or act for them', () => {
  draw(
    markdown(
      '[Topic](zelu://topic/t1) [Recap](zelu://listening/recap?listening_chat_id=7) ' +
        '[Send](zelu://action/message?text=hi) [Press](zelu://action/card?chat_id=1&card_id=2&button=ok) [Done](zelu://action/task-done?id=3)',
    ),
  );
  expect(screen.getAllByRole('link').map(({ textContent }) => textContent)).toEqual(['Topic', 'Recap']);
});

const sheet = (name: string, rows: string[][], more: Partial<TableSheet> = {}): TableSheet => ({
  name,
  rows,
  totalRows: rows.length,
  truncated: false,
  ...more,
});
const table = (...sheets: TableSheet[]) => showing({ kind: 'table', sheets });

it('shows the sheets of a table one at a time, and the first of another table first', () => {
  const redraw = draw(table(sheet('Costs', [['Rent']]), sheet('People', [['Ana'], ['Ben']])));
  expect(screen.getByRole('columnheader', { name: 'Rent' })).toBeTruthy();
  fireEvent.click(screen.getByRole('tab', { name: 'People' }));
  expect(screen.getByRole('cell', { name: 'Ben' })).toBeTruthy();
  redraw(table(sheet('New', []), sheet('Other', [['x']])));
  expect(screen.getByText('This sheet is empty.')).toBeTruthy();
  redraw(table(sheet('Only', [['x']])));
  expect(screen.queryByRole('tab')).toBeNull();
  expect(screen.queryByText(/^Showing/)).toBeNull();
});

it.each([
  ['of which cells were cut', { truncated: true }, 'Showing the first 1 of 1 rows.'],
  ['with more rows than were read', { totalRows: 900 }, 'Showing the first 1 of 899 rows.'],
])('says of a sheet %s how much it shows', (_, more, text) => {
  draw(table(sheet('Long', [['Head'], ['Row']], more)));
  expect(screen.getByText(text)).toBeTruthy();
});

it('plays a recording that was asked for before its sound was there', async () => {
  const onLoad = vi.fn();
  const withState = (state: AudioState | null, busy: 'audio' | 'download' | null = null) => ({
    resource,
    busy,
    audio: { state, onLoad },
  });
  const redraw = draw(withState(null, 'download'));
  const button = () => screen.getByRole<HTMLButtonElement>('button');
  expect(button().disabled).toBe(true);
  redraw(withState(null));
  fireEvent.click(button());
  expect(onLoad).toHaveBeenCalledWith(resource);
  redraw(withState({ status: 'loading' }, 'audio'));
  expect(button().getAttribute('aria-label')).toBe('Loading...');
  redraw(withState({ status: 'ready', url: 'blob:sound' }));
  const audio = document.querySelector('audio') as HTMLAudioElement;
  Object.defineProperty(audio, 'duration', { value: Number.POSITIVE_INFINITY, writable: true });
  fireEvent.loadedMetadata(audio);
  expect(play).toHaveBeenCalledOnce();
  expect(screen.getByText('00:00 / —:—')).toBeTruthy();
  expect(screen.getByRole<HTMLInputElement>('slider').disabled).toBe(true);
  Object.assign(audio, { duration: 65.4 });
  fireEvent.durationChange(audio);
  fireEvent.playing(audio);
  expect(button().getAttribute('aria-label')).toBe('Pause');
  expect(screen.getByRole('slider').getAttribute('aria-valuetext')).toBe('00:00 / 01:05');
});

it('tells each failure of a recording once', async () => {
  const error = vi.spyOn(notify, 'error');
  const dismiss = vi.spyOn(notify, 'dismiss');
  const failed = { status: 'error', message: 'gone' } as const;
  const withState = (state: AudioState | null) => ({ resource, audio: { state, onLoad: vi.fn() } });
  const redraw = draw(withState(failed));
  redraw(withState(failed));
  expect(error).toHaveBeenCalledOnce();
  redraw(withState({ status: 'ready', url: 'blob:sound' }));
  expect(dismiss).toHaveBeenCalledWith('file-audio-error:r1');
  play.mockRejectedValue(new DOMException('no', 'NotSupportedError'));
  await act(async () => fireEvent.click(screen.getByRole('button')));
  expect(error).toHaveBeenCalledTimes(2);
  expect(screen.getByRole('button').getAttribute('aria-label')).toBe('Retry');
});
