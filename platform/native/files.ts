import { randomUUID } from 'node:crypto';
import { FILE_PART_BYTES, FileIntake } from '../../common/file-intake.ts';
import { Status } from '../../common/service.ts';
import { type Implementation, StatusError } from '../../common/service-host.ts';
import { type Resource, UploadResourceResponse } from '../../common/services/resource.ts';
import type { SignedInLine } from './signed-in-line.ts';

const { append, store } = FileIntake.methods;

/** Sends a file part by part. Should another user sign in meanwhile, the service misses the parts before, and refuses the rest. */
export function fileMethods(line: SignedInLine): Implementation<typeof Resource, void> {
  const ask = async (method: number, request: Uint8Array) => {
    const { status, payload } = await line.call(FileIntake.serviceId, method, request);
    if (status !== Status.OK) throw new StatusError(status);
    return payload ?? new Uint8Array();
  };
  return {
    async uploadResource({ content, ...fields }) {
      const upload = randomUUID();
      for (let offset = 0; offset < content.length; offset += FILE_PART_BYTES) {
        const part = content.subarray(offset, offset + FILE_PART_BYTES);
        await ask(append.id, append.request.encode({ upload, offset, content: part }).finish());
      }
      const file = { ...fields, content: new Uint8Array() };
      return UploadResourceResponse.decode(await ask(store.id, store.request.encode({ upload, size: content.length, file }).finish()));
    },
  };
}
