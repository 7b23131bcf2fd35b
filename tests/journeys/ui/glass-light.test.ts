import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { rolldown } from 'rolldown';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type * as Painters from '../../support/glass-painters.ts';

/** The light on surfaces of glass, as graphics card and processor paint it. */

declare const glass: typeof Painters;
/** The painter's own. */
declare const context: WebGL2RenderingContext;

let browser: Browser;
let page: Page;

beforeAll(async () => {
  const bundle = await rolldown({ input: join(import.meta.dirname, '../../support/glass-painters.ts'), platform: 'browser' });
  const { output } = await bundle.generate({ format: 'iife', name: 'glass' });
  await bundle.close();
  browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
  page = await browser.newPage();
  await page.addScriptTag({ content: output[0].code });
  await page.evaluate(() => {
    const { getContext } = HTMLCanvasElement.prototype;
    HTMLCanvasElement.prototype.getContext = function (this: HTMLCanvasElement, ...values: Parameters<typeof getContext>) {
      const made = getContext.apply(this, values);
      if (values[0] === 'webgl2') Object.assign(window, { context: made });
      return made;
    } as typeof getContext;
  });
});
afterAll(() => browser?.close());

it('paints while the driver still makes its program, once and as asked last', async () => {
  const { wasTaken, masks, size } = await page.evaluate(async () => {
    const optics = { ...glass.REGULAR_OPTICS, scheme: 'light' } as const;
    const [canvas, limit] = [document.createElement('canvas'), document.createElement('canvas')];
    let masks = 0;
    const taken = await new Promise<boolean[]>((resolve) => {
      const onDrawn = () => {
        masks++;
        setTimeout(() => resolve(answers), 50);
      };
      const answers = [
        glass.drawGlassOpticsGpu(canvas, glass.createGlassGeometry(80, 30, 15, 1), optics, 1, { canvas: limit, onDrawn }),
        glass.drawGlassOpticsGpu(canvas, glass.createGlassGeometry(200, 44, 22, 1), optics, 1),
      ];
    });
    return { wasTaken: taken, masks, size: [canvas.width, canvas.height, limit.width, limit.height] };
  });
  expect(wasTaken).toEqual([true, true]);
  expect(masks).toBe(1);
  expect(size).toEqual([248, 92, 248, 92]);
});

it.each([
  ['a capsule in light', 'light', [200, 44, 22, 1], 2, {}],
  ['a capsule in the dark', 'dark', [200, 44, 22, 1], 2, {}],
  [
    'strong light from the side, with a deep shadow',
    'light',
    [300, 60, 20, 0],
    1.5,
    { highlightWidth: 3, lightAngle: -30, shadowOpacity: 0.5 },
  ],
] as const)('looks the same from both painters: %s', async (_what, scheme, shape, scale, changes) => {
  const result = await page.evaluate(
    ({ scheme, shape, scale, changes }) => {
      const geometry = glass.createGlassGeometry(shape[0], shape[1], shape[2], shape[3]);
      const optics = { ...glass[scheme === 'dark' ? 'DARK_OPTICS' : 'REGULAR_OPTICS'], scheme, ...changes };
      const paint = (draw: typeof glass.drawGlassOpticsGpu | typeof glass.drawLiquidGlassButton) => {
        const [light, mask, ground] = [1, 2, 3].map(() => document.createElement('canvas')) as [
          HTMLCanvasElement,
          HTMLCanvasElement,
          HTMLCanvasElement,
        ];
        draw(light, geometry, optics, scale, { canvas: mask, onDrawn: () => {} });
        const { width, height } = Object.assign(ground, { width: light.width, height: light.height });
        const on = ground.getContext('2d') as CanvasRenderingContext2D;
        on.fillStyle = '#808080';
        on.fillRect(0, 0, width, height);
        on.drawImage(light, 0, 0);
        const maskPixels = (mask.getContext('2d') as CanvasRenderingContext2D).getImageData(0, 0, width, height).data;
        return { colors: on.getImageData(0, 0, width, height).data, mask: maskPixels.filter((_, index) => index % 4 === 3) };
      };
      const [card, processor] = [paint(glass.drawGlassOpticsGpu), paint(glass.drawLiquidGlassButton)];
      const difference = (one: Uint8ClampedArray, other: Uint8ClampedArray) =>
        one.reduce((most, value, index) => Math.max(most, Math.abs(value - (other[index] as number))), one.length - other.length);
      return {
        colors: difference(card.colors, processor.colors),
        mask: difference(card.mask, processor.mask),
        lightest: processor.colors.reduce((most, value, index) => (index % 4 ? most : Math.max(most, value)), 0),
      };
    },
    { scheme, shape, scale, changes },
  );
  expect(result.colors).toBeLessThanOrEqual(2);
  expect(result.mask).toBeLessThanOrEqual(4);
  // White paint of the same opacity makes the grey no lighter than this.
  expect(result.lightest).toBeGreaterThan(145);
});

it('leaves it to the processor while the graphics context is away, and paints again when it is back', async () => {
  const answers = await page.evaluate(async () => {
    const geometry = glass.createGlassGeometry(80, 30, 15, 1);
    const draw = (onDrawn = () => {}) => {
      const [canvas, limit] = [document.createElement('canvas'), document.createElement('canvas')];
      return glass.drawGlassOpticsGpu(canvas, geometry, { ...glass.REGULAR_OPTICS, scheme: 'light' }, 1, { canvas: limit, onDrawn });
    };
    const extension = context.getExtension('WEBGL_lose_context');
    const lose = async () => {
      const lost = new Promise((resolve) => context.canvas.addEventListener('webglcontextlost', resolve, { once: true }));
      extension?.loseContext();
      await lost;
      // It can come back only after the event has ended.
      await new Promise((resolve) => setTimeout(resolve));
    };
    const restore = () =>
      new Promise((resolve) => {
        context.canvas.addEventListener('webglcontextrestored', resolve, { once: true });
        extension?.restoreContext();
      });
    await lose();
    const whileAway = [draw(), glass.canStretchGlass()];
    await restore();
    // The driver makes the program again, and doesn't come to its end.
    const waiting = new Promise<boolean>((resolve) => draw(() => resolve(glass.canStretchGlass())));
    await lose();
    const wasPaintedByCard = await waiting;
    await restore();
    return { whileAway, wasPaintedByCard, after: await new Promise((resolve) => draw(() => resolve(glass.canStretchGlass()))) };
  });
  expect(answers).toEqual({ whileAway: [false, false], wasPaintedByCard: false, after: true });
});
