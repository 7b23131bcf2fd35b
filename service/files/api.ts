import { setTimeout } from 'node:timers/promises';
import { lookup } from 'mrmime';
import { FileIntake } from '../../common/file-intake.ts';
import { Status } from '../../common/service.ts';
import { StatusError } from '../../common/service-host.ts';
import {
  FetchResourceDetailResponse,
  FetchResourceScreenshotResponse,
  RESOURCE_UPLOAD_MAX_BYTES,
  Resource,
  ResourceRecord,
  UploadResourceResponse,
} from '../../common/services/resource/resource.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import type { StoredFile } from './files.ts';

export const toFileRecord = ({ id, name, type, size, source, source_id, tag, created_at, updated_at, version }: StoredFile) =>
  ResourceRecord.create({
    resourceId: id,
    name,
    resType: type,
    resSize: size,
    resFrom: source,
    resFromId: source_id,
    resTag: tag,
    createAt: created_at,
    updateAt: updated_at,
    activeVersion: version,
    latestVersion: version,
  });

const screenshotRefusal = (error: string) => FetchResourceScreenshotResponse.create({ error });

export function files({ agent, native, files, control, accountOf }: ServiceContext): void {
  native.add(FileIntake, {
    append: async ({ upload, offset, content }, { accessToken }) => {
      const account = accountOf(accessToken);
      await files.append(account, upload, offset, content);
      return {};
    },
    store: async ({ upload, size, file }, { accessToken }) => {
      const account = accountOf(accessToken);
      if (size > RESOURCE_UPLOAD_MAX_BYTES) throw new StatusError(Status.INVALID_ARGUMENTS);
      if (!file || size === 0) return UploadResourceResponse.create({ error: 'the file is empty' });
      const { fileName, resName, resType, resFrom, resFromId, resTag } = file;
      const fields = { name: resName || fileName, type: resType, source: resFrom, source_id: resFromId, tag: resTag };
      return UploadResourceResponse.create({ resourceId: await files.finish(account, upload, size, fields) });
    },
  });
  native.add(Resource, {
    fetchResourceDetail: ({ resourceId }, { accessToken }) => {
      const file = files.find(accountOf(accessToken), resourceId);
      return FetchResourceDetailResponse.create(file ? { resource: toFileRecord(file) } : { error: 'there is no such file' });
    },
    fetchResourceScreenshot: async ({ resourceId }, { accessToken }) => {
      const account = accountOf(accessToken);
      await setTimeout(control.get<number>('pictureDelay'));
      const file = files.find(account, resourceId);
      if (!file) return screenshotRefusal('there is no such file');
      try {
        return FetchResourceScreenshotResponse.create({ data: await files.smallPicture(account, file), contentType: 'image/webp' });
      } catch {
        return screenshotRefusal('there is no picture of this file');
      }
    },
  });

  agent.on('GET /agent/resource/:id', async ({ account, params: { id = '' } }) => {
    const file = files.find(account, id);
    if (!file) throw new ApiFailure(NOT_FOUND, 'there is no such file', { status: 404 });
    return { bytes: await files.read(account, file), type: lookup(file.type) ?? lookup(file.name) ?? 'application/octet-stream' };
  });
}
