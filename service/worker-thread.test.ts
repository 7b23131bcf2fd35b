import { once } from 'node:events';
import { request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { ApiServer } from './http.ts';
import { runThread } from './worker-thread.ts';

const COUNT = 'data:text/javascript,import{workerData}from"node:worker_threads";for(;;)Atomics.add(workerData,0,1)';

it('ends with the page that has asked for its work', async () => {
  const count = new Int32Array(new SharedArrayBuffer(4));
  const failures: unknown[] = [];
  const server = new ApiServer({
    secret: '',
    origin: '',
    authenticate: () => ({ account: 1, session: '' }),
    onFailure: (failure) => failures.push(failure),
  });
  server.onSiteFile('POST www.zelu.localhost/archive', ({ signal }) => runThread(COUNT, count, signal));
  await once(server.http.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.http.address() as AddressInfo;
  const asked = request({ port, host: '127.0.0.1', path: '/archive', method: 'POST', headers: { host: 'www.zelu.localhost' } });
  asked.on('error', () => {}).end();
  await expect.poll(() => [Atomics.load(count, 0) > 0, ...failures], { timeout: 10_000 }).toEqual([true]);
  asked.destroy();
  const countOn = async () => {
    const before = Atomics.load(count, 0);
    await sleep(100);
    return Atomics.load(count, 0) - before;
  };
  await expect.poll(countOn, { timeout: 10_000 }).toBe(0);
  expect(failures).toEqual([]);
  server.http.close();
});
