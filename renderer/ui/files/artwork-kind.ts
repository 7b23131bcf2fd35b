/** Which drawing stands for a file. */

export type ArtworkKind =
  | 'recap'
  | 'insight'
  | 'text'
  | 'md'
  | 'txt'
  | 'doc'
  | 'pdf'
  | 'sheet'
  | 'presentation'
  | 'code'
  | 'audio'
  | 'backup'
  | 'note'
  | 'link'
  | 'loading'
  | 'image'
  | 'video';

/** What the preview of a stored file shows. */
export type FilePreviewKind = 'text' | 'markdown' | 'note' | 'image' | 'audio' | 'video' | 'sheet' | 'slides' | 'html' | 'pdf' | 'unknown';

/** What the drawing of a file is chosen by. */
export interface FileArtworkSource {
  readonly title: string;
  /** A format's name, such as "PDF". */
  readonly typeLabel?: string;
  readonly previewKind: FilePreviewKind;
  /** Only recaps have one. */
  readonly listeningChatId?: string | number;
  /** Only insights have one. */
  readonly insightId?: string;
  /** A web address, whose title has no extension even where it looks like one. */
  readonly isLink?: boolean;
  readonly resourceId?: string;
  /** A picture that the server has ready. */
  readonly thumbnailUrl?: string;
}

const EXTENSIONS = {
  md: 'md markdown',
  txt: 'txt',
  doc: 'doc docx rtf',
  code: 'html htm',
  pdf: 'pdf',
  sheet: 'xls xlsx csv tsv',
  presentation: 'ppt pptx key',
  audio: 'aac aiff amr flac m4a mp3 oga ogg opus wav',
  image: 'avif bmp gif heic jpeg jpg png svg tiff webp',
  video: 'avi m4v mkv mov mp4 mpeg webm',
} as const;

const EXTENSION_KINDS: ReadonlyMap<string, ArtworkKind> = new Map(
  Object.entries(EXTENSIONS).flatMap(([kind, extensions]) => extensions.split(' ').map((each) => [each, kind as ArtworkKind])),
);

const PREVIEW_KINDS: ReadonlyMap<FilePreviewKind, ArtworkKind> = new Map([
  ['markdown', 'md'],
  ['pdf', 'pdf'],
  ['sheet', 'sheet'],
  ['slides', 'presentation'],
  ['html', 'code'],
  ['audio', 'audio'],
  ['image', 'image'],
  ['video', 'video'],
  ['note', 'note'],
]);

/** At most eight letters and digits after the last dot, not digits alone: "report.2024" has no extension. */
const TITLE_EXTENSION = /\.(?=[a-z\d]*[a-z])([a-z\d]{1,8})$/i;

/** In lower case; nothing for a title without one. */
export const titleExtension = (title: string): string | undefined => TITLE_EXTENSION.exec(title.trim())?.[1]?.toLowerCase();

export function fileTypeIconKindForExtension(extension: string): ArtworkKind | undefined {
  return EXTENSION_KINDS.get(extension.trim().replace(/^\./, '').toLowerCase());
}

/** The preview says more than the extension, unless it is a text or nothing known. */
export function fileTypeIconKind(previewKind: FilePreviewKind, extension = ''): ArtworkKind {
  const kind = PREVIEW_KINDS.get(previewKind);
  if (kind) return kind;
  if (previewKind === 'text' && !extension.trim()) return 'text';
  return fileTypeIconKindForExtension(extension) ?? 'backup';
}

/** An unknown extension in the title beats a known label: the label may only guess. */
export function artworkKind({ title, typeLabel = '', previewKind, listeningChatId, insightId, isLink }: FileArtworkSource): ArtworkKind {
  if (listeningChatId !== undefined) return 'recap';
  if (insightId) return 'insight';
  if (isLink) return 'link';
  return fileTypeIconKind(previewKind, titleExtension(title) ?? (fileTypeIconKindForExtension(typeLabel) ? typeLabel : ''));
}

/** What the home and "For you" pages call a resource. */
export type ResourceKind = 'image' | 'audio' | 'webpage' | 'note' | 'text';

export function typeIconKind(kind: ResourceKind, label = ''): ArtworkKind {
  if (kind === 'webpage') return 'code';
  return kind === 'text' ? fileTypeIconKind('text', label) : kind;
}

export const fixtureFileIconKind = (kind: string): ResourceKind => (kind === 'image' || kind === 'audio' ? kind : 'text');
