import { spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { createLogger } from '../../common/logger.ts';
import { endOf, killChromium } from './chromium-process.ts';
import { commonSwitches } from './chromium-switches.ts';
import { DevToolsPipe, type DevToolsSession } from './devtools.ts';
import { programEnvironment } from './program-environment.ts';

const logger = createLogger('desktop');

const A4_INCHES = { paperWidth: 8.27, paperHeight: 11.69 };
/** What a PDF tells screen readers makes it three times as large, and as long in coming. Longer documents do without. */
const MOST_TOLD = 500_000;
/** So much of a PDF comes at once. */
const PART_BYTES = 256 * 1024;

/**
 * Prints an HTML document in a Chromium of its own, which shows no window: that of the application can't print what it doesn't
 * show. No script of the document runs. The PDF comes part by part, since it can be much larger than the document.
 */
export async function* printToPdf(chromium: string, html: string): AsyncGenerator<Uint8Array> {
  const directory = await mkdtemp(join(tmpdir(), 'zelu-print-'));
  const child = spawn(chromium, ['--headless', '--remote-debugging-pipe', ...commonSwitches(directory)], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    detached: true,
    env: programEnvironment(),
  });
  const ended = endOf(child).catch((failure) => logger.error('Chromium could not be started:', failure));
  const [, , , output, input] = child.stdio as [null, null, null, Writable, Readable];
  try {
    const pipe = new DevToolsPipe(output, input, (failure) => logger.error('A DevTools listener failed:', failure));
    const page = await openPage(pipe);
    const loaded = new Promise<void>((resolve) => page.on('Page.loadEventFired', () => resolve()));
    await page.send('Page.setDocumentContent', { frameId: page.targetId, html });
    // Should Chromium end meanwhile, the next command fails.
    await Promise.race([loaded, ended]);
    yield* print(page, html.length <= MOST_TOLD);
  } finally {
    killChromium(child.pid);
    await ended;
    await rm(directory, { recursive: true, force: true, maxRetries: 3 }).catch(() => {});
  }
}

async function openPage(pipe: DevToolsPipe): Promise<DevToolsSession> {
  const { targetId } = await pipe.browser.send('Target.createTarget', { url: 'about:blank' });
  const { sessionId } = await pipe.browser.send('Target.attachToTarget', { targetId, flatten: true });
  const page = pipe.session(sessionId, targetId);
  await page.send('Emulation.setScriptExecutionDisabled', { value: true });
  await page.send('Page.enable');
  return page;
}

async function* print(page: DevToolsSession, generateTaggedPDF: boolean): AsyncGenerator<Uint8Array> {
  const { stream: handle = '' } = await page.send('Page.printToPDF', {
    ...A4_INCHES,
    preferCSSPageSize: true,
    printBackground: true,
    generateTaggedPDF,
    transferMode: 'ReturnAsStream',
  });
  for (let isComplete = false; !isComplete; ) {
    const { data, base64Encoded, eof } = await page.send('IO.read', { handle, size: PART_BYTES });
    yield Buffer.from(data, base64Encoded ? 'base64' : 'utf8');
    isComplete = eof;
  }
}
