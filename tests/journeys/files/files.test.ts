import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';
import { LiveData } from '../../support/live-data.ts';

/** A user who stores photos and finds them again by their looks. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let live: LiveData;

beforeAll(async () => {
  live = await LiveData.start(journey);
});

interface Photo {
  readonly name: string;
  readonly mimeType: string;
  readonly buffer: Buffer;
}

/** Red on the left and blue on the right; every third was taken upright, with the camera on its side. */
async function takePhotos(count: number): Promise<Photo[]> {
  const half = { create: { width: 600, height: 800, channels: 3, background: 'blue' } } as const;
  const scene = sharp({ create: { width: 1200, height: 800, channels: 3, background: 'red' } }).composite([
    { input: half, left: 600, top: 0 },
  ]);
  return Promise.all(
    Array.from({ length: count }, async (_, index) => ({
      name: `Photo ${index}.jpg`,
      mimeType: 'image/jpeg',
      buffer: await scene
        .clone()
        .withMetadata({ orientation: index % 3 === 0 ? 6 : 1 })
        .jpeg()
        .toBuffer(),
    })),
  );
}

async function openWith(files: Photo[]): Promise<Page> {
  const page = await live.open();
  await page.getByText('Signed in').waitFor();
  await page.getByLabel('Add files').setInputFiles(files);
  await page.locator(`section[data-count="${files.length}"]`).waitFor();
  return page;
}

const press = (page: Page, name: string) => page.getByRole('button', { name }).click();
const pictures = (page: Page) => page.locator('[data-memory-row] [data-shape]:not([data-measuring])');

/** Answers how many pictures the page has made of fetched bytes since. */
async function watchPictures(page: Page): Promise<() => Promise<number>> {
  await page.evaluate(() => {
    const create = URL.createObjectURL;
    Object.assign(window, { made: 0 });
    URL.createObjectURL = (blob) => {
      (window as unknown as { made: number }).made++;
      return create(blob);
    };
  });
  return () => page.evaluate(() => (window as unknown as { made: number }).made);
}

it('shows each photo upright and in its own shape, and fetches it once', async () => {
  const text = { name: 'No photo.png', mimeType: 'image/png', buffer: Buffer.from('only a text') };
  const video = { name: 'Clip.mp4', mimeType: 'video/mp4', buffer: Buffer.alloc(5000, 'ftypmp42') };
  const page = await openWith([...(await takePhotos(12)), text, video]);
  const countFetched = await watchPictures(page);
  await press(page, 'Show files');
  await pictures(page).nth(23).waitFor();

  const row = (name: string) => page.getByRole('group', { name: 'First list' }).getByRole('button', { name });
  const look = (name: string) =>
    row(name)
      .locator('img')
      .evaluate((image: HTMLImageElement) => {
        const canvas = new OffscreenCanvas(image.naturalWidth, image.naturalHeight);
        const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
        context.drawImage(image, 0, 0);
        const [red = 0, , blue = 0] = context.getImageData(canvas.width / 2, 10, 1, 1).data;
        return `${canvas.width} × ${canvas.height}, ${red > blue ? 'red' : 'blue'} on top`;
      });
  expect(await look('Photo 0.jpg')).toBe('320 × 480, red on top');
  await expect.poll(() => row('Photo 0.jpg').locator('[data-shape="portrait"]').count()).toBe(1);
  await expect.poll(() => row('Photo 1.jpg').locator('[data-shape="landscape"]').count()).toBe(1);
  await expect.poll(() => row('No photo.png').locator('[data-image-fallback]').count()).toBe(1);
  await expect.poll(() => row('Clip.mp4').locator('[data-kind="backup"]').count()).toBe(1);
  expect(await countFetched()).toBe(12);

  await press(page, 'Hide files');
  await press(page, 'Show files');
  await pictures(page).nth(23).waitFor();
  expect(await countFetched()).toBe(12);
});

it('brings the pictures of a list by itself that was opened while the service was gone', async () => {
  const page = await openWith(await takePhotos(5));
  await journey.service.stop();
  await press(page, 'Show files');
  await page.locator('[data-image-fallback]').nth(9).waitFor();
  await journey.restartService();
  await pictures(page).nth(9).waitFor();
});
