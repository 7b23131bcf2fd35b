/** What users can add to a listening from their files. */

export const QUICK_CAPTURE_MAX_UPLOAD_BYTES = 50 * 1024 * 1024;
export const QUICK_CAPTURE_MAX_SELECTION = 10;

export const QUICK_CAPTURE_MEDIA_EXTENSIONS: readonly string[] = ['jpg', 'jpeg', 'png', 'webp', 'heic', 'heif', 'mp4', 'mov'];
export const QUICK_CAPTURE_DOCUMENT_EXTENSIONS: readonly string[] = ['doc', 'docx', 'pdf', 'md', 'txt', 'html', 'pptx', 'xlsx'];

export type PickKind = 'media' | 'file' | 'mixed';

export interface PickedFile {
  readonly name: string;
  readonly bytes: Uint8Array;
}

export interface PickResult {
  readonly files: readonly PickedFile[];
  /** How many of the chosen files are left out: too many, too large or unreadable. */
  readonly rejected: number;
}
