/*
 * Sends the desktop shell's window towards pages of another server, and checks that the
 * application's own page stays or comes back. A small HTTP server on the loopback address plays
 * the other site and notes in `asked` the paths it is asked for, so an empty list proves that no
 * request got through. Shell and server serve the whole run, while each test gets a new window, a
 * new DevTools session and an emptied list. The last test ends the interception first, to see what
 * such a page would find.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import type { DevToolsSession } from '../../../platform/desktop/devtools.ts';
import type { DesktopShell, PageWindow } from '../../../platform/desktop/shell.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openBlank, openShell, run } from '../../support/shell.ts';
import { until } from '../../support/wait.ts';

/** Pages of others never get into an application window, and would find nothing of the application there. */

const journey = prepareJourneys({ isContinued: true });
let shell: DesktopShell;
let window: PageWindow;
let session: DevToolsSession;
/** What was asked of a server that isn't the application's. Its page tells whether it sees the way to the main process. */
const asked: string[] = [];
const server = createServer(({ url = '' }, response) => {
  if (url !== '/favicon.ico') asked.push(url);
  response.setHeader('Content-Type', 'text/html');
  // The page reports by a second request. The names it finds become part of the path, joined by
  // commas, so a bare "/sees-" means that it found none of the three.
  response.end("<script>fetch('/sees-' + ['port', 'shell', 'zeluSend'].filter((name) => name in window))</script>");
});
let foreign: string;

const hasPort = () => until(() => run(window, '"port" in window && origin === "http://app.zelu.localhost"'), 'the application’s page');
const asBrowser = (url: string) => session.send('Page.navigate', { url });

beforeAll(async () => {
  shell = await openShell(journey);
  // Port 0 lets the system pick a free port, which can be read only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  foreign = `127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());
beforeEach(async () => {
  asked.length = 0;
  const last = window;
  // The new window opens before the last one goes, so the shell isn't left without any in between.
  // Before the first test there is no last one.
  window = openBlank(shell);
  session = await window.opened;
  last?.destroy();
  await hasPort();
});

/**
 * Only the port differs from the application's origin here, so a check of the host name alone
 * would let this address in.
 */
const sameHost = () => `http://${foreign.replace('127.0.0.1', 'app.zelu.localhost')}/`;

it.each([
  ['another site', () => `http://${foreign}/`],
  ['another port of the same host', sameHost],
  ['a file', () => 'file:///etc/hostname'],
])('stays when the browser is sent to %s', async (_, address) => {
  const { document } = window;
  expect((await asBrowser(address())).errorText).toBe('net::ERR_ABORTED');
  expect([window.document, asked]).toEqual([document, []]);
});

it.each(['about:blank', 'chrome://version/', 'data:text/html,hello'])('comes back from %s', async (address) => {
  const { document } = window;
  await asBrowser(address);
  // The document can be undefined between two pages, which mustn't count as the new one.
  await until(() => window.document && window.document !== document, 'a new document');
  await hasPort();
});

it('opens nothing that a page submits or that is dropped onto it', async () => {
  await run(
    window,
    `const form = document.body.appendChild(document.createElement('form'));
    form.action = 'http://${foreign}/submitted';
    form.target = '_blank';
    form.submit()`,
    true,
  );
  const link = { items: [{ mimeType: 'text/uri-list', data: `http://${foreign}/dropped` }], dragOperationsMask: 1 };
  const file = { items: [], files: ['/etc/hostname'], dragOperationsMask: 1 };
  for (const data of [link, file]) {
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      await session.send('Input.dispatchDragEvent', { type, x: 100, y: 100, data });
    }
  }
  // Whatever was set off before this is through when it has been answered.
  await asBrowser('about:blank');
  await hasPort();
  // A form sent to "_blank" would show up as a second page here, even if its request never reached
  // the server.
  const { targetInfos } = await session.send('Target.getTargets');
  expect([targetInfos.filter(({ type }) => type === 'page').length, asked]).toEqual([1, []]);
});

it('lets no page in after a crash, and loads its own anew', async () => {
  const crashed = new Promise<void>((resolve) => window.once('render-process-gone', () => resolve()));
  // The command may fail along with the page, so its outcome is ignored and the event, listened
  // for beforehand, tells of the crash.
  session.send('Page.crash').catch(() => {});
  await crashed;
  expect(window.document).toBeUndefined();
  expect((await asBrowser(`http://${foreign}/`)).errorText).toBe('net::ERR_ABORTED');
  window.reload();
  await hasPort();
  expect([window.document?.ended, asked]).toEqual([false, []]);
});

it('shows a page of others nothing, should one get in after all', async () => {
  const { document } = window;
  await session.send('Fetch.disable');
  await asBrowser(sameHost());
  // Two requests are due: one for the page itself, and one for its report.
  await until(() => asked.length === 2, 'what the page sees');
  expect(asked).toEqual(['/', '/sees-']);
  await until(() => window.document && window.document !== document, 'the application’s page');
});
