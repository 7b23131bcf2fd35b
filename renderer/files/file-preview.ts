import { documentKindOfType, fileTypeOf } from '../../common/file-types.ts';
import { isRecord } from '../../common/loose-values.ts';
import type { FilePreviewKind } from '../ui/files/artwork-kind.ts';

/** What of a file can be shown in place, and in which form. Kinds, extensions and types come as words in lower case, or empty. */

const PREVIEW_MODES = ['text', 'pdf', 'image', 'sheet', 'html', 'video'] as const;

/** "unknown" where the service names a mode that isn't known here, "unavailable" where it names none. */
export type FilePreviewMode = (typeof PREVIEW_MODES)[number] | 'unknown' | 'unavailable';

/** How the contents of a file are loaded and drawn. */
export type InlineMediaKind = 'image' | 'pdf' | 'html' | 'video' | 'markdown' | 'csv' | 'sheet' | 'docx' | 'slides' | 'code' | 'text';

export interface InlineMedia {
  readonly kind: InlineMediaKind;
  /** Only of code. */
  readonly codeLanguage?: string;
}

export interface InlineTextFormat {
  readonly format: 'markdown' | 'code' | 'plain';
  /** Only of code. */
  readonly codeLanguage?: string;
}

export interface ImageMetadata {
  readonly format: string;
  readonly width: number;
  readonly height: number;
}

/** Nothing unless all is known that the place of a picture needs. */
export function parseImageMetadata(value: unknown): ImageMetadata | undefined {
  if (!isRecord(value)) return undefined;
  const { format, width, height } = value;
  const isLength = (length: unknown): length is number => Number.isSafeInteger(length) && Number(length) > 0;
  if (typeof format !== 'string' || !format.trim() || !isLength(width) || !isLength(height)) return undefined;
  return { format: format.trim().toLowerCase(), width, height };
}

/** What is known of a preview before its file has been read, so that its place can have the right form. */
export interface FilePreviewLayout {
  readonly mode: FilePreviewMode;
  readonly media?: Pick<InlineMedia, 'kind'>;
  readonly imageMetadata?: ImageMetadata;
}

const MODES_OF_KINDS: Partial<Record<FilePreviewKind, FilePreviewMode>> = {
  pdf: 'pdf',
  image: 'image',
  sheet: 'sheet',
  html: 'html',
  video: 'video',
  text: 'text',
  note: 'text',
  markdown: 'text',
};

/** Sound and slides have none of their own. */
export function filePreviewMode(mode: string, kind: FilePreviewKind): FilePreviewMode {
  const named = mode.toLowerCase();
  const known = PREVIEW_MODES.find((each) => each === named);
  if (known) return known;
  if (named === 'markdown' || named === 'structured_page') return 'text';
  return MODES_OF_KINDS[kind] ?? (mode ? 'unknown' : 'unavailable');
}

/** Nothing here can read these. Some are made of letters, but not of those that were written. */
const CLOSED_EXTENSIONS = ['doc', 'ppt', 'key', 'rtf'];

/** Nothing for an extension that is none of program texts. */
export const fileCodeLanguage = (extension: string): string | undefined => fileTypeOf(extension)?.language;

function mediaOfExtension(extension: string): InlineMedia | undefined {
  const type = fileTypeOf(extension);
  const document = type && documentKindOfType(type);
  if (document) return { kind: document };
  if (type?.kind === 'sheet') return { kind: 'csv' };
  if (type?.kind === 'markdown') return { kind: type.kind };
  if (type?.kind !== 'text') return undefined;
  return type.language ? { kind: 'code', codeLanguage: type.language } : { kind: type.kind };
}

/** The first one that fits counts. */
const KINDS_OF_MIME_TYPES: readonly (readonly [RegExp, InlineMediaKind])[] = [
  [/spreadsheetml|ms-excel/, 'sheet'],
  [/wordprocessingml/, 'docx'],
  [/presentationml/, 'slides'],
  [/^text\/(csv|tab-separated-values)$/, 'csv'],
  [/^text\/markdown$/, 'markdown'],
  [/^text\//, 'text'],
];

/** Nothing for a file that can't be shown in place. */
export function fileInlineMediaKind(
  mode: FilePreviewMode,
  previewKind: FilePreviewKind,
  extension: string,
  mimeType = '',
): InlineMedia | undefined {
  if (mode === 'image' || mode === 'pdf' || mode === 'html' || mode === 'video') return { kind: mode };
  if (CLOSED_EXTENSIONS.includes(extension)) return undefined;
  const ofExtension = mediaOfExtension(extension);
  if (ofExtension) return ofExtension;
  const type = mimeType.toLowerCase();
  const ofType = KINDS_OF_MIME_TYPES.find(([pattern]) => pattern.test(type));
  if (ofType) return { kind: ofType[1] };
  if (mode === 'sheet' || previewKind === 'sheet') return { kind: 'sheet' };
  if (previewKind === 'note' || previewKind === 'markdown') return { kind: 'markdown' };
  return mode === 'text' || previewKind === 'text' ? { kind: 'text' } : undefined;
}

/** How a text is drawn that came without its file. */
export function fileInlineTextFormat(previewKind: FilePreviewKind, extension: string): InlineTextFormat {
  if (previewKind === 'note' || previewKind === 'markdown' || fileTypeOf(extension)?.kind === 'markdown') return { format: 'markdown' };
  const codeLanguage = fileCodeLanguage(extension);
  return codeLanguage ? { format: 'code', codeLanguage } : { format: 'plain' };
}

export function filePreviewLayout(
  kind: FilePreviewKind,
  extension: string,
  mimeType = '',
  imageMetadata?: ImageMetadata,
): FilePreviewLayout {
  const mode = filePreviewMode('', kind);
  const media = fileInlineMediaKind(mode, kind, extension, mimeType);
  return { mode, ...(media && { media: { kind: media.kind } }), ...(mode === 'image' && imageMetadata && { imageMetadata }) };
}

/** What a file's text is edited as; nothing for a file that is no text. */
export function fileEditFormat(media: InlineMedia | undefined): 'markdown' | 'plain' | undefined {
  if (media?.kind === 'markdown') return 'markdown';
  return media && ['text', 'code', 'csv'].includes(media.kind) ? 'plain' : undefined;
}
