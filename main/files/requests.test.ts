import { expect, it, vi } from 'vitest';
import { RESOURCE_UPLOAD_MAX_BYTES, type UploadResourceRequest } from '../../common/services/resource/resource.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerResourceSdkIpc, registerResourceUploadIpc } from './requests.ts';

function setUp(answer: object = {}) {
  const resource = { uploadResource: vi.fn(async () => answer), fetchResourceScreenshot: vi.fn(async () => answer) };
  const client = { resource } as unknown as ZeluClient;
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  registerResourceUploadIpc(requests, client);
  registerResourceSdkIpc(requests, client);
  return {
    ...resource,
    ask: async (method: string, payload?: unknown) => handlers.get(`resource.${method}`)?.(payload, {} as PageDocument),
  };
}

const upload = { content: new Uint8Array(1), fileName: ' a.png ', resType: 'png', resFrom: 'uploads', resFromId: '007' };

it.each([
  ['nothing', { content: new Uint8Array() }],
  ['a byte too much', { content: new Uint8Array(RESOURCE_UPLOAD_MAX_BYTES + 1) }],
  ['a text for bytes', { content: 'a' }],
  ['a blank name', { fileName: ' ' }],
  ['no origin', { resFrom: undefined }],
  ['a number for digits', { resFromId: 7 }],
  ['digits with a letter', { resFromId: '7a' }],
  ['an id that is too large', { resFromId: String(2 ** 53) }],
  ['a number for a tag', { resTag: 1 }],
])('refuses to upload %s', async (_, fields) => {
  const { ask, uploadResource } = setUp();
  expect(await ask('upload', { ...upload, ...fields })).toMatchObject({ ok: false, reason: 'invalid' });
  expect(uploadResource).not.toHaveBeenCalled();
});

it('uploads a file as it was given, up to the largest', async () => {
  const { ask, uploadResource } = setUp({ error: '', resourceId: 'r' });
  const content = new Uint8Array(RESOURCE_UPLOAD_MAX_BYTES);
  const resFromId = String(2 ** 53 - 1);
  expect(await ask('upload', { ...upload, content, resFromId })).toEqual({ ok: true, resourceId: 'r' });
  const [sent] = uploadResource.mock.lastCall as unknown as [UploadResourceRequest];
  expect({ ...sent, content: sent.content.length }).toEqual({
    ...upload,
    content: content.length,
    resFromId,
    resName: upload.fileName,
    resTag: '',
  });
});

it.each([
  [{ error: 'the disk is full', resourceId: 'r' }, 'the disk is full'],
  [{ error: '', resourceId: '' }, 'the upload returned no resource id'],
])('tells a refused upload: %o', async (answer, message) => {
  expect(await setUp(answer).ask('upload', upload)).toEqual({ ok: false, reason: 'rejected', message });
});

it('answers a picture, or why there is none', async () => {
  const picture = { data: new Uint8Array([1]), contentType: 'image/webp' };
  const { ask, fetchResourceScreenshot } = setUp({ ...picture, error: '' });
  expect(await ask('screenshot', { resourceId: ' r' })).toEqual({ ok: true, value: picture });
  expect(fetchResourceScreenshot.mock.lastCall).toEqual([{ resourceId: ' r', imageSize: '', resType: '' }]);
  expect(await ask('screenshot', { resourceId: ' ' })).toMatchObject({ reason: 'invalid', message: 'resource id is missing' });
  expect(await setUp({ ...picture, error: 'gone' }).ask('screenshot', { resourceId: 'r' })).toMatchObject({ reason: 'rejected' });
});
