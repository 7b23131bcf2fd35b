import { setTimeout } from 'node:timers/promises';
import { lookup } from 'mrmime';
import {
  FetchResourceScreenshotResponse,
  RESOURCE_UPLOAD_MAX_BYTES,
  Resource,
  UploadResourceResponse,
} from '../../common/services/resource.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure } from '../http.ts';

const NOT_FOUND = 20003;

const screenshotRefusal = (error: string) => FetchResourceScreenshotResponse.create({ error });

export function files({ agent, native, files, control, accountOf }: ServiceContext): void {
  native.add(Resource, {
    uploadResource: async ({ content, fileName, resName, resType, resFrom, resFromId, resTag }, { accessToken }) => {
      const account = accountOf(accessToken);
      if (content.length === 0 || content.length > RESOURCE_UPLOAD_MAX_BYTES)
        return UploadResourceResponse.create({ error: 'the file is empty or too large' });
      const file = { content, name: resName || fileName, type: resType, source: resFrom, source_id: resFromId, tag: resTag };
      return UploadResourceResponse.create({ resourceId: await files.add(account, file) });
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
