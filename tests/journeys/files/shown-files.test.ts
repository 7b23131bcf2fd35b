import type { Frame, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';
import { until } from '../../support/wait.ts';

/** Files that others have written, as Zelu's pages and those of shared links show them. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  [page] = await openTwoWindows(journey);
});

/** Stores a file that the page makes, since bytes don't travel to it. */
const upload = (fileName: string, text: string) =>
  page.evaluate(
    async ([fileName, text]) => {
      const [, resType = ''] = fileName.split('.');
      const content = new TextEncoder().encode(text);
      const answer = await window.zelu?.resource.upload({ content, fileName, resType, resFrom: 'uploads', resFromId: '0' });
      return answer?.ok ? answer.resourceId : '';
    },
    [fileName, text] as const,
  );

/** A deck of older times, whose slides change with its button. */
const DECK = `<!doctype html><html><head><title>Harbour</title></head><body>
<div id="stage"><div id="deck">
  <section class="slide active"><h1>First slide</h1><a href="https://example.com/">A web site</a> <a href="#end">The end</a></section>
  <section class="slide"><h1 id="end">Second slide</h1></section>
</div></div>
<div id="progress" style="width: 50%"></div>
<div id="controls"><button id="btn-full">F</button><span id="page-indicator">1 / 2</span><button id="btn-next">›</button></div>
<script>
  const [first, second] = document.querySelectorAll('.slide');
  document.getElementById('btn-next').onclick = () => { first.classList.replace('active', 'before'); second.classList.add('active'); };
  document.getElementById('btn-full').onclick = () => document.documentElement.requestFullscreen();
  let found = 'nothing';
  try { found = parent.document.title; } catch {}
  fetch('http://app.zelu.localhost/').then(() => { found = 'a server'; }, () => {}).then(() => { document.body.dataset.found = found; });
</script></body></html>`;

let deck: string;

/** Puts the address into a frame, as the page of a file does. */
async function frame(url: string): Promise<Frame> {
  await page.evaluate((url) => {
    const frame = document.createElement('iframe');
    frame.setAttribute('sandbox', 'allow-scripts');
    Object.assign(frame, { allow: 'fullscreen', referrerPolicy: 'no-referrer', src: url });
    frame.style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%; z-index: 1000; border: 0';
    document.body.append(frame);
  }, url);
  return until(() => page.frames().find((frame) => frame.url() === url), 'the frame');
}

it('plays a deck that reaches nothing of the application', async () => {
  deck = await upload('Harbour.html', DECK);
  const answer = await page.evaluate((resourceId) => window.zelu?.resource.previewHtml({ resourceId }), deck);
  const { url } = answer as { url: string };
  const shown = await frame(url);
  await shown.locator('body[data-found="nothing"]').waitFor({ state: 'attached' });
  expect(await shown.getByRole('heading').count()).toBe(1);
  await shoot(page, 'deck');

  await shown.getByRole('link', { name: 'A web site' }).click();
  await shown.getByRole('link', { name: 'The end' }).click();
  await shown.locator('#btn-next').click();
  await shown.getByRole('heading', { name: 'Second slide' }).waitFor();
  await expect.poll(() => shown.url()).toBe(`${url}#end`);
  await shown.locator('#btn-full').click();
  await expect.poll(() => shown.evaluate(() => document.fullscreenElement !== null)).toBe(true);
  await shoot(page, 'deck-full-screen');
  await page.evaluate(() => document.querySelector('iframe')?.remove());
});

it('shows no file at an address that it has not given out', async () => {
  const answer = await page.evaluate((resourceId) => window.zelu?.resource.previewHtml({ resourceId }), deck);
  const { url } = answer as { url: string };
  const other = await upload('Other.html', '<h1>Another file</h1>');
  await page.evaluate(
    (url) => {
      const frame = document.createElement('iframe');
      frame.src = url;
      document.body.append(frame);
    },
    url.replace(deck, other),
  );
  const refused = await until(() => page.frames().find((frame) => frame.url().startsWith('chrome-error:')), 'the error page');
  expect(await refused.getByText('Another file').count()).toBe(0);
});
