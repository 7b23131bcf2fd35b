import { expect, it, vi } from 'vitest';
import { MemoryDataMemoryFileDetail } from '../../common/services/memory/files.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerMemoryFileIpc } from './requests.ts';

const METHODS = {
  list: 'fetchMemoryFiles',
  detail: 'fetchMemoryFileDetail',
  artifactVersions: 'fetchMemoryArtifactVersions',
  delete: 'deleteMemoryFile',
};
type Name = keyof typeof METHODS;

function setUp(answer: object = { error: 1 }) {
  const method = vi.fn(async (_: unknown) => answer);
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  const memory = Object.fromEntries(Object.values(METHODS).map((name) => [name, method]));
  registerMemoryFileIpc(requests, { memory } as unknown as ZeluClient);
  return { method, ask: async (name: Name, payload: unknown) => handlers.get(`memoryFile.${name}`)?.(payload, {} as PageDocument) };
}

const list = { tab: '', query: '', sort: '', limit: 200 };

it.each<[Name, unknown]>([
  ['list', null],
  ...[201, 0, -1, 2.5, '20'].map((limit): [Name, unknown] => ['list', { ...list, limit }]),
  ['list', { ...list, sort: undefined }],
  ['detail', { fileId: ' ', include: [] }],
  ['detail', { fileId: 'a', include: [1] }],
  ['artifactVersions', { artifactId: 'a', limit: 0 }],
  ['delete', { fileId: 'a' }],
])('refuses %s of %o without asking the service', async (name, payload) => {
  const { ask, method } = setUp();
  expect(await ask(name, payload)).toMatchObject({
    ok: false,
    reason: 'invalid',
    message: expect.stringMatching(/is m(alformed|issing)$/),
  });
  expect(method).not.toHaveBeenCalled();
});

it.each<[Name, object, object]>([
  ['list', { ...list, cursor: '' }, { ...list, cursor: undefined }],
  ['list', { ...list, cursor: '7' }, { ...list, cursor: '7' }],
  ['artifactVersions', { artifactId: ' a', limit: 1000, cursor: null }, { artifactId: ' a', limit: 1000, cursor: undefined }],
  ['delete', { fileId: 'a', surface: 'page' }, { fileId: 'a', clientContextJson: '{"surface":"page","file_id":"a"}' }],
])('asks with %s of %o for what was meant', async (name, payload, sent) => {
  const { ask, method } = setUp();
  await ask(name, payload);
  expect(method.mock.calls[0]?.[0]).toMatchObject({ arguments: sent });
});

it.each([
  [{ error: 0 }, 'rejected', ''],
  [{ error: 2 }, 'rejected', ''],
  [{ error: 3 }, 'unavailable', ''],
  [{ error: 4 }, 'signed-out', ''],
  [{ error: 5 }, 'invalid', ''],
  [{ error: 7 }, 'rejected', ''],
  [{ error: 1 }, 'rejected', 'the SDK answered OK without a file card'],
  [{ error: 1, data: MemoryDataMemoryFileDetail.create() }, 'rejected', 'the SDK answered OK without a file card'],
])('tells by the answer %o that it was "%s"', async (answer, reason, message) => {
  expect(await setUp(answer).ask('detail', { fileId: 'a', include: [] })).toEqual({ ok: false, reason, message });
});

it('answers a deletion without what the service tells of it', async () => {
  expect(await setUp({ error: 1, data: {} }).ask('delete', { fileId: 'a', surface: 'page' })).toEqual({ ok: true });
});
