import { bytes, message, optional, plain, string, uint32 } from './messages.ts';
import { call, service } from './service.ts';
import { UploadResourceRequest, UploadResourceResponse } from './services/resource/resource.ts';

/**
 * How the native runtime hands a file to the service: in parts, so that it holds up nothing else on their line.
 * Pages and main process see none of this.
 */

export const FILE_PART_BYTES = 1024 * 1024;

const FilePart = message('FilePart', {
  /** Names the upload; the runtime makes it up. */
  upload: plain(1, string),
  /** Where the part begins. Parts come in order. */
  offset: plain(2, uint32),
  content: plain(3, bytes),
});

const StoreFileRequest = message('StoreFileRequest', {
  upload: plain(1, string),
  size: plain(2, uint32),
  /** Without its content. */
  file: optional(3, UploadResourceRequest),
});

const Nothing = message('Nothing', {});

export const FileIntake = service(1003, 'FileIntake', {
  append: call(1, FilePart, Nothing),
  store: call(2, StoreFileRequest, UploadResourceResponse),
});
