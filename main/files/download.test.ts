import { expect, it, vi } from 'vitest';
import type { StreamEvent } from '../../common/service.ts';
import { ResourceDownloadChunk } from '../../common/services/resource/resource.ts';
import type { ZeluClient } from '../native/client.ts';
import { type DownloadOptions, openResourceDownload, readResourceBytes } from './download.ts';

type Event = StreamEvent<ResourceDownloadChunk>;
const chunk = (fields: Partial<ResourceDownloadChunk>): Event => ({ type: 'message', value: ResourceDownloadChunk.create(fields) });
const data = (text: string) => Buffer.from(text);
const completed: Event = { type: 'completed' };

function serve(...events: Event[]) {
  const dispose = vi.fn();
  const downloadResource = (_: unknown, callback: (event: Event) => void) => {
    for (const event of events) callback(event);
    return dispose;
  };
  return { client: { resource: { downloadResource } } as unknown as ZeluClient, dispose };
}

async function read(events: Event[], options?: DownloadOptions) {
  const { client, dispose } = serve(...events);
  const { headers, chunks } = openResourceDownload(client, 'r', options);
  let text = '';
  try {
    for await (const part of chunks) text += part;
    return { text, headers: await headers };
  } catch (failure) {
    return { text, failure, headers: await headers.catch((refusal) => refusal) };
  } finally {
    expect(dispose).toHaveBeenCalledOnce();
  }
}

it('reads what comes before the last chunk, in its order', async () => {
  const first = chunk({ contentType: 'text/plain', totalSize: 4 });
  expect(await read([first, chunk({ data: data('on') }), chunk({ data: data('e!'), done: true }), chunk({ data: data('late') })])).toEqual({
    text: 'one!',
    headers: { contentType: 'text/plain', totalSize: 4 },
  });
  expect(await read([chunk({ done: true })])).toEqual({ text: '', headers: { contentType: '' } });
});

it.each<[string, Event[], object, DownloadOptions?]>([
  [
    'an early end',
    [chunk({ data: data('one') }), completed],
    { text: 'one', failure: { reason: 'unavailable', message: 'the download ended early' } },
  ],
  [
    'a failed stream',
    [{ type: 'failed', error: { message: 'the line broke' } as never }],
    { text: '', failure: { reason: 'unavailable', message: 'the line broke' } },
  ],
  ['a missing file', [chunk({ error: 3 })], { failure: { reason: 'not-found', message: 'the resource was not found' } }],
  [
    'an unknown refusal',
    [chunk({ error: 9, errorMessage: 'no', data: data('x') })],
    { text: '', failure: { reason: 'rejected', message: 'no' } },
  ],
  [
    'a file that says it is too large',
    [chunk({ totalSize: 4, data: data('one!') })],
    { text: '', failure: { reason: 'too-large', message: 'the resource is larger than 3 bytes' }, headers: { reason: 'too-large' } },
    { maxBytes: 3 },
  ],
  [
    'a file that turns out to be too large',
    [chunk({ data: data('one') }), chunk({ data: data('!') })],
    { text: 'one', failure: { reason: 'too-large' } },
    { maxBytes: 3 },
  ],
  ['a cancelled download', [chunk({})], { failure: { message: 'the download was cancelled' } }, { signal: AbortSignal.abort() }],
])('hands out what has come, and then tells of %s', async (_, events, expected, options) => {
  expect(await read(events, options)).toMatchObject(expected);
});

it('lets go of a file when its reader has enough', async () => {
  const { client, dispose } = serve(chunk({ data: data('one') }));
  for await (const _ of openResourceDownload(client, 'r').chunks) break;
  expect(dispose).toHaveBeenCalledOnce();
});

it('logs the digest of what was read, and none of its words', async () => {
  const log = vi.spyOn(console, 'info').mockReturnValue();
  expect(await readResourceBytes(serve(chunk({ contentType: 'text/plain', done: true })).client, 'r')).toMatchObject({
    contentType: 'text/plain',
  });
  const nothing = 'e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855';
  expect(log).toHaveBeenCalledWith(`[zelu:resource] resource body read id=r bytes=0 sha256=${nothing}`);
  log.mockRestore();
});
