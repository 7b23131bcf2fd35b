/*
 * Works the drawn switches and glass surfaces of one kit page with mouse and keys and checks their
 * values, their pixels and their motion. `picture` compares what a switch looks like, and `rest`
 * makes that reliable by waiting until nothing is animated. `hold` and `press` leave the mouse
 * button down, so their callers have to release it. Page, viewport and switch values carry over
 * between tests, and the last one alters WebGL for the whole page, so it has to stay last.
 */
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';
import { Kit } from '../../support/kit.ts';
import { placeAtRest } from '../../support/rest.ts';
import { until } from '../../support/wait.ts';

/** The drawn switches and surfaces of the kit page, from their first press until the graphics driver goes. */

const journey = prepareJourneys({ isContinued: true, withMotion: true });
// They are drawn with WebGL.
process.env.JOURNEY_SWITCHES = '';
let kit: Kit;
let page: Page;

const toggle = (name: string) => page.getByRole('switch', { name, exact: true });
const isOn = (name: string) => toggle(name).getAttribute('aria-checked');
/** What the user sees of it. */
const picture = (name: string) => toggle(name).evaluate((button) => (button.previousElementSibling as HTMLCanvasElement).toDataURL());

/** Waits until no animation frame has been asked for in half a second. */
const rest = () =>
  until(
    () =>
      page.evaluate(async () => {
        // Counts requests by standing in for the function for half a second. An animation that
        // asks for its next frame in each frame shows up here, and `until` then tries again.
        const { requestAnimationFrame } = window;
        let count = 0;
        window.requestAnimationFrame = (callback) => {
          count++;
          // Called with the window as `this`, without which the browser's own function throws.
          return requestAnimationFrame.call(window, callback);
        };
        await new Promise((resolve) => setTimeout(resolve, 500));
        // Put back before the next try, which would otherwise wrap the wrapper.
        window.requestAnimationFrame = requestAnimationFrame;
        return count === 0;
      }),
    'the end of all motion',
  );

const press = (name: string) => hold(toggle(name));

/**
 * Presses ten pixels from the left edge at half the height: a box at 100, 40 that is 24 high is
 * pressed at 110, 52. The place is returned so that a drag can start from it.
 */
async function hold(control: Locator): Promise<{ x: number; y: number }> {
  await control.scrollIntoViewIfNeeded();
  // Measured only after scrolling and at rest, or the press could miss a control that still moves.
  const { x, y, height } = await placeAtRest(control);
  const place = { x: x + 10, y: y + height / 2 };
  await page.mouse.move(place.x, place.y);
  await page.mouse.down();
  return place;
}

const surfaces = () => page.locator('.kit-glass[data-form=drawn][data-ground=text]');
const jump = () => surfaces().getByRole('button', { name: 'To the end' });
const surfaceOf = (control: Locator) => control.locator('xpath=ancestor::*[@data-glass-surface]');
/** Empty at rest. */
const stretchOf = (control: Locator) =>
  surfaceOf(control)
    .locator('[data-glass-visual]')
    .evaluate((visual) => (visual as HTMLElement).style.transform);

beforeAll(async () => {
  kit = await Kit.open(journey, { platform: 'darwin' });
  ({ page } = kit);
  await toggle('Drawn').scrollIntoViewIfNeeded();
  // The first picture is taken right after this, and must not show a frame in motion.
  await rest();
});
afterAll(() => kit.close());

it('turns by a click, by a drag and by keys', async () => {
  // The settings have the same.
  expect(await page.locator('#Settings canvas').count()).toBeGreaterThan(0);
  const off = await picture('Drawn');
  await toggle('Drawn').click();
  expect(await isOn('Drawn')).toBe('true');
  await rest();
  const on = await picture('Drawn');
  expect(on).not.toBe(off);

  const { x, y } = await press('Drawn');
  // Intermediate steps make it a drag to the left, towards off, rather than a single jump.
  await page.mouse.move(x - 40, y, { steps: 4 });
  // The value is told only with the release.
  expect(await isOn('Drawn')).toBe('true');
  await page.mouse.up();
  expect(await isOn('Drawn')).toBe('false');
  await rest();
  // The same pixels as before the first click: a drag must end in the same state as any other way
  // of turning it off.
  expect(await picture('Drawn')).toBe(off);

  await toggle('Drawn').press('Space');
  expect(await isOn('Drawn')).toBe('true');
  await rest();
  expect(await picture('Drawn')).toBe(on);
});

it.each(['Drawn, refused', 'Drawn, ignored'])('glides back when its owner keeps the old value: %s', async (name) => {
  const off = await picture(name);
  await toggle(name).click();
  // The change has to be seen first. Waiting for the old picture straight away would succeed
  // before anything had moved.
  await until(async () => (await picture(name)) !== off, 'the change');
  await until(async () => (await picture(name)) === off, 'the way back');
  await toggle(name).press('Enter');
  await until(async () => (await picture(name)) !== off, 'the next change');
  await until(async () => (await picture(name)) === off, 'its way back');
  // Being set back must not cost the switch its focus.
  await expect.poll(() => toggle(name).evaluate((button) => document.activeElement === button)).toBe(true);
});

it('changes nothing when a press is interrupted, or when it is disabled', async () => {
  const value = await isOn('Drawn');
  await press('Drawn');
  // Losing the focus ends the press, so the release that follows must not turn the switch.
  await toggle('Drawn').evaluate((button) => button.blur());
  await page.mouse.up();
  expect(await isOn('Drawn')).toBe(value);
  await press('Drawn, disabled');
  await page.mouse.up();
  expect(await isOn('Drawn')).toBe(value);
});

it('stretches and glows under a press, and comes to rest after it', async () => {
  // Without a graphics card, each surface in sight takes its time.
  await page.setViewportSize({ width: 700, height: 500 });
  await surfaces().scrollIntoViewIfNeeded();
  const glows = surfaceOf(jump()).locator('[data-glass-glow-sprite]');
  await hold(jump());
  // Matches a slight growth such as `scale(1.04)`, but not `scale(1)`, which has no decimals.
  await expect.poll(() => stretchOf(jump())).toContain('scale(1.0');
  expect(await glows.count()).toBe(1);
  await page.mouse.up();
  await rest();
  // Both have to be gone entirely: no transform left on the surface and no glow left in the
  // document.
  expect([await stretchOf(jump()), await glows.count()]).toEqual(['', 0]);
});

it('lets surfaces flow together and part again, each stretching by itself', async () => {
  const group = surfaces().locator('.kit-glass-pieces');
  const [join, part] = [group.getByRole('button', { name: 'Flow together' }), group.getByRole('button', { name: 'Part' })];
  const outlines = () => group.getAttribute('data-glass-contour-count');
  // Two separate pieces have two outlines. Flowing together leaves one, and parting makes it two
  // again.
  expect(await outlines()).toBe('2');
  await hold(join);
  await expect.poll(() => stretchOf(join)).toContain('scale(1.0');
  // Asked while the other button is still held, so a stretch of the whole group would show here.
  expect(await stretchOf(part)).toBe('');
  await page.mouse.up();
  await expect.poll(outlines).toBe('1');
  await part.click();
  await expect.poll(outlines).toBe('2');
  await rest();
});

it('is a plain surface for who wants less transparency, in both forms', async () => {
  // Answers for both forms at once: first whether any drawn backdrop has a filter, then whether
  // any style sheet highlight has one.
  const filters = () =>
    page.evaluate(() =>
      ['[data-form=drawn] [data-glass-layer=backdrop]', '[data-form=style-sheet] [data-glass-layer=Highlight]'].map((layer) =>
        // Small buttons have none in either case.
        [...document.querySelectorAll(layer)].some((element) => getComputedStyle(element).backdropFilter !== 'none'),
      ),
    );
  await page.locator('[data-form=style-sheet]').first().scrollIntoViewIfNeeded();
  await page.locator('[data-glass-layer=Highlight]').first().waitFor({ state: 'attached' });
  // Both have to be seen with a filter first, or its absence later would prove nothing.
  await expect.poll(filters).toEqual([true, true]);
  // The preference is emulated through the browser's debugging protocol, in a session that is
  // detached at the end.
  const devtools = await page.context().newCDPSession(page);
  const ask = (value: string) =>
    devtools.send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-transparency', value }] });
  await ask('reduce');
  await expect.poll(filters).toEqual([false, false]);
  await ask('');
  await devtools.detach();
});

it('is plain for who wants less motion, and after the loss of the graphics context', async () => {
  const drawn = page.locator('#GlassSwitches canvas');
  // They come back after the last change.
  await drawn.first().waitFor({ state: 'attached' });
  // Remembered so that, once motion is allowed again, the same number of canvases can be expected
  // back.
  const count = await drawn.count();
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await expect.poll(() => drawn.count()).toBe(0);
  await hold(jump());
  await rest();
  // The button is still held here, so it is the preference that keeps the surface from stretching,
  // not the release.
  expect(await stretchOf(jump())).toBe('');
  await page.mouse.up();
  await page.emulateMedia({ reducedMotion: null });
  await expect.poll(() => drawn.count()).toBe(count);

  await page.evaluate(() => {
    const { drawArrays } = WebGL2RenderingContext.prototype;
    // Lets the drawing happen and then drops the context, so a WebGL 2 canvas loses it with its
    // next draw. The change is made on the prototype and lasts as long as this page isn't
    // reloaded.
    WebGL2RenderingContext.prototype.drawArrays = function (...values) {
      drawArrays.apply(this, values);
      this.getExtension('WEBGL_lose_context')?.loseContext();
    };
  });
  const value = await isOn('Drawn');
  await toggle('Drawn').click();
  await expect.poll(() => drawn.count()).toBe(0);
  // The click that loses the context must still count: "true" becomes "false" and the other way
  // round. The second click then has to work without a canvas.
  await expect.poll(() => isOn('Drawn')).toBe(String(value !== 'true'));
  await toggle('Drawn').click();
  expect(await isOn('Drawn')).toBe(value);

  // Reads a strip of 80 by 2 pixels, four bytes each. An untouched canvas has only zeros, so any
  // larger value means that something was painted.
  const light = () =>
    surfaceOf(jump())
      .locator('[data-glass-key-fill]')
      .evaluate((canvas) =>
        (canvas as HTMLCanvasElement)
          .getContext('2d')
          ?.getImageData(0, 24, 80, 2)
          .data.some((value) => value > 0),
      );
  await hold(jump());
  await rest();
  // A held surface still lights up without the graphics context, but no longer stretches.
  expect([await stretchOf(jump()), await light()]).toEqual(['', true]);
  await page.mouse.up();
});
