import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, it } from 'vitest';
import { PageStreams } from '../../../main/bridge/page-streams.ts';
import type { PageDocument } from '../../../platform/desktop/api.ts';
import type { DesktopShell } from '../../../platform/desktop/shell.ts';
import { buildDirectory } from '../../../scripts/build.mjs';
import { prepareJourneys } from '../../support/journey.ts';
import { pageState } from '../../support/page-state.ts';
import { openShell, run } from '../../support/shell.ts';
import { until } from '../../support/wait.ts';

/** What the bridge does with single documents, seen without the rest of the application. */

const journey = prepareJourneys({ isContinued: true });
let shell: DesktopShell;

beforeAll(async () => {
  shell = await openShell(journey);
});

const bridgeScript = readFileSync(join(buildDirectory, 'bridge.js'), 'utf8');

it('gives the object to the page’s first script, and to no inner frame', async () => {
  const window = shell.openWindow({ path: '/~blank', bridgeScript, scriptArguments: [pageState()] });
  await until(() => run(window, 'typeof zelu === "object"'), 'window.zelu');
  const frame = `new Promise((resolve) => {
    const frame = document.createElement('iframe');
    frame.src = '/~blank';
    frame.onload = () => resolve('zelu' in frame.contentWindow);
    document.body.append(frame);
  })`;
  expect(await run(window, frame)).toBe(false);
});

it('leaves a page without the object when its start state contradicts itself', async () => {
  const broken = pageState().replace('%22platform%22%3A%22linux%22', '%22platform%22%3A%22other%22');
  const window = shell.openWindow({ path: '/~blank', bridgeScript, scriptArguments: [broken] });
  const session = await window.opened;
  const errors: string[] = [];
  session.on('Runtime.exceptionThrown', ({ exceptionDetails }) => errors.push(exceptionDetails.exception?.description ?? ''));
  window.reload();
  await until(() => errors.length > 0, 'the error');
  expect(errors[0]).toContain('[Zelu preload] failed to decode --zelu-preload-state argv');
  expect(await run(window, '["zelu" in window, 1 + 1]')).toEqual([false, 2]);
});

it('keeps no stream of an earlier document', async () => {
  const streams = new PageStreams<string>('test.onEvent', 'test-subscribe');
  let open = 0;
  const results: unknown[] = [];
  shell.handle('test.subscribe', (subscriptionId: string, sender: PageDocument) => {
    const answer = streams.subscribe(sender, subscriptionId, (callback) => {
      open++;
      callback({ type: 'message', value: 'first' });
      return () => void open--;
    });
    results.push(answer.ok);
  });
  // The names count from 1 in each document, as those of pages do.
  const script = `window.pushes = [];
    pagePort.listen('test.onEvent', (push) => pushes.push(push.subscriptionId));
    for (let each = 1; each <= 10; each++) void pagePort.request('test.subscribe', 'stream-' + each);`;
  const window = shell.openWindow({ path: '/~blank', bridgeScript: script, scriptArguments: [] });
  for (let load = 1; load <= 21; load++) {
    await until(() => results.length === load * 10, `ten streams of document ${load}`);
    if (load <= 20) window.reload();
  }
  expect(results).not.toContain(false);
  await until(() => open === 10, 'the end of the old streams');
  await until(async () => (await run<string[]>(window, 'pushes')).length === 10, 'the pushes');
  window.destroy();
  await until(() => open === 0, 'the end of all streams');
});
