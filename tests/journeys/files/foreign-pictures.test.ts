import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { crc32, deflateSync } from 'node:zlib';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { storeSession, waitForUser } from '../../support/account.ts';
import { text } from '../../support/documents.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';
import { storeConversations } from '../../support/stored-chats.ts';
import { storeText } from '../../support/stored-files.ts';

/** Drawings of others, some of which would keep a page busy for minutes, wherever Zelu shows pictures. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const svg = (content: string, attributes = 'width="200" height="100"') =>
  `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}>${content}</svg>`;

/** Ten copies of ten copies of …, a hundred thousand million squares in two kilobytes. */
const copies = Array.from({ length: 11 }, (_, index) => `<g id="g${index + 1}">${`<use href="#g${index}"/>`.repeat(10)}</g>`);
const blur = '<feTurbulence baseFrequency=".9" numOctaves="9"/><feGaussianBlur stdDeviation="200"/><feMorphology radius="99"/>';
const SLOW = {
  'Copies.svg': svg(`<defs><rect id="g0" width="1" height="1"/>${copies.join('')}</defs><use href="#g11"/>`),
  'Filters.svg': svg(`<filter id="f">${blur.repeat(50)}</filter>${'<rect width="4000" height="4000" filter="url(#f)"/>'.repeat(50)}`),
};
const PAGE = '<div xmlns="http://www.w3.org/1999/xhtml" style="font: 40px sans-serif; background: gold">Harbour</div>';
const SOUND = {
  'Plain.svg': svg('<rect width="200" height="100" fill="teal"/>'),
  'Page.svg': svg(`<foreignObject width="200" height="100">${PAGE}</foreignObject>`),
  'Outside.svg': svg('<image href="http://pictures.example/told.png" width="50" height="50"/><circle cx="99" cy="50" r="40" fill="red"/>'),
  'Sizeless.svg': svg('<rect width="24" height="12" fill="navy"/>', 'viewBox="0 0 24 12"'),
};
const files = Object.entries({ 'Copies.svg': SLOW['Copies.svg'], ...SOUND }).map(([name, content]) => ({
  ...text(name, content),
  mimeType: 'image/svg+xml',
}));

/** A picture of 30 KB that takes a gigabyte to draw. */
const SIDE = 16_000;
const chunk = (type: string, data: Uint8Array = new Uint8Array()) => {
  const content = Buffer.concat([Buffer.from(type), data]);
  return Buffer.concat([uint32(data.length), content, uint32(crc32(content))]);
};
const uint32 = (value: number) => Buffer.from(Uint32Array.of(value).buffer).reverse();
const hugePng = () =>
  Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', Buffer.concat([uint32(SIDE), uint32(SIDE), Uint8Array.of(1, 0, 0, 0, 0)])),
    chunk('IDAT', deflateSync(Buffer.alloc(SIDE * (1 + SIDE / 8)))),
    chunk('IEND'),
  ]);

/** A busy computer makes a page wait as well, but not for so long. */
const LONG_MS = 4000;

/** The web: a proxy that has all pictures. */
const asked: string[] = [];
const web = createServer(({ url = '' }, response) => {
  asked.push(url);
  const name = new URL(url).pathname.slice(1);
  if (name === 'Huge.png') return response.writeHead(200, { 'Content-Type': 'image/png' }).end(hugePng());
  const found = { ...SLOW, ...SOUND }[name];
  response.writeHead(found ? 200 : 404, { 'Content-Type': 'image/svg+xml' }).end(found);
});
web.on('connect', (_, socket) => socket.end('HTTP/1.1 403 Forbidden\r\n\r\n'));
afterAll(() => web.close());

let start: () => Promise<Page>;

beforeAll(async () => {
  await new Promise<void>((resolve) => web.listen(0, '127.0.0.1', resolve));
  const proxy = `http://127.0.0.1:${(web.address() as AddressInfo).port}`;
  start = async () => {
    page = await (await journey.restart({ http_proxy: proxy, https_proxy: proxy })).page();
    await waitForUser(page);
    // How long the page has stood still at most.
    await page.evaluate(() => {
      let last = performance.now();
      Object.assign(window, { longest: 0 });
      setInterval(() => {
        Object.assign(window, { longest: Math.max((window as never as { longest: number }).longest, performance.now() - last) });
        last = performance.now();
      }, 10);
    });
    return page;
  };
  await storeSession(journey.service, journey.home);
  const pictures = [...Object.keys(SLOW), ...Object.keys(SOUND)].map((name) => `![${name}](http://pictures.example/${name})`);
  await storeConversations(journey, {
    Drawings: [{ role: 'assistant', text: `Here they are:\n\n${pictures.join('\n\n')}` }],
    Huge: [{ role: 'assistant', text: '![Huge.png](http://pictures.example/Huge.png)' }],
  });
  await start();
});

const openFile = async (name: string, content: string) => openLink(page, `zelu://resource?id=${await storeText(page, name, content)}`);
const longestStop = () => page.evaluate(() => (window as never as { longest: number }).longest);
const tile = (name: string) => page.locator(`[data-tooltip^="${name}"] img`);
const sizes = (name: string) =>
  page.getByRole('button', { name, exact: true }).evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight]);

it('takes them with a message, also after a restart', async () => {
  for (const isRestored of [false, true]) {
    if (isRestored) await start();
    await page.getByRole('button', { name: 'New chat' }).click();
    if (!isRestored) await page.locator('input[type=file]').last().setInputFiles(files);
    for (const name of Object.keys(SOUND)) await tile(name).and(page.locator('[data-image-loaded=true]')).waitFor();
    expect(await page.getByRole('button', { name: /^Remove attachment/ }).count()).toBe(files.length);
    expect(await longestStop()).toBeLessThan(LONG_MS);
    await shoot(page, `foreign-attachments-${isRestored}`);
  }
});

it('shows those of an answer, which come from the web', async () => {
  await page.getByText('Drawings', { exact: true }).first().click();
  await page.getByText('Here they are:').waitFor();
  await expect.poll(() => page.locator('[data-image-fallback]').count()).toBe(2);
  for (const name of ['Plain.svg', 'Page.svg', 'Outside.svg']) await expect.poll(() => sizes(name)).toEqual([200, 100]);
  await expect.poll(() => sizes('Sizeless.svg')).toEqual([1024, 512]);
  expect(await longestStop()).toBeLessThan(LONG_MS);
  await shoot(page, 'foreign-answer');
  expect(asked).not.toContain('http://pictures.example/told.png');
});

it('shows those of files, also while they are edited', async () => {
  let framesBegun = 0;
  page.on('frameattached', () => framesBegun++);
  await openFile('Copies.svg', SLOW['Copies.svg']);
  await page.getByRole('button', { name: 'Retry' }).waitFor();
  // The answer holds the same drawing, which isn't tried again.
  expect(framesBegun).toBe(0);
  await openFile('Plain.svg', SOUND['Plain.svg']);
  await page.locator('[data-image-viewer-trigger]:visible').waitFor();
  await shoot(page, 'foreign-file');

  await openFile('Harbour.md', '# Harbour\n\n![Copies](http://pictures.example/Copies.svg)\n\n![Plan](http://pictures.example/Plain.svg)');
  const plan = page.locator('img[alt=Plan]:visible');
  const width = () => plan.evaluate((image: HTMLImageElement) => image.naturalWidth);
  await expect.poll(width).toBe(200);
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  await page.locator('[data-markdown-editor]').waitFor();
  await expect.poll(width).toBe(200);
  expect(await longestStop()).toBeLessThan(LONG_MS);
  await shoot(page, 'foreign-markdown');
});

it('goes on while a huge picture is drawn, or given up', async () => {
  await page.getByText('Huge', { exact: true }).first().click();
  const picture = page.getByRole('button', { name: 'Huge.png', exact: true }).and(page.locator('[data-loaded]'));
  await picture.or(page.locator('[data-image-fallback]:visible')).first().waitFor();
  // It would be drawn only now.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  expect(await longestStop()).toBeLessThan(LONG_MS);
  await shoot(page, 'foreign-huge');
});
