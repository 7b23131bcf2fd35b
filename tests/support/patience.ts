import { join } from 'node:path';
import type { CDPSession } from 'playwright-core';
import type { TestApplication } from './application.ts';

/** For journeys in which a process hangs for certain: the launcher gives it up in half a second, not in ten. */
export const SHORT_PATIENCE = { NODE_OPTIONS: `--import="${join(import.meta.dirname, 'patience.mjs')}"` };

/** Makes a page hang, and has the main process of an application with `SHORT_PATIENCE` notice it soon. The page gives no answer. */
export function hang(page: CDPSession, application: TestApplication): Promise<unknown> {
  const answer = page.send('Runtime.evaluate', { expression: 'for (;;);' });
  process.kill(application.processOf('main.js'), 'SIGUSR2');
  return answer;
}
