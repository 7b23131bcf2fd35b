import { type ArtworkKind, type FilePreviewKind, fileTypeIconKindForExtension } from '../ui/files/artwork-kind.ts';

/** What the service says of a stored file, each in words of its own. */
export interface FileKindWords {
  readonly fileType?: string;
  readonly format?: string;
  readonly previewMode?: string;
  readonly artifactType?: string;
  readonly mimeType?: string;
}

/** What is written by the assistant or the user, whatever format it is kept in. */
const WRITTEN_TYPES: ReadonlyMap<string, FilePreviewKind> = new Map([
  ['text', 'text'],
  ['document', 'text'],
  ['markdown', 'markdown'],
  ['md', 'markdown'],
  ['note', 'note'],
]);

const KINDS_OF_EXTENSIONS: Partial<Record<ArtworkKind, FilePreviewKind>> = {
  md: 'markdown',
  txt: 'text',
  doc: 'text',
  code: 'html',
  pdf: 'pdf',
  sheet: 'sheet',
  presentation: 'slides',
  audio: 'audio',
  image: 'image',
  video: 'video',
};

/** The first one that a word holds counts. */
const KINDS_OF_PARTS: readonly (readonly [RegExp, FilePreviewKind])[] = [
  [/image/, 'image'],
  [/audio/, 'audio'],
  [/video/, 'video'],
  [/sheet|excel/, 'sheet'],
  [/deck|ppt|presentation/, 'slides'],
  [/html/, 'html'],
  [/pdf/, 'pdf'],
  [/markdown/, 'markdown'],
  [/note/, 'note'],
  [/text/, 'text'],
];

function kindOfWord(word: string): FilePreviewKind | undefined {
  const extension = fileTypeIconKindForExtension(word);
  return (extension && KINDS_OF_EXTENSIONS[extension]) ?? KINDS_OF_PARTS.find(([part]) => part.test(word))?.[1];
}

/** What a preview of the file would show. */
export function filePreviewKind({ fileType, format, previewMode, artifactType, mimeType }: FileKindWords): FilePreviewKind {
  const lower = (word = '') => word.trim().toLowerCase();
  const written = [fileType, artifactType].map((type) => WRITTEN_TYPES.get(lower(type)));
  const kind = (['text', 'markdown', 'note'] as const).find((kind) => written.includes(kind));
  if (kind) return kind;
  for (const word of [fileType, format, previewMode, artifactType, mimeType].map(lower)) {
    const kind = word && kindOfWord(word);
    if (kind) return kind;
  }
  return 'unknown';
}
