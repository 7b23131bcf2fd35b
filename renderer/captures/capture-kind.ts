import { filePreviewKind } from '../files/preview-kind.ts';
import { type FileArtworkSource, type FilePreviewKind, fileTypeIconKindForExtension } from '../ui/files/artwork-kind.ts';

/** What kind of file a capture is kept in, from what little is known of it. */

export interface CaptureFile {
  /** "photo", "recording", "note", "highlight", "video" or "file". */
  readonly captureType: string;
  readonly fileType: string;
  readonly title: string;
  readonly resourceId?: string;
}

/** In lower case, without a dot; empty where nothing tells it. */
export function fileTypeFrom({ fileType, title }: CaptureFile): string {
  const [, extension = ''] = /\.([a-z\d]{1,8})$/i.exec(title.trim()) ?? [];
  return (fileType.trim().replace(/^\./, '') || extension).toLowerCase();
}

export const isListeningCaptureImage = (capture: CaptureFile): boolean =>
  capture.captureType === 'photo' ||
  (!['note', 'recording'].includes(capture.captureType) && fileTypeIconKindForExtension(fileTypeFrom(capture)) === 'image');

const KINDS: ReadonlyMap<string, FilePreviewKind> = new Map([
  ['photo', 'image'],
  ['recording', 'audio'],
  ['note', 'note'],
]);

export const listeningCapturePreviewKind = ({ captureType, fileType }: CaptureFile): FilePreviewKind =>
  KINDS.get(captureType) ?? filePreviewKind({ fileType, format: fileType });

/** What its drawing is chosen by, for `FileArtwork`. */
export const captureArtwork = (capture: CaptureFile): FileArtworkSource => ({
  title: capture.title,
  typeLabel: fileTypeFrom(capture),
  previewKind: listeningCapturePreviewKind(capture),
  ...(capture.resourceId && { resourceId: capture.resourceId }),
});
