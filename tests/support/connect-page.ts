import { request } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { CONNECT_HOST } from '../../common/addresses.ts';
import type { ZeluClient } from '../../main/native/client.ts';
import type { TestService } from './service.ts';

/** Connects apps as the page does on which the user allows it. */

/** Answers the status of the answer. */
async function send({ api }: TestService, path: string, body: Response): Promise<number> {
  const { port } = new URL(api);
  const headers = { host: `${CONNECT_HOST}:${port}`, 'content-type': body.headers.get('content-type') ?? '' };
  return new Promise((resolve, reject) => {
    const sent = request({ host: '127.0.0.1', port, path, method: 'POST', headers }, (response) => {
      response.resume();
      resolve(response.statusCode ?? 0);
    }).on('error', reject);
    pipeline(Readable.fromWeb(body.body as never), sent).catch(reject);
  });
}

export interface ChosenFiles {
  readonly calendar?: string;
  /** A mailbox, or the export of a workspace. */
  readonly archive?: Blob;
}

/** Allows an app, with the files that were chosen for it. Answers the status of the answer. */
export async function connectApp(
  service: TestService,
  { connector }: Pick<ZeluClient, 'connector'>,
  name: string,
  { calendar, archive }: ChosenFiles = {},
): Promise<number> {
  const { url } = await connector.startConnectorOAuth({ name });
  const attempt = new URL(url).searchParams.get('attempt') ?? '';
  const status = archive ? await send(service, `/archive?attempt=${attempt}`, new Response(archive)) : 200;
  if (status !== 200) return status;
  if (calendar !== undefined) return send(service, `/calendar?attempt=${attempt}&step=0`, new Response(calendar));
  return send(service, '/decide', new Response(new URLSearchParams({ attempt, step: '0', allow: 'on' })));
}
