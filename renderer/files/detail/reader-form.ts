import type { MediaControls } from '../file-controls.ts';
import type { InlineMedia } from '../file-preview.ts';
import type { FilePreview } from '../file-view.ts';

/** What form a preview takes on its page. */

type Layout = Pick<FilePreview, 'mode' | 'textFormat'> & { readonly media?: Pick<InlineMedia, 'kind'> };

const WIDE_MEDIA: readonly (string | undefined)[] = ['docx', 'code', 'slides', 'sheet', 'csv'];
const WIDE_MODES = ['html', 'pdf', 'sheet', 'video'];

/** Whether it may be wider than a column of text. */
const isWideFilePreview = ({ mode, textFormat, media }: Layout): boolean =>
  textFormat === 'code' || WIDE_MEDIA.includes(media?.kind) || WIDE_MODES.includes(mode);

/** Paper is as wide as a picture, and the words of slides are a text. */
export function readerForm(layout: Layout): 'picture' | 'text' | 'wide' {
  const kind = layout.media?.kind;
  if (layout.mode === 'image' || kind === 'docx') return 'picture';
  return isWideFilePreview(layout) && kind !== 'slides' ? 'wide' : 'text';
}

/** Whether it is a text that flows with its page. */
export const isDocumentPreview = (layout: Layout): boolean => layout.mode === 'text' && !isWideFilePreview(layout);

/** Whether it can also be shown as it is written, and be saved as a PDF. */
export function isMarkdownPreview({ renderable, text, textFormat }: FilePreview, { state }: Pick<MediaControls, 'state'>): boolean {
  if (renderable && text && textFormat === 'markdown') return true;
  return state?.status === 'ready' && state.content.kind === 'text' && state.content.format === 'markdown';
}
