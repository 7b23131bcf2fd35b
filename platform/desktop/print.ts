import { spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { createLogger } from '../../common/logger.ts';
import { withTimeLimit } from '../../common/time.ts';
import { endOf, killChromium } from './chromium-process.ts';
import { commonSwitches } from './chromium-switches.ts';
import { DevToolsPipe, type DevToolsSession } from './devtools.ts';
import { programEnvironment } from './program-environment.ts';

const logger = createLogger('desktop');

const A4_INCHES = { paperWidth: 8.27, paperHeight: 11.69 };
/** So much of a PDF comes at once. */
const PART_BYTES = 1024 * 1024;
/** More than a book of thousands of pages takes. */
const PATIENCE_MS = 5 * 60_000;

/**
 * Prints an HTML document in a Chromium of its own, which shows no window: that of the application can't print what it doesn't
 * show. No script of the document runs.
 */
export async function printToPdf(chromium: string, html: string): Promise<Uint8Array> {
  const directory = await mkdtemp(join(tmpdir(), 'zelu-print-'));
  const child = spawn(chromium, ['--headless', '--remote-debugging-pipe', ...commonSwitches(directory)], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    detached: true,
    env: programEnvironment(),
  });
  const ended = endOf(child);
  const [, , , output, input] = child.stdio as [null, null, null, Writable, Readable];
  try {
    const pipe = new DevToolsPipe(output, input, (failure) => logger.error('A DevTools listener failed:', failure));
    const printed = Promise.race([print(pipe, html), ended.then(() => Promise.reject(new Error('Chromium has ended')))]);
    return await withTimeLimit(printed, PATIENCE_MS, () => new Error('Printing took too long'));
  } finally {
    killChromium(child.pid);
    await ended.catch(() => {});
    await rm(directory, { recursive: true, force: true, maxRetries: 3 }).catch(() => {});
  }
}

async function print(pipe: DevToolsPipe, html: string): Promise<Uint8Array> {
  const { targetId } = await pipe.browser.send('Target.createTarget', { url: 'about:blank' });
  const { sessionId } = await pipe.browser.send('Target.attachToTarget', { targetId, flatten: true });
  const page = pipe.session(sessionId, targetId);
  await page.send('Emulation.setScriptExecutionDisabled', { value: true });
  await page.send('Page.enable');
  const loaded = new Promise<void>((resolve) => page.on('Page.loadEventFired', () => resolve()));
  await page.send('Page.setDocumentContent', { frameId: targetId, html });
  await loaded;
  const { stream } = await page.send('Page.printToPDF', {
    ...A4_INCHES,
    preferCSSPageSize: true,
    printBackground: true,
    transferMode: 'ReturnAsStream',
  });
  return readAll(page, stream as string);
}

async function readAll(page: DevToolsSession, handle: string): Promise<Uint8Array> {
  const parts: Buffer[] = [];
  for (let isComplete = false; !isComplete; ) {
    const { data, base64Encoded, eof } = await page.send('IO.read', { handle, size: PART_BYTES });
    parts.push(Buffer.from(data, base64Encoded ? 'base64' : 'utf8'));
    isComplete = eof;
  }
  return Buffer.concat(parts);
}
