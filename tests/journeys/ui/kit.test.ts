import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { Kit, type KitOptions } from '../../support/kit.ts';
import { shoot } from '../../support/shots.ts';

const journey = prepareJourneys({ isContinued: true, withMotion: true });

/** Opens the kit page for the length of a test. */
async function openKit(options?: KitOptions): Promise<Kit> {
  const kit = await Kit.open(journey, options);
  onTestFinished(() => kit.close());
  return kit;
}

/** The colours that a page really shows: its ground, and the scheme of native fields and scroll bars. */
const look = (page: Page) =>
  page.evaluate(() => {
    const { backgroundColor, colorScheme } = getComputedStyle(document.documentElement);
    return `${backgroundColor} ${colorScheme} ${matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light'}`;
  });
const LIGHT = 'rgb(249, 247, 245)';
const DARK = 'rgb(22, 22, 25)';

it('shows a chosen theme in all windows at once, and from the first frame after a restart', async () => {
  const first = await openKit({ windows: 2 });
  const choose = (name: string) => first.page.getByRole('radio', { name }).click();
  const expectLook = async (expected: string) => {
    for (const page of first.pages) await expect.poll(() => look(page)).toBe(expected);
  };
  await choose('Dark');
  await expectLook(`${DARK} dark dark`);
  await choose('Light');
  await expectLook(`${LIGHT} light light`);
  await choose('System');
  await expectLook(`${LIGHT} light dark light`);
  await choose('Dark');
  await expectLook(`${DARK} dark dark`);
  await first.close();

  const { page } = await openKit();
  await page.addInitScript(() => {
    new PerformanceObserver(() => {
      Object.assign(window, { firstGround: getComputedStyle(document.documentElement).backgroundColor });
    }).observe({ type: 'paint' });
  });
  expect(await look(page)).toBe(`${DARK} dark dark`);
  await page.reload();
  await expect.poll(() => page.evaluate(() => (window as unknown as { firstGround: string }).firstGround)).toBe(DARK);
});

describe('with motion', () => {
  let kit: Kit;
  let page: Page;
  beforeAll(async () => {
    kit = await Kit.open(journey);
    page = kit.page;
  });
  beforeEach(async () => {
    await page.reload();
  });
  afterAll(() => kit.close());

  it('hands plain colours and lengths to code that draws with the tokens', async () => {
    const read = (names: string[]) =>
      page.evaluate((all) => {
        const style = getComputedStyle(document.documentElement);
        return all.map((name) => style.getPropertyValue(`--zelu-${name}`));
      }, names);
    const colors = ['accent', 'default', 'default-hover', 'foreground-on-color', 'overlay', 'switch-track-on', 'switch-thumb'];
    for (const color of await read(colors)) expect(color).toMatch(/^(#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$|rgba?\(|color-mix\()/);
    expect(await read(['radius-xl', 'radius-2-25xl', 'radius-full'])).toEqual(['12px', '18px', '9999px']);
  });

  it('always shows the keyboard focus', async () => {
    const unseen: string[] = [];
    const reached = new Set<string>();
    await page.getByRole('navigation').getByRole('link').first().focus();
    for (let stop = 0; stop < 300; stop++) {
      await page.keyboard.press('Tab');
      const { name, isVisible, isField } = await page.evaluate(() => {
        const element = document.activeElement as HTMLElement;
        const { borderColor } = getComputedStyle(element);
        // A row whose ground reaches beyond its text has the ring around that ground.
        const rings = [getComputedStyle(element), getComputedStyle(element, '::before')];
        return {
          name: `${element.tagName} ${element.ariaLabel ?? element.textContent} ${element.getBoundingClientRect().top}`,
          isVisible: rings.some(({ outlineStyle, outlineWidth }) => outlineStyle !== 'none' && Number.parseFloat(outlineWidth) >= 2),
          isField: element.matches('input, textarea') && borderColor !== 'rgba(0, 0, 0, 0)',
        };
      });
      if (name.startsWith('BODY')) break;
      reached.add(name);
      if (!isVisible && !isField) unseen.push(name);
    }
    expect(unseen).toEqual([]);
    expect(reached.size).toBeGreaterThan(60);
  });

  it('shows every text clearly in both themes', async () => {
    // Long cards are drawn in two steps.
    await page.getByText('Rent in Lisbon').first().waitFor();
    await expect.poll(() => faintTexts(page.locator('main'), ':disabled, [data-deleted]')).toEqual([]);
  });

  it('opens menus by keyboard on the chosen row, or else on the first', async () => {
    const openByKey = async (name: string) => {
      await page.getByRole('button', { name, exact: true }).first().press('Enter');
      await page.getByRole('menu').waitFor();
    };
    const highlighted = page.getByRole('menu').locator('[data-highlighted]');
    await openByKey('Notifications: Only news');
    await expect.poll(() => highlighted.allTextContents()).toEqual(['Only news']);
    await page.keyboard.press('Escape');
    await expect.poll(() => page.getByRole('menu').count()).toBe(0);
    await openByKey('More about Weekly planning');
    await expect.poll(() => highlighted.allTextContents()).toEqual(['Open Weekly planning']);
    await page.keyboard.press('Escape');
    await expect.poll(() => page.getByRole('menu').count()).toBe(0);

    await page.getByText('Budget draft questions').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Rename' }).waitFor();
    expect(await highlighted.count()).toBe(0);
  });

  it('toggles a panel exactly once by each way to press its button', async () => {
    const button = page.getByRole('button', { name: 'Outputs' });
    const state = () => page.getByLabel('Panel', { exact: true }).textContent();
    const states = [await state()];
    for (const press of [() => button.click(), () => button.press('Enter'), () => button.press('Space')]) {
      await press();
      states.push(await state());
    }
    expect(states).toEqual(['closed', 'open', 'closed', 'open']);
  });

  it('keeps what the user left on a screen, and starts a new one at the top', async () => {
    const layer = (key: number) => page.locator(`[data-screen-key="${key}"]`);
    const push = () => page.getByRole('button', { name: 'Push' }).click();
    await push();
    await page.getByLabel('Notes of screen 2').fill('half a thought');
    await layer(2).evaluate((element) => {
      const scrolled = new Promise((resolve) => element.addEventListener('scroll', resolve, { once: true }));
      element.scrollTo(0, 240);
      return scrolled.then(() => {});
    });
    await push();
    expect(await layer(3).evaluate((element) => element.scrollTop)).toBe(0);
    await expect.poll(() => layer(2).getAttribute('data-role')).toBe('hidden');
    await page.getByRole('button', { name: 'Pop' }).click();
    expect(await layer(2).evaluate((element) => element.scrollTop)).toBe(240);
    expect(await page.getByLabel('Notes of screen 2').inputValue()).toBe('half a thought');
    await expect.poll(() => layer(3).count()).toBe(0);
  });

  it('tells what a scrolling area hides', async () => {
    const notes = page.getByRole('region', { name: 'Notes' });
    const filters = notes.locator('[data-sticky-filter]');
    expect(await filters.getAttribute('data-stuck')).toBeNull();
    await notes.evaluate((element) => element.scrollTo(0, 100));
    await expect.poll(() => filters.getAttribute('data-stuck')).toBe('true');

    const topics = page.getByRole('group', { name: 'Topics' });
    const hidden = () => topics.evaluate(({ dataset }) => [dataset.hiddenLeft, dataset.hiddenRight]);
    expect(await hidden()).toEqual([undefined, 'true']);
    await topics.evaluate((element) => element.scrollTo(50, 0));
    await expect.poll(hidden).toEqual(['true', 'true']);
  });

  it('lets a popped screen go also when no transition ever ends', async () => {
    await page.addStyleTag({ content: '* { transition: none !important }' });
    await page.getByRole('button', { name: 'Push' }).click();
    await expect.poll(() => page.locator('[data-role="leave"]').count()).toBe(0);
    const gone = await page.evaluate(async () => {
      const pop = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Pop');
      const start = performance.now();
      pop?.click();
      await null;
      const leaving = document.querySelector('[data-role="leave"]') !== null;
      while (document.querySelector('[data-screen-key="2"]')) await new Promise((resolve) => setTimeout(resolve, 5));
      return { leaving, after: performance.now() - start };
    });
    expect(gone.leaving).toBe(true);
    expect(gone.after).toBeGreaterThanOrEqual(285);
  });

  it('shows hints after a while, also above everything else', async () => {
    const trigger = page.locator('.zelu-tooltip').last();
    const hint = trigger.locator('.zelu-tooltip-content');
    const waited = hint.evaluate(async (element) => {
      const frame = () => new Promise(requestAnimationFrame);
      const start = await new Promise<number>((resolve) =>
        element.parentElement?.addEventListener('pointerenter', ({ timeStamp }) => resolve(timeStamp), { once: true }),
      );
      while (getComputedStyle(element).opacity === '0') await frame();
      return performance.now() - start;
    });
    await trigger.hover();
    expect(await waited).toBeGreaterThan(350);
    const [button, text] = await Promise.all([trigger.boundingBox(), hint.boundingBox()]);
    if (!button || !text) throw new Error('One of them can not be seen');
    // Below it, or above where the window ends.
    expect(text.y > button.y + button.height || text.y + text.height < button.y).toBe(true);
    await page.mouse.move(0, 0);
    await expect.poll(() => hint.isVisible()).toBe(false);
  });

  it('says the whole of a text that has no room, within the window', async () => {
    await page.setViewportSize({ width: 680, height: 600 });
    const [whole, cut, next] = ['Ferries', 'Ferries to the islands in autumn', 'Harbour dues since the new pier'].map((text) =>
      page.locator(`[data-tooltip="${text}"]`),
    ) as [Locator, Locator, Locator];
    const hint = page.locator('body > .zelu-tooltip-content');
    await cut.hover();
    await hint.filter({ hasText: 'Ferries to the islands in autumn' }).waitFor();
    const [title, text] = await Promise.all([cut.boundingBox(), hint.boundingBox()]);
    if (!title || !text) throw new Error('One of them can not be seen');
    expect(Math.abs(text.y - title.y)).toBeLessThan(50);
    expect([text.x >= 0, text.x + text.width <= 680, text.y >= 0, text.y + text.height <= 600]).toEqual(Array(4).fill(true));
    await shoot(page, 'hint');
    // Who reads on doesn't wait again.
    await next.hover();
    expect(await hint.textContent({ timeout: 200 })).toBe('Harbour dues since the new pier');
    await whole.hover();
    await page.waitForTimeout(600);
    expect(await hint.count()).toBe(0);
    await page.keyboard.press('Tab');
    await next.locator('..').focus();
    await hint.filter({ hasText: 'Harbour dues' }).waitFor();
    await page.keyboard.press('Escape');
    expect(await hint.count()).toBe(0);
  });
});

it('moves nothing for a user who wants no motion', async () => {
  const { page } = await openKit({ switches: ['--force-prefers-reduced-motion'] });
  await page.getByRole('button', { name: 'Push' }).click();
  expect(await page.locator('[data-role="leave"]').count()).toBe(0);
  expect(await page.locator('[data-screen-key="2"]').getAttribute('data-state')).toBe('active');
  await expect.poll(() => page.evaluate(() => document.getAnimations().filter(({ playState }) => playState === 'running').length)).toBe(0);
});
