import { beforeAll, expect, it } from 'vitest';
import { prepareJourneys } from '../tests/support/journey.ts';
import { Kit } from '../tests/support/kit.ts';
import { longestTask, median, report, usedMemory } from './support.ts';

const journey = prepareJourneys({ isContinued: true });
let kit: Kit;

beforeAll(async () => {
  kit = await Kit.open(journey);
});

it('judges and draws many links in one text', async () => {
  // Without the rest of the kit, parts of which are always moving.
  const alone = await kit.page.addStyleTag({ content: '.kit-page > section:not(#Links) { display: none }' });
  const tasks: number[] = [];
  for (let round = 0; round < 5; round++) {
    tasks.push(await longestTask(kit.page, '[data-many-links]'));
    expect(await kit.page.locator('#Links a').count()).toBeGreaterThan(600);
    await kit.page.click('[data-many-links]');
  }
  await alone.evaluate((style) => style.parentNode?.removeChild(style));
  report({ name: '1,000 links in one text, longest task', value: median(tasks), unit: 'ms', most: 50 });
});

it('keeps nothing of notices, menus and dialogs that are gone, and rests without them', async () => {
  const { page } = kit;
  const memoryAfter = async (rounds: number) => {
    await page.evaluate(async (rounds) => {
      const until = async (condition: () => unknown) => {
        while (!condition()) await new Promise((resolve) => setTimeout(resolve, 5));
      };
      const press = (text: string) => [...document.querySelectorAll('button')].find((each) => each.textContent === text)?.click();
      const layer = (selector: string) => document.querySelector(selector);
      for (let round = 0; round < rounds; round++) {
        press('Without end');
        for (const [name, selector] of [
          ['Account', '[role=menu]'],
          ['Confirm', '[role=alertdialog]'],
        ] as const) {
          press(name);
          await until(() => layer(selector));
          document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
          await until(() => !layer(selector));
        }
        document.querySelector<HTMLElement>('[data-zelu-toast] [aria-label]')?.click();
        await until(() => !layer('[data-zelu-toast]'));
      }
    }, rounds);
    return usedMemory(page);
  };
  const early = await memoryAfter(20);
  report({
    name: 'memory after 100 notices, menus and dialogs, against 20',
    value: (await memoryAfter(80)) / early,
    unit: 'times',
    most: 1.2,
  });

  const frames = await page.evaluate(async () => {
    const { requestAnimationFrame } = window;
    let count = 0;
    window.requestAnimationFrame = (callback) => {
      count++;
      return requestAnimationFrame(callback);
    };
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return count;
  });
  report({ name: 'animation frames asked for with all of them closed', value: frames, unit: 'a second', most: 0 });
});
