import * as v from 'valibot';
import { failure } from '../../common/bridge-result.ts';
import { RESOURCE_UPLOAD_MAX_BYTES } from '../../common/services/resource/resource.ts';
import { answerRequest } from '../bridge/answers.ts';
import { decimalId, nonBlankString, optionalString } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

/** The pages' requests for stored files, each one call of the resource service. */

const Upload = v.object({
  content: v.pipe(
    v.instance(Uint8Array),
    v.check(({ length }) => length > 0 && length <= RESOURCE_UPLOAD_MAX_BYTES),
  ),
  fileName: nonBlankString,
  resType: nonBlankString,
  resFrom: nonBlankString,
  resFromId: decimalId,
  resTag: optionalString,
});

const ById = v.object({ resourceId: nonBlankString });

const Screenshot = v.object({ resourceId: nonBlankString, imageSize: optionalString });

const INVALID_ID = 'resource id is missing';

export function registerResourceUploadIpc(requests: RequestRegistry, { resource }: Pick<ZeluClient, 'resource'>): void {
  answerRequest(
    requests,
    'resource.upload',
    Upload,
    'the upload request is malformed or exceeds the size limit',
    async ({ resTag = '', ...upload }) => {
      const { error, resourceId } = await resource.uploadResource({ ...upload, resName: upload.fileName, resTag });
      if (error || !resourceId) return failure('rejected', error || 'the upload returned no resource id');
      return { ok: true, resourceId };
    },
  );
}

export function registerResourceSdkIpc(requests: RequestRegistry, { resource }: Pick<ZeluClient, 'resource'>): void {
  answerRequest(requests, 'resource.detail', ById, INVALID_ID, async ({ resourceId }) => {
    const { error, resource: value } = await resource.fetchResourceDetail({ resourceId });
    return error || !value ? failure('rejected', error || 'the SDK answered OK without a record') : { ok: true, value };
  });
  answerRequest(requests, 'resource.screenshot', Screenshot, INVALID_ID, async ({ resourceId, imageSize = '' }) => {
    const { error, data, contentType } = await resource.fetchResourceScreenshot({ resourceId, imageSize, resType: '' });
    return error ? failure('rejected', error) : { ok: true, value: { data, contentType } };
  });
}
