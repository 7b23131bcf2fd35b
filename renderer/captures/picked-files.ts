import { endingOfMediaType } from '../../common/file-types.ts';
import {
  type PickKind,
  QUICK_CAPTURE_DOCUMENT_EXTENSIONS,
  QUICK_CAPTURE_MAX_SELECTION,
  QUICK_CAPTURE_MAX_UPLOAD_BYTES,
  QUICK_CAPTURE_MEDIA_EXTENSIONS,
} from '../../common/quick-capture.ts';

/** Which of the user's files a listening takes, and as what. */

export interface CaptureFile {
  readonly blob: Blob;
  readonly fileName: string;
  readonly captureType: 'photo' | 'video' | 'file';
}

export interface ChosenCaptures {
  readonly files: readonly CaptureFile[];
  readonly hasRejected: boolean;
}

const VIDEO_EXTENSIONS = ['mp4', 'mov'];

/** The type counts where the name doesn't say what the file is. */
function extensionOf({ name, type }: File): string {
  const named = /\.([^.]+)$/.exec(name)?.[1];
  return named?.toLowerCase() ?? endingOfMediaType(type.split(';')[0] ?? '') ?? '';
}

function captureTypeOf(file: File, kind: PickKind): CaptureFile['captureType'] | undefined {
  const extension = extensionOf(file);
  if (kind !== 'file' && QUICK_CAPTURE_MEDIA_EXTENSIONS.includes(extension))
    return VIDEO_EXTENSIONS.includes(extension) ? 'video' : 'photo';
  return kind !== 'media' && QUICK_CAPTURE_DOCUMENT_EXTENSIONS.includes(extension) ? 'file' : undefined;
}

export function chooseCaptures(picked: readonly File[], kind: PickKind): ChosenCaptures {
  const files = picked.slice(0, QUICK_CAPTURE_MAX_SELECTION).flatMap((blob): CaptureFile[] => {
    const captureType = captureTypeOf(blob, kind);
    const isFitting = blob.size > 0 && blob.size <= QUICK_CAPTURE_MAX_UPLOAD_BYTES;
    return captureType && isFitting ? [{ blob, fileName: blob.name.trim() || 'attachment', captureType }] : [];
  });
  return { files, hasRejected: files.length < picked.length };
}
