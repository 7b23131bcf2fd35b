import { chmodSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { projectRoot } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';

/** What others hear of Zelu. */

const journey = prepareJourneys();
/** Chromium used to call its makers within this time from its start. */
const SILENCE_MS = 15_000;

it('calls no server outside this computer, but shows pictures from there', async () => {
  const called: string[] = [];
  const proxy = createServer(({ url }, response) => {
    called.push(url ?? '');
    response.writeHead(403).end();
  });
  proxy.on('connect', ({ url }, socket) => {
    called.push(url ?? '');
    socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
  });
  await new Promise<void>((resolve) => proxy.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`;
  const names = ['http_proxy', 'https_proxy', 'all_proxy'].flatMap((name) => [name, name.toUpperCase()]);
  try {
    const page = await journey.start(Object.fromEntries(names.map((name) => [name, address]))).page();
    await page.getByText('Continue with email').waitFor();
    await sleep(SILENCE_MS);
    expect(called).toEqual([]);
    await page.evaluate(async () => {
      const picture = new Image();
      picture.src = 'http://pictures.example/a.png';
      await picture.decode().catch(() => {});
    });
    expect(called).toEqual(['http://pictures.example/a.png']);
  } finally {
    proxy.close();
  }
});

it('keeps its own variables, and so the secret of the local service, from Chromium', async () => {
  const program = join(journey.home.directory, 'chromium');
  const noted = join(journey.home.directory, 'environment');
  writeFileSync(program, `#!/bin/sh\nenv > '${noted}'\nexec '${join(projectRoot, 'tests', 'support', 'chromium.sh')}' "$@"\n`);
  chmodSync(program, 0o755);
  await journey.start({ ZELU_CHROMIUM: program }).page();
  expect(readFileSync(noted, 'utf8')).toMatch(/^JOURNEY_RUN=/m);
  expect(readFileSync(noted, 'utf8')).not.toMatch(/^ZELU_/m);
});
