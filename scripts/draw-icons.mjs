import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { environment } from '../platform/environment.mjs';

/** Draws all icon files from `resources/icon.svg`. Run it after a change of the drawing; its results are committed. */

const resources = fileURLToPath(new URL('../resources', import.meta.url));
const drawing = readFileSync(join(resources, 'icon.svg'), 'utf8');

const PETROL = '#06717a';
/** The development build has the colours the other way round, so that nobody confuses the two. */
const development = drawing.replace(PETROL, '#d7eff1').replace('#ffffff', PETROL);
/** The menu bar of macOS tints a black glyph, which fills its whole square. */
const glyph = drawing
  .replace(/<rect[^>]*>/, '')
  .replace('#ffffff', '#000000')
  .replace('0 0 64 64', '15 15 34 34');

const browser = await chromium.launch({ executablePath: environment.ZELU_TEST_CHROMIUM ?? '/usr/bin/chromium' });

async function png(svg, size) {
  const page = await browser.newPage({ viewport: { width: size, height: size } });
  await page.setContent(`<style>body { margin: 0 } svg { display: block; width: ${size}px }</style>${svg}`);
  const image = await page.screenshot({ omitBackground: true });
  await page.close();
  return image;
}

/** An icon file of Windows: a directory of images, each a whole PNG file. */
async function ico(svg, sizes = [16, 24, 32, 48, 64, 256]) {
  const images = await Promise.all(sizes.map((size) => png(svg, size)));
  const header = Buffer.alloc(6 + 16 * sizes.length);
  header.writeUInt16LE(1, 2);
  header.writeUInt16LE(sizes.length, 4);
  let offset = header.length;
  for (const [index, image] of images.entries()) {
    const entry = 6 + 16 * index;
    // A size of 256 is written as 0.
    header.writeUInt8(sizes[index] % 256, entry);
    header.writeUInt8(sizes[index] % 256, entry + 1);
    header.writeUInt16LE(1, entry + 4);
    header.writeUInt16LE(32, entry + 6);
    header.writeUInt32LE(image.length, entry + 8);
    header.writeUInt32LE(offset, entry + 12);
    offset += image.length;
  }
  return Buffer.concat([header, ...images]);
}

const files = {
  'icons/icon.png': await png(drawing, 256),
  'icons/icon-128.png': await png(drawing, 128),
  'icons/icon.ico': await ico(drawing),
  'icons/trayTemplate.png': await png(glyph, 16),
  'icons/trayTemplate@2x.png': await png(glyph, 32),
  'icons/dev/icon.png': await png(development, 256),
  'icons/dev/icon-128.png': await png(development, 128),
  'icons/dev/icon.ico': await ico(development),
};
mkdirSync(join(resources, 'icons', 'dev'), { recursive: true });
for (const [name, contents] of Object.entries(files)) writeFileSync(join(resources, name), contents);
await browser.close();
