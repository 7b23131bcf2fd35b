import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { chromium, type Frame, type Page } from 'playwright-core';
import { beforeAll, describe, expect, it } from 'vitest';
import { waitForUser } from '../../support/account.ts';
import { openTwoWindows } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';
import { storeText } from '../../support/stored-files.ts';
import { until } from '../../support/wait.ts';

/** Files that others have written, as Zelu's pages and those of shared links show them. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  [page] = await openTwoWindows(journey);
  await waitForUser(page);
});

const upload = (fileName: string, text: string) => storeText(page, fileName, text);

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

/** Tells what of WebRTC there is in itself and in the frames that it opens. */
const CALLER = `<!doctype html><body><script>
  const found = [];
  const tell = (place) => "top[0].postMessage('" + place + ": ' + typeof RTCPeerConnection + typeof webkitRTCPeerConnection, '*');";
  const script = (text) => '<script>' + text + '</' + 'script>';
  const open = (attributes) => document.body.appendChild(Object.assign(document.createElement('iframe'), attributes));
  addEventListener('message', ({ data }) => {
    found.push(data);
    document.body.dataset.found = found.sort().join();
  });
  document.write(script(tell('deck')));
  open({ srcdoc: script(tell('frame')) });
  open({ srcdoc: script(tell('sandbox')), sandbox: 'allow-scripts' });
  open({ srcdoc: script('document.write(' + JSON.stringify('<iframe srcdoc="' + script(tell('inner frame')) + '"></iframe>').replaceAll('</', '<\\\\/') + ')') });
  try {
    const { RTCPeerConnection } = open({}).contentWindow;
    found.push('empty frame: ' + typeof RTCPeerConnection);
  } catch {}
</script>`;

let deck: string;

async function previewOf(resourceId: string): Promise<string> {
  const answer = await page.evaluate((resourceId) => window.zelu?.resource.previewHtml({ resourceId }), resourceId);
  if (!answer?.ok) throw new Error(answer?.message);
  return answer.url;
}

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
  const url = await previewOf(deck);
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

it('lets no deck send packets, nor the frames in it', async () => {
  let connections = 0;
  const server = createServer(() => connections++).listen(0, '127.0.0.1');
  journey.endsWith(() => server.close());
  await once(server, 'listening');
  // A name could tell something, too.
  const link = `<link rel="preconnect" href="http://told.localhost:${(server.address() as AddressInfo).port}">`;
  const shown = await frame(await previewOf(await upload('Call.html', CALLER + link)));
  const places = ['deck', 'frame', 'inner frame', 'sandbox'];
  await expect
    .poll(() => shown.locator('body').getAttribute('data-found'))
    .toBe(places.map((place) => `${place}: undefinedundefined`).join());
  expect(connections).toBe(0);
  await page.evaluate(() => document.querySelector('iframe')?.remove());
});

it("gives a browser's menu and keys to nobody who is in a deck", async () => {
  const shown = await frame(await previewOf(deck));
  await shown.evaluate(() => {
    const kept: string[] = [];
    Object.assign(window, { kept });
    const note = (event: Event) => setTimeout(() => event.defaultPrevented && kept.push(event.type));
    for (const type of ['contextmenu', 'keydown']) addEventListener(type, note, { capture: true });
  });
  await page.evaluate(() => {
    const heard: string[] = [];
    Object.assign(window, { heard });
    const listener = (event: KeyboardEvent) => {
      heard.push(event.key);
      // Like a page with unsaved text, it asks first.
      event.preventDefault();
    };
    addEventListener('keydown', listener);
  });
  await shown.getByRole('heading').click({ button: 'right' });
  await page.keyboard.press('Control+p');
  await page.keyboard.press('F5');
  await expect
    .poll(() => shown.evaluate(() => (window as unknown as { kept: string[] }).kept))
    .toEqual(['contextmenu', 'keydown', 'keydown']);
  // They may be the application's own.
  await expect.poll(() => page.evaluate(() => (window as unknown as { heard: string[] }).heard)).toEqual(['p', 'F5']);
  await page.evaluate(() => document.querySelector('iframe')?.remove());
});

it.each([
  ['a web site', () => `${journey.service.site}policies/terms-of-use/`],
  ['the application', () => 'http://app.zelu.localhost/'],
])('lets no script of a file bring %s into its frame', async (_, address) => {
  const url = await previewOf(deck);
  const shown = await frame(url);
  await shown.locator('#btn-next').waitFor();
  await shown.evaluate((address) => void location.assign(address), address());
  await expect.poll(() => shown.url()).toMatch(/^chrome-error:/);
  await page.evaluate(() => document.querySelector('iframe')?.remove());
});

it('shows no file at an address that it has not given out', async () => {
  const url = await previewOf(deck);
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

describe('a public link', () => {
  let visitor: Page;

  beforeAll(async () => {
    const browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
    journey.endsWith(() => browser.close());
    visitor = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  });

  /** Opens the file's link where nobody is signed in. */
  async function visit(resourceId: string): Promise<void> {
    const answer = await page.evaluate((resourceId) => window.zelu?.resource.createShare({ resourceId }), resourceId);
    if (!answer?.ok) throw new Error(answer?.message);
    await visitor.goto(answer.value.shareUrl);
  }

  it('shows Markdown with its tables, and nothing of the web', async () => {
    const asked: string[] = [];
    visitor.on('request', (request) => asked.push(new URL(request.url()).hostname));
    const table = '| Pier | Boats |\n|---|--:|\n| North | 12 |\n| South | 7 |';
    await visit(
      await upload(
        'Harbour.md',
        `# Ferries\n\nThey leave at *seven*. ![A map](https://example.com/a.png)\n\n${table}\n\n## Later\n\n- One\n- Two`,
      ),
    );
    expect(await visitor.getByRole('heading', { level: 1 }).textContent()).toBe('Harbour.md');
    expect(await visitor.getByRole('cell').allTextContents()).toEqual(['North', '12', 'South', '7']);
    await shoot(visitor, 'shared-markdown');
    await visitor.emulateMedia({ colorScheme: 'dark' });
    await shoot(visitor, 'shared-markdown-dark');
    await visitor.emulateMedia({ colorScheme: 'light' });
    expect(new Set(asked)).toEqual(new Set(['www.zelu.localhost']));
  });

  it('plays a deck in a frame that reaches nothing of the site', async () => {
    await visit(deck);
    const shown = visitor.frameLocator('iframe');
    await shown.locator('body[data-found="nothing"]').waitFor({ state: 'attached' });
    await shown.getByRole('link', { name: 'A web site' }).click();
    await shown.locator('#btn-next').click();
    await shown.getByRole('heading', { name: 'Second slide' }).waitFor();
    await shoot(visitor, 'shared-deck');
  });

  it('shows a drawing that can not run as a page', async () => {
    const script = "<script>document.documentElement.setAttribute('data-ran', '')</script>";
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="900" height="500"><rect width="900" height="500" fill="teal"/>${script}</svg>`;
    await visit(await upload('Drawing.svg', drawing));
    const picture = visitor.getByRole('img', { name: 'Drawing.svg' });
    await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(900);
    await shoot(visitor, 'shared-picture');
    await visitor.goto(await picture.evaluate((image: HTMLImageElement) => image.src));
    expect(await visitor.locator('svg').getAttribute('data-ran')).toBeNull();
  });

  it('plays sound from where the visitor wants', async () => {
    await visit(await upload('Waves.wav', silence(60)));
    const sound = visitor.locator('audio');
    await expect.poll(() => sound.evaluate((audio: HTMLAudioElement) => audio.duration)).toBe(60);
    await sound.evaluate((audio: HTMLAudioElement) => (audio.currentTime = 50));
    await expect.poll(() => sound.evaluate((audio: HTMLAudioElement) => audio.seeking || audio.currentTime)).toBe(50);
    await shoot(visitor, 'shared-sound');
  });

  it('offers other files for download, until the link ends', async () => {
    const file = await upload('Plan für Anna.bin', '\0\x01\x02');
    await visit(file);
    await shoot(visitor, 'shared-other');
    const download = visitor.waitForEvent('download');
    await visitor.getByRole('link', { name: 'Download' }).click();
    expect((await download).suggestedFilename()).toBe('Plan für Anna.bin');
    await page.evaluate((resourceId) => window.zelu?.resource.delete({ resourceId }), file);
    await visitor.reload();
    await visitor.getByRole('heading', { name: 'This link has expired.' }).waitFor();
  });
});

/** So many seconds of a WAV file, in signs that take one byte each. */
function silence(seconds: number): string {
  const header = Buffer.from('RIFF____WAVEfmt \x10\0\0\0\x01\0\x01\0\x40\x1f\0\0\x40\x1f\0\0\x01\0\x08\0data____', 'latin1');
  const size = seconds * 8000;
  header.writeUInt32LE(size + 36, 4);
  header.writeUInt32LE(size, 40);
  return header.toString('latin1') + '\x40'.repeat(size);
}
