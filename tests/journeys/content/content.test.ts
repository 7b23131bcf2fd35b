import type { Page } from 'playwright-core';
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { Kit } from '../../support/kit.ts';

const journey = prepareJourneys({ isContinued: true });
let page: Page;
beforeAll(async () => {
  page = (await Kit.open(journey)).page;
});
beforeEach(async () => {
  await page.reload();
});

it('never shows half a list item or table row of an answer that arrives', async () => {
  await page.locator('[data-stream="Answer"]').click();
  const answer = page.locator('[data-answer="Answer"]');
  const isUnfinished = await answer.evaluate(async (box) => {
    let found = false;
    const look = () => {
      const last = box.textContent?.trimEnd() ?? '';
      const emptyItem = [...box.querySelectorAll('li:not(.task-list-item)')].some((item) => !item.textContent?.trim());
      found ||= emptyItem || /\|[^|]+$/.test(last);
    };
    const observer = new MutationObserver(look);
    observer.observe(box, { childList: true, subtree: true, characterData: true });
    while (!box.querySelector('[data-zelu-inline-quote]')) await new Promise((resolve) => setTimeout(resolve, 50));
    observer.disconnect();
    return found;
  });
  expect(isUnfinished).toBe(false);
  await expect.poll(() => answer.locator('tr').count()).toBe(4);
});

it('moves nothing below a quote when the answer is complete', async () => {
  await page.locator('[data-stream="Quotes"]').click();
  const places = await page.locator('[data-answer="Quotes"]').evaluate(async (box) => {
    const found: (number | undefined)[] = [];
    while (!box.querySelector('[data-zelu-inline-quote]')) {
      const [quote, end] = [box.querySelector('blockquote'), box.querySelector('blockquote ~ p')];
      if (quote && end) found.push(end.getBoundingClientRect().top - quote.getBoundingClientRect().top);
      await new Promise(requestAnimationFrame);
    }
    const [quote, end] = [box.querySelector('blockquote'), box.querySelector('blockquote ~ p')];
    return [found.at(-1), quote && end && end.getBoundingClientRect().top - quote.getBoundingClientRect().top];
  });
  expect(places[0]).toBeGreaterThan(0);
  expect(places[1]).toBe(places[0]);
});

it('colours code so that it can be read in both themes', async () => {
  await page.locator('[data-show="Code"]').click();
  const word = page.locator('[data-answer="Code"] code span', { hasText: /^print$/ });
  const isColored = () =>
    word.evaluate((element) => getComputedStyle(element).color !== getComputedStyle(element.closest('code') as Element).color);
  await expect.poll(isColored, { timeout: 60_000 }).toBe(true);
  expect(await faintTexts(page.locator('[data-answer="Code"]'))).toEqual([]);
});

it('shows a picture large, by pointer and by keyboard, and returns to it', async () => {
  await page.locator('[data-show="Answer"]').click();
  const picture = page.getByRole('button', { name: 'A picture of the coast' });
  const viewer = page.getByRole('dialog', { name: 'A picture of the coast' });
  await picture.click();
  await viewer.locator('figcaption').click();
  await page.keyboard.press('Escape');
  await viewer.waitFor({ state: 'detached' });
  await expect.poll(() => picture.evaluate((element) => element === document.activeElement)).toBe(true);

  const scrolled = () => page.locator('.kit-page').evaluate((element) => element.scrollTop);
  const before = await scrolled();
  await page.keyboard.press('Space');
  await viewer.waitFor();
  expect(await scrolled()).toBe(before);
  await page.mouse.click(8, 300);
  await viewer.waitFor({ state: 'detached' });
});
