import { isSafeImageSrc } from '../../ui/links/url-safety.ts';

/** A file as a message shows it. */
export interface MessageAttachment {
  readonly name: string;
  readonly isImage: boolean;
  readonly kind?: AttachmentKind;
  /** The stored file, once it is uploaded. */
  readonly resIdStr?: string;
  readonly resUrl?: string;
  /** An address in this page, for an image that is still being sent. */
  readonly previewUrl?: string;
}

export type AttachmentKind = 'image' | 'audio' | 'video' | 'file';

const IMAGE_EXTENSIONS = ['avif', 'jpg', 'jpeg', 'png', 'gif', 'webp', 'heic', 'heif', 'bmp', 'tif', 'tiff', 'svg'];
const AUDIO_EXTENSIONS = ['wav', 'm4a', 'mp3', 'aac', 'ogg', 'oga', 'flac', 'amr'];
const VIDEO_EXTENSIONS = ['mp4', 'mov', 'webm', 'mkv', 'avi', 'm4v'];

/** A name without a dot is its own extension. */
const extensionOf = (name = '') => name.slice(name.lastIndexOf('.') + 1).toLowerCase();

/** By the type, which may be a media type or an extension, or by the name. */
function isOfKind(kind: string, extensions: readonly string[], name: string | undefined, resType = ''): boolean {
  const type = resType.toLowerCase();
  return type.startsWith(kind) || extensions.includes(type) || extensions.includes(extensionOf(name));
}

export const looksLikeImage = (name?: string, resType?: string): boolean => isOfKind('image', IMAGE_EXTENSIONS, name, resType);

export function classifyAttachment(name?: string, resType?: string): AttachmentKind {
  if (looksLikeImage(name, resType)) return 'image';
  if (isOfKind('audio', AUDIO_EXTENSIONS, name, resType)) return 'audio';
  return isOfKind('video', VIDEO_EXTENSIONS, name, resType) ? 'video' : 'file';
}

export function messageAttachmentKind({ kind, isImage, name }: MessageAttachment): AttachmentKind {
  if (kind) return kind;
  if (isImage) return 'image';
  const byName = classifyAttachment(name);
  return byName === 'image' ? 'file' : byName;
}

export const attachmentImageSrc = ({ previewUrl, resUrl }: MessageAttachment): string | undefined =>
  [previewUrl, resUrl].find((url) => url?.trim().startsWith('blob:') || isSafeImageSrc(url));
