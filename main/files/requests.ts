import * as v from 'valibot';
import { failure } from '../../common/bridge-result.ts';
import { ShareError } from '../../common/services/core.ts';
import { RESOURCE_UPLOAD_MAX_BYTES } from '../../common/services/resource/resource.ts';
import { answerRequest } from '../bridge/answers.ts';
import { decimalId, nonBlankString, optionalString } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import { RESOURCE_READ_MAX_BYTES, ResourceDownloadError, readResourceBytes } from './download.ts';
import { SavingPages } from './saving-pages.ts';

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

const count = v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(Number.MAX_SAFE_INTEGER));
const Versions = v.object({ resourceId: nonBlankString, limit: v.optional(count) });
const ActivateVersion = v.object({ resourceId: nonBlankString, version: count });
const EditStart = v.object({ resourceId: nonBlankString, ownerChatId: optionalString });
const UpdateContent = v.object({ resourceId: nonBlankString, content: v.string() });
const Screenshot = v.object({ resourceId: nonBlankString, imageSize: optionalString });

const ReadBytes = v.object({
  resourceId: nonBlankString,
  maxBytes: v.optional(v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(RESOURCE_READ_MAX_BYTES))),
});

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

/** The service's refusal, or what it answered without its head. */
const answered = <T>(error: string, value: T | undefined) =>
  error || value === undefined ? failure('rejected', error || 'the SDK answered OK without a record') : { ok: true as const, value };

const SHARE_REASONS: Readonly<Record<number, string>> = {
  [ShareError.SHARE_ERROR_INVALID_INPUT]: 'invalid',
  [ShareError.SHARE_ERROR_UNAVAILABLE]: 'unavailable',
  [ShareError.SHARE_ERROR_SIGNED_OUT]: 'signed-out',
};

export function registerResourceSdkIpc(
  requests: RequestRegistry,
  auth: Pick<AuthManager, 'getState' | 'subscribe'>,
  { resource }: Pick<ZeluClient, 'resource'>,
): void {
  const saving = new SavingPages();
  answerRequest(requests, 'resource.detail', ById, INVALID_ID, async ({ resourceId }) => {
    const { error, resource: record } = await resource.fetchResourceDetail({ resourceId });
    return answered(error, record);
  });
  answerRequest(requests, 'resource.delete', ById, INVALID_ID, async ({ resourceId }) => {
    const { error, deleted } = await resource.deleteResource({ resourceId });
    return answered(error, deleted);
  });
  answerRequest(requests, 'resource.versions', Versions, INVALID_ID, async (request) => {
    const { error, ...versions } = await resource.fetchResourceVersions(request);
    return answered(error, versions);
  });
  answerRequest(requests, 'resource.activateVersion', ActivateVersion, 'resource id or version is missing', async (request) => {
    const { error, resourceId: _, ...activated } = await resource.activateResourceVersion(request);
    return answered(error, activated);
  });
  answerRequest(requests, 'resource.editStart', EditStart, INVALID_ID, async (request) => {
    const { error, baseVersion, currentTurnSeq, latestTurnSeq } = await resource.startResourceEdit(request);
    return answered(error, { baseVersion, currentTurnSeq, latestTurnSeq });
  });
  answerRequest(requests, 'resource.updateContent', UpdateContent, 'resource id or content is missing', async (request, page) => {
    const write = () => resource.updateResourceContent(request);
    const { error, resourceId: _, ...updated } = await saving.write(request.resourceId, page, write);
    return answered(error, updated);
  });
  answerRequest(requests, 'resource.editCommit', ById, INVALID_ID, async (request, page) => {
    const commit = () => resource.commitResourceEdit(request);
    const { error, resourceId: _, ...committed } = await saving.finish(request.resourceId, page, commit);
    return answered(error, committed);
  });
  answerRequest(requests, 'resource.editDiscard', ById, INVALID_ID, async (request, page) => {
    const { error, discarded } = await saving.finish(request.resourceId, page, () => resource.discardResourceEdit(request));
    return answered(error, { discarded });
  });
  answerRequest(requests, 'resource.readBytes', ReadBytes, 'resource id or byte cap is missing', async ({ resourceId, maxBytes }) => {
    // The file of one user is nothing for the next.
    const leaving = new AbortController();
    const { userinfo: user } = auth.getState();
    const unsubscribe = auth.subscribe(({ userinfo }) => userinfo?.id !== user?.id && leaving.abort());
    try {
      return { ok: true, value: await readResourceBytes({ resource }, resourceId, { maxBytes, signal: leaving.signal }) };
    } catch (error) {
      if (error instanceof ResourceDownloadError) return failure(error.reason, error.message);
      throw error;
    } finally {
      unsubscribe();
    }
  });
  answerRequest(requests, 'resource.screenshot', Screenshot, INVALID_ID, async ({ resourceId, imageSize = '' }) => {
    const { error, data, contentType } = await resource.fetchResourceScreenshot({ resourceId, imageSize, resType: '' });
    return answered(error, { data, contentType });
  });
  answerRequest(requests, 'resource.createShare', ById, INVALID_ID, async (request) => {
    const { error, errorMessage, ...share } = await resource.createResourceShare(request);
    if (error === ShareError.SHARE_ERROR_OK) return answered(errorMessage, share.shareUrl ? share : undefined);
    return failure(SHARE_REASONS[error] ?? 'rejected', errorMessage || 'the SDK refused to create a share link');
  });
}
