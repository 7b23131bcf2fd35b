import type { ZeluMethods } from '../../../bridge/contract.ts';
import { fileTypeOf } from '../../../common/file-types.ts';
import { withoutAbsent } from '../../../common/loose-values.ts';
import { resourcePath } from '../../../common/server/api/resource.ts';
import { NativeBridgeError } from '../../files/native-bridge-error.ts';
import type { PersistedAttachment } from './stored-drafts.ts';

/** The files of a message that is being written: their bytes, their upload, and what is kept of them for a reload. */

export interface ComposerAttachment extends PersistedAttachment {
  readonly status: 'uploading' | 'success' | 'error';
  readonly errorMessage?: string;
}

type ResourceUpload = Parameters<ZeluMethods['resource']['upload']>[0];

export interface UploadInput extends Omit<ResourceUpload, 'content' | 'resFromId'> {
  readonly blob: Blob;
  readonly resFromId: number;
}

export async function uploadResource({ blob, resFromId, ...names }: UploadInput): Promise<{ resourceId: string; resUrl: string }> {
  const resource = window.zelu?.resource;
  if (!resource?.upload) throw new NativeBridgeError('unavailable', 'Resource upload is unavailable.');
  const content = new Uint8Array(await blob.arrayBuffer());
  const result = await resource.upload({ ...names, content, resFromId: `${resFromId}` });
  if (!result.ok) throw new NativeBridgeError(result.reason, result.message);
  return { resourceId: result.resourceId, resUrl: resourcePath(result.resourceId) };
}

// Types

/** Systems differ in the types they know, so the extension decides where it can. */
export function normalizeAttachmentFile(file: File): File {
  const extension = file.name.match(/\.([^./\\]*)$/)?.[1]?.toLowerCase() ?? '';
  const type = fileTypeOf(extension)?.mediaType ?? (file.type || 'application/octet-stream');
  return type === file.type ? file : new File([file], file.name, { type, lastModified: file.lastModified });
}

// Bytes that outlive a reload

const MAX_PERSISTED_ATTACHMENT_BYTES = 256 * 1024;

/** Nothing for a file that is too large to keep or can't be read: its upload then doesn't outlive a reload. */
export async function readPersistableFileDataUrl(file: Blob): Promise<string | undefined> {
  if (file.size > MAX_PERSISTED_ATTACHMENT_BYTES || typeof FileReader === 'undefined') return undefined;
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(typeof reader.result === 'string' ? reader.result : undefined);
    reader.onerror = reader.onabort = () => resolve(undefined);
    reader.readAsDataURL(file);
  });
}

export function blobFromDataUrl(dataUrl: string, fallbackType: string): Blob | undefined {
  const comma = dataUrl.indexOf(',');
  if (comma < 0) return undefined;
  const header = dataUrl.slice(0, comma);
  const payload = dataUrl.slice(comma + 1);
  const type = header.match(/^data:([^;,]+)/i)?.[1] ?? fallbackType;
  try {
    const content = /;base64/i.test(header) ? Uint8Array.from(atob(payload), (sign) => sign.charCodeAt(0)) : decodeURIComponent(payload);
    return new Blob([content], { type });
  } catch {
    return undefined;
  }
}

export function restoredAttachmentToComposer(attachment: PersistedAttachment): ComposerAttachment {
  const { resIdStr, sourceDataUrl, previewUrl, isImage } = attachment;
  return withoutAbsent({
    ...attachment,
    status: resIdStr ? 'success' : sourceDataUrl ? 'uploading' : 'error',
    previewUrl: previewUrl ?? (isImage ? sourceDataUrl : undefined),
  } as const);
}

/** Nothing for one that couldn't go on after a reload. */
export function composerAttachmentToDraft(attachment: ComposerAttachment): PersistedAttachment | undefined {
  const { localId, fileName, contentType, isImage, isAudio, resIdStr, resUrl, previewUrl, sourceDataUrl } = attachment;
  if (!resIdStr && !sourceDataUrl) return undefined;
  return withoutAbsent({
    localId,
    fileName,
    contentType,
    isImage,
    isAudio,
    resIdStr,
    resUrl,
    previewUrl: resUrl ? undefined : previewUrl,
    sourceDataUrl: resIdStr ? undefined : sourceDataUrl,
  });
}
