import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { resolveServerRuntimeConfig } from '../../../main/shell/server-config.ts';
import { type Color, contrast } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';
import { TestWindows } from '../../support/test-windows.ts';

process.env.JOURNEY_STYLE = ''; // The sky as users see it.
const journey = prepareJourneys();

interface Scene {
  change(fields: object): void;
  snapshotOf(fields: object): object;
  week(): object[];
}

/** Above, only the strongest texts stand on the sky. */
const MUTED_FROM = 120;
const READABLE = 4.5;

const colorOf = async (page: Page, name: string): Promise<Color> => {
  const value = await page.locator('[data-home-feed]').evaluate((home, name) => {
    const text = home.appendChild(document.createElement('span'));
    text.style.color = `var(--zelu-${name})`;
    const { color } = getComputedStyle(text);
    text.remove();
    return color;
  }, name);
  return (value.match(/\d+/g) ?? []).map((part) => Number(part) / 255) as unknown as Color;
};

it('leaves the texts on it readable at every hour', async () => {
  const windows = await TestWindows.prepare(journey, 'home', resolveServerRuntimeConfig(null));
  const page = await windows.open();
  await page.setViewportSize({ width: 1200, height: 900 });
  await page.waitForFunction(() => 'scene' in window);
  const faint: string[] = [];
  for (const hour of [0, 6, 12, 18, 21]) {
    await page.evaluate((hour) => {
      const { change, snapshotOf, week } = (window as unknown as { scene: Scene }).scene;
      change({ loading: false, snapshot: snapshotOf({ items: week() }), hour });
    }, hour);
    for (const theme of ['light', 'dark'] as const) {
      await page.emulateMedia({ colorScheme: theme });
      await shoot(page, `home-sky-${hour}-${theme}`);
      const hidden = await page.addStyleTag({ content: '[data-home-feed] > :not([data-active]) { visibility: hidden }' });
      // Without the grain, which is finer than any letter.
      const picture = await sharp(await page.screenshot())
        .resize(60, 45)
        .removeAlpha()
        .raw()
        .toBuffer();
      await hidden.evaluate((style) => (style as Element).remove());
      for (const name of ['foreground', 'foreground-muted', 'foreground-placeholder']) {
        const color = await colorOf(page, name);
        expect(color).toHaveLength(3);
        const first = name === 'foreground' ? 0 : (MUTED_FROM / 20) * 60;
        let least = Number.POSITIVE_INFINITY;
        for (let pixel = first; pixel < picture.length / 3; pixel++) {
          const ground = [0, 1, 2].map((part) => (picture[pixel * 3 + part] ?? 0) / 255) as unknown as Color;
          least = Math.min(least, contrast(color, ground));
        }
        if (least < READABLE) faint.push(`${name} at ${hour} o’clock, ${theme}: ${least.toFixed(1)}`);
      }
    }
  }
  expect(faint).toEqual([]);
});
