import { endingOfMediaType, fileTypeOf } from '../../common/file-types.ts';
import type { FilePreviewKind } from '../ui/files/artwork-kind.ts';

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

const kindOfWord = (word: string): FilePreviewKind | undefined =>
  fileTypeOf(endingOfMediaType(word) ?? word)?.kind ?? KINDS_OF_PARTS.find(([part]) => part.test(word))?.[1];

/** What a preview of the file would show. */
export function filePreviewKind({ fileType, format, previewMode, artifactType, mimeType }: FileKindWords): FilePreviewKind {
  const lower = (word = '') => word.trim().toLowerCase();
  const written = [fileType, artifactType].map((type) => WRITTEN_TYPES.get(lower(type)));
  const kind = (['text', 'markdown', 'note'] as const).find((kind) => written.includes(kind));
  if (kind) return kind;
  for (const word of [fileType, format, previewMode, artifactType, mimeType].map(lower)) {
    const kind = word && kindOfWord(word);
    // What can't be shown may still stand for something that can.
    if (kind && kind !== 'unknown') return kind;
  }
  return 'unknown';
}
