import { expect, it, type Mock, vi } from 'vitest';
import { Disposers } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { RESOURCE_UPLOAD_MAX_BYTES, type UploadResourceRequest } from '../../common/services/resource/resource.ts';
import type { SignInState } from '../../common/sign-in.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerResourceSdkIpc, registerResourceUploadIpc } from './requests.ts';

function setUp(answer: object = {}) {
  const calls = new Map<PropertyKey, Mock>();
  const call = (name: PropertyKey) =>
    calls.get(name) ??
    calls
      .set(
        name,
        vi.fn(async () => answer),
      )
      .get(name);
  const resource = new Proxy({} as Record<keyof ZeluClient['resource'], Mock>, { get: (_, name) => call(name) });
  const client = { resource } as unknown as ZeluClient;
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  registerResourceUploadIpc(requests, client);
  const signIns = new Listeners<[SignInState]>(() => {});
  const signedIn = (id?: number) => ({ userinfo: id ? { id } : null }) as SignInState;
  registerResourceSdkIpc(requests, { getState: () => signedIn(1), subscribe: (listener) => signIns.add(listener) }, client);
  return {
    resource,
    signIn: (id?: number) => signIns.emit(signedIn(id)),
    ask: async (method: string, payload?: unknown, page = openPage()) => handlers.get(`resource.${method}`)?.(payload, page),
  };
}

function openPage(): PageDocument & { close(): void } {
  const ends = new Disposers();
  return { onEnd: (listener: () => void) => ends.add(listener), close: () => ends.dispose() } as PageDocument & { close(): void };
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
  const { ask, resource } = setUp();
  expect(await ask('upload', { ...upload, ...fields })).toMatchObject({ ok: false, reason: 'invalid' });
  expect(resource.uploadResource).not.toHaveBeenCalled();
});

it('uploads a file as it was given, up to the largest', async () => {
  const { ask, resource } = setUp({ error: '', resourceId: 'r' });
  const content = new Uint8Array(RESOURCE_UPLOAD_MAX_BYTES);
  const resFromId = String(2 ** 53 - 1);
  expect(await ask('upload', { ...upload, content, resFromId })).toEqual({ ok: true, resourceId: 'r' });
  const [sent] = resource.uploadResource.mock.lastCall as unknown as [UploadResourceRequest];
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
  const { ask, resource } = setUp({ ...picture, error: '' });
  expect(await ask('screenshot', { resourceId: ' r' })).toEqual({ ok: true, value: picture });
  expect(resource.fetchResourceScreenshot.mock.lastCall).toEqual([{ resourceId: ' r', imageSize: '', resType: '' }]);
  expect(await ask('screenshot', { resourceId: ' ' })).toMatchObject({ reason: 'invalid', message: 'resource id is missing' });
  expect(await setUp({ ...picture, error: 'gone' }).ask('screenshot', { resourceId: 'r' })).toMatchObject({ reason: 'rejected' });
});

it.each<[method: string, payload: object, message: string]>([
  ['versions', { resourceId: 'r', limit: 2.5 }, 'resource id is missing'],
  ['activateVersion', { resourceId: 'r', version: '1' }, 'resource id or version is missing'],
  ['updateContent', { resourceId: 'r' }, 'resource id or content is missing'],
  ['editStart', { resourceId: 'r', ownerChatId: 7 }, 'resource id is missing'],
])('refuses %s of %o without asking the service', async (method, payload, message) => {
  expect(await setUp().ask(method, payload)).toEqual({ ok: false, reason: 'invalid', message });
});

it('edits a file step by step, and answers what the service says of it', async () => {
  const { ask, resource } = setUp({
    error: '',
    resourceId: 'r',
    baseVersion: 1,
    currentTurnSeq: 0,
    latestTurnSeq: 0,
    draftPath: '/secret',
  });
  expect(await ask('editStart', { resourceId: 'r' })).toEqual({ ok: true, value: { baseVersion: 1, currentTurnSeq: 0, latestTurnSeq: 0 } });
  await ask('updateContent', { resourceId: 'r', content: '' });
  expect(resource.updateResourceContent.mock.lastCall).toEqual([{ resourceId: 'r', content: '' }]);
  await ask('versions', { resourceId: 'r', limit: 0 });
  expect(resource.fetchResourceVersions.mock.lastCall).toEqual([{ resourceId: 'r', limit: 0 }]);
  expect(await ask('delete', { resourceId: 'r' })).toMatchObject({ message: 'the SDK answered OK without a record' });
});

it('lets one page after the other save a file, since all share its draft', async () => {
  const { ask, resource } = setUp({ error: '' });
  const done: string[] = [];
  resource.updateResourceContent.mockImplementation(async ({ content }) => ({ error: '', content: done.push(content) }));
  resource.commitResourceEdit.mockImplementation(async () => ({ error: '', newVersion: done.push('commit') }));
  resource.discardResourceEdit.mockImplementation(async () => ({ error: '', discarded: done.push('discard') > 0 }));
  const save = async (content: string, page = openPage()) => {
    await ask('updateContent', { resourceId: 'r', content }, page);
    await ask('editCommit', { resourceId: 'r' }, page);
  };
  await Promise.all([save('hers'), ask('editDiscard', { resourceId: 'r' }), save('his')]);
  expect(done).toEqual(['hers', 'commit', 'discard', 'his', 'commit']);

  const closed = openPage();
  await ask('updateContent', { resourceId: 'r', content: 'of a page that goes' }, closed);
  const saved = save('later');
  closed.close();
  resource.updateResourceContent.mockRejectedValueOnce(new Error('the service is gone'));
  await saved;
  await save('at last');
  expect(done.slice(-2)).toEqual(['at last', 'commit']);
});

it('reads a file to its end only while the same user is signed in', async () => {
  const { ask, resource, signIn } = setUp();
  const stop = vi.fn();
  resource.downloadResource.mockReturnValue(stop);
  const read = ask('readBytes', { resourceId: 'r' });
  signIn(1);
  expect(stop).not.toHaveBeenCalled();
  signIn();
  expect(await read).toMatchObject({ ok: false, reason: 'unavailable' });
  expect(stop).toHaveBeenCalledTimes(1);
});

it.each([
  [
    { error: 1, shareUrl: 'https://zelu/1', errorMessage: '' },
    { ok: true, value: { shareUrl: 'https://zelu/1' } },
  ],
  [
    { error: 0, errorMessage: '' },
    { ok: false, reason: 'rejected', message: 'the SDK refused to create a share link' },
  ],
  [
    { error: 4, errorMessage: 'who?' },
    { ok: false, reason: 'signed-out', message: 'who?' },
  ],
  [
    { error: 1, shareUrl: '', errorMessage: '' },
    { ok: false, reason: 'rejected', message: 'the SDK answered OK without a record' },
  ],
  [
    { error: 1, shareUrl: 'https://zelu/1', errorMessage: 'but' },
    { ok: false, reason: 'rejected', message: 'but' },
  ],
])('makes of the share answer %o: %o', async (answer, expected) => {
  expect(await setUp(answer).ask('createShare', { resourceId: 'r' })).toEqual(expected);
});
