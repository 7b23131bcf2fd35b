import type { FilePreviewKind } from '../../ui/files/artwork-kind.ts';
import type { FileRowRecord } from '../../ui/files/file-row.tsx';
import { isSafeImageSrc } from '../../ui/links/url-safety.ts';
import type { ReferenceRow } from './task-item.ts';

/** A file that a task has made, as lists of files draw it. */

export interface ArtifactFile extends FileRowRecord {
  readonly id: string;
  readonly row: ReferenceRow;
}

export function artifactFileFromReference(row: ReferenceRow, index: number): ArtifactFile {
  const { target, title, url = '', isImage } = row;
  return {
    row,
    id: target?.id ?? `${title}-${index}`,
    ...(target?.kind === 'resource' && { resourceId: target.id }),
    title,
    ...referenceFormatAndTime(row.meta ?? ''),
    previewKind: artifactPreviewKind(row),
    ...(isImage && isSafeImageSrc(url) && { thumbnailUrl: url }),
    deleted: false,
  };
}

/** The first that fits counts. */
const PREVIEW_KINDS: readonly (readonly [type: RegExp, kind: FilePreviewKind])[] = [
  [/pdf/, 'pdf'],
  [/sheet|csv|xls/, 'sheet'],
  [/slide|ppt/, 'slides'],
  [/image/, 'image'],
  [/audio|m4a|mp3/, 'audio'],
  [/video|mp4/, 'video'],
  [/html/, 'html'],
  [/^md$|markdown/, 'markdown'],
];

export function artifactPreviewKind({ resType = '', title, isImage }: ReferenceRow): FilePreviewKind {
  const type = resType.toLowerCase();
  const kind = PREVIEW_KINDS.find(([words, kind]) => words.test(type) || (kind === 'image' && isImage))?.[1];
  return kind ?? (/\.(?:md|markdown)$/i.test(title) ? 'markdown' : 'text');
}

const SEPARATOR = ' · ';
/** A short name such as "pdf" or ".md", and no time such as "5m ago" or "Mar 5". */
const FORMAT = /^\.?[a-z][a-z\d]{1,9}$/i;

/** Takes the type and the time of a file apart again. */
export function referenceFormatAndTime(meta: string): { readonly typeLabel: string; readonly time: string } {
  const [first = '', ...rest] = meta.split(SEPARATOR);
  const format = first.trim();
  if (rest.length === 0 || !FORMAT.test(format)) return { typeLabel: '', time: meta };
  return { typeLabel: format.replace(/^\./, '').toUpperCase(), time: rest.join(SEPARATOR) };
}
