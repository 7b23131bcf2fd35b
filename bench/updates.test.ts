import { createHash } from 'node:crypto';
import { realpathSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { it } from 'vitest';
import { ZipFile } from 'yazl';
import { COMPATIBILITY_EPOCH } from '../common/release-feed.mjs';
import { partsOf } from '../scripts/builds.mjs';
import { signRelease } from '../scripts/release-key.mjs';
import { projectRoot } from '../tests/support/application.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { report, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ withService: true });

/** The present build as a release. No launcher takes it in the end, because it isn't said what is in it. */
async function publishBuild(mayStart: Promise<void>): Promise<string> {
  const build = realpathSync(join(projectRoot, 'build'));
  const archive = new ZipFile();
  for (const name of partsOf(build)) if (!name.startsWith('test-pages')) archive.addFile(join(build, name), name);
  archive.end();
  const contents = await buffer(archive.outputStream as never);
  const sha512 = createHash('sha512').update(contents).digest('hex');
  const known = { version: '99.0.0', compatibilityEpoch: COMPATIBILITY_EPOCH, path: 'package.zip', contents: '', time: '' };
  const release = JSON.stringify(signRelease({ ...known, size: contents.length, sha512 }));
  const server = createServer(async ({ url }, response) => {
    if (url !== '/package.zip') return void response.end(release);
    await mayStart;
    response.end(contents);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  journey.endsWith(() => server.close());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
}

it('answers pages while a newer version is checked and unpacked', async () => {
  let start = () => {};
  const ZELU_UPDATE_FEED_URL = await publishBuild(new Promise((resolve) => (start = resolve)));
  const page = await journey.start({ ZELU_UPDATE_FEED_URL }).page();
  await page.waitForFunction(async () => (await window.zelu?.release.getSnapshot())?.operation.phase === 'downloading');
  const fixedWork = await timeOfFixedWork(page);
  const measured = page.evaluate(async () => {
    for (let longest = 0; ; ) {
      const begun = performance.now();
      const snapshot = await window.zelu?.release.getSnapshot();
      longest = Math.max(longest, performance.now() - begun);
      if (snapshot?.operation.phase !== 'downloading') return longest;
    }
  });
  start();
  report({ name: 'longest round trip while an update is unpacked', value: await measured, unit: 'ms', most: 100, fixedWork });
});
