import { execFileSync } from 'node:child_process';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { connectToWindows, loadedPages, TestApplication, TestHome } from '../tests/support/application.ts';
import { startDesktop, type TestDesktop } from '../tests/support/desktop.ts';
import { until } from '../tests/support/wait.ts';
import { report } from './support.ts';

let desktop: TestDesktop;
let home: TestHome;
let application: TestApplication;

beforeAll(async () => {
  desktop = await startDesktop();
  home = new TestHome();
});
afterAll(async () => {
  await application.stop();
  await desktop.close();
  home.remove();
});

/** Looks at the page and lets go of it again: a page that is driven from outside believes itself visible. */
async function look<T>(work: (page: ReturnType<typeof loadedPages>[number]) => Promise<T>): Promise<T> {
  const browser = await connectToWindows(home);
  try {
    return await work(await until(() => loadedPages(browser)[0], 'the page'));
  } finally {
    await browser.close();
  }
}

const framesOf = (page: ReturnType<typeof loadedPages>[number]) => page.evaluate('horizonFrames') as Promise<number[]>;

it('paints no horizon that nobody sees', async () => {
  // Without a graphics card, Chromium offers WebGL only with this switch.
  application = new TestApplication({ desktop, home, env: { JOURNEY_SWITCHES: '--enable-unsafe-swiftshader' } });
  await application.waitForOutput('first main window shown');
  await look(async (page) => {
    await page.addInitScript(() => {
      const horizonFrames: number[] = [];
      Object.assign(window, { horizonFrames });
      const { drawArrays } = WebGLRenderingContext.prototype;
      WebGLRenderingContext.prototype.drawArrays = function (...values) {
        horizonFrames.push(Date.now());
        drawArrays.apply(this, values);
      };
    });
    await page.reload();
    await until(async () => (await framesOf(page)).length > 3, 'the moving horizon');
  });
  execFileSync('xdotool', ['key', 'alt+F4'], { env: { ...process.env, ...desktop.env } });
  await sleep(1500);
  const start = Date.now();
  await sleep(10_000);
  const end = Date.now();
  const frames = (await look(framesOf)).filter((time) => time > start && time < end).length;
  report({ name: 'horizon frames in ten seconds of a hidden window', value: frames, unit: 'frames', most: 0 });
  expect(frames).toBe(0);
});
