import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import type { AnsweredRequest } from '../service/http.ts';
import { storeSession, waitForUser } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { openLink } from '../tests/support/links.ts';
import { longestTaskWhile, median, report, timeOfFixedWork, usedMemory } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
/** By how many milliseconds the service answers late. */
let delay = 0;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await waitForUser(page);
  const { api, agent } = journey.service;
  await page.route(
    (url) => [api, agent].includes(`${url.origin}/`),
    async (route) => {
      if (delay > 0) await new Promise((resolve) => setTimeout(resolve, delay));
      await route.continue();
    },
  );
  await openAndClose();
});

/** Opens the settings at "General" and closes them again. Answers how long it took until the section was painted. */
const openAndClose = (): Promise<number> =>
  page.evaluate(async () => {
    const frame = () => new Promise(requestAnimationFrame);
    const section = () => document.querySelector('[data-section=general] section');
    const link = document.body.appendChild(document.createElement('a'));
    link.href = 'zelu://settings';
    link.dataset.zeluDeeplink = 'true';
    const start = performance.now();
    link.click();
    link.remove();
    while (!section()) await frame();
    await frame();
    const time = performance.now() - start;
    while (section()) {
      document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
      await frame();
    }
    return time;
  });

it('shows the settings without waiting for the service', async () => {
  const [atOnce, late]: [number[], number[]] = [[], []];
  // In turns, so that both have the same from whatever else this computer does.
  for (let round = 0; round < 15; round++) {
    for (const [times, lateBy] of [
      [atOnce, 0],
      [late, 1000],
    ] as const) {
      delay = lateBy;
      times.push(await openAndClose());
    }
  }
  delay = 0;
  const value = median(late) / median(atOnce);
  report({ name: 'settings open while the service is a second late, against at once', value, unit: 'times', most: 1.2 });
});

it('opens the settings in short tasks, and reads each thing once', async () => {
  const tasks: number[] = [];
  let reads = 0;
  for (let round = 0; round < 5; round++) {
    const start = Date.now();
    tasks.push(await longestTaskWhile(page, openAndClose, 'tdur'));
    await page.waitForTimeout(500);
    const requests = (await journey.service.control<AnsweredRequest[]>('requests')).filter(({ time }) => time >= start);
    const routes = requests.map(({ route }) => route);
    reads = Math.max(reads, ...routes.map((each) => routes.filter((route) => route === each).length));
  }
  const fixedWork = await timeOfFixedWork(page);
  report({ name: 'settings open, longest task', value: median(tasks), unit: 'ms', most: 50, fixedWork });
  // The main process reads the user's record as well, for the consent that is kept in it.
  report({ name: 'reads of one thing as the settings open', value: reads, unit: 'times', most: 2 });
});

it('keeps nothing of settings that are closed', async () => {
  const memoryAfter = async (rounds: number) => {
    for (let round = 0; round < rounds; round++) await openAndClose();
    return usedMemory(page);
  };
  const early = await memoryAfter(5);
  report({
    name: 'memory after the settings were opened 50 times, against 5',
    value: (await memoryAfter(45)) / early,
    unit: 'times',
    most: 1.1,
  });
});

const TERMS = 5000;

/** As many terms as a dictionary can hold. */
async function fillDictionary(): Promise<void> {
  const lists = Array.from({ length: 5 }, (_, list) => Array.from({ length: TERMS / 5 }, (_, each) => `Term ${list}-${each}`).join('\n'));
  await page.evaluate(
    async ([api, lists]) => {
      const headers = { Authorization: `Bearer ${await window.zelu?.auth.getAccessToken()}` };
      for (const list of lists) {
        const body = new FormData();
        body.append('file', new Blob([list]), 'terms.csv');
        await fetch(`${api}dictionary/import`, { method: 'POST', headers, body });
      }
    },
    [journey.service.api, lists] as const,
  );
}

it('opens a full dictionary, and deletes a term, in short tasks', async () => {
  await fillDictionary();
  // Until then the settings show what they have read just before.
  await page.waitForTimeout(2000);
  const settings = page.getByRole('dialog', { name: 'Settings' });
  const terms = settings.getByRole('listitem');
  const [opening, deleting]: [number[], number[]] = [[], []];
  for (let round = 0; round < 5; round++) {
    const open = async () => {
      await openLink(page, 'zelu://settings');
      await settings.getByRole('button', { name: 'Dictionary' }).click();
      await terms.first().waitFor();
      await page.waitForTimeout(500);
    };
    opening.push(await longestTaskWhile(page, open, 'tdur'));
    await terms.first().hover();
    await terms.first().getByRole('button', { name: 'Delete' }).click();
    const confirm = async () => {
      await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
      await page.getByRole('alertdialog').waitFor({ state: 'detached' });
      await page.waitForTimeout(500);
    };
    deleting.push(await longestTaskWhile(page, confirm, 'tdur'));
    await page.keyboard.press('Escape');
    await settings.waitFor({ state: 'detached' });
  }
  const fixedWork = await timeOfFixedWork(page);
  report({ name: 'dictionary of 5,000 terms opened, longest task', value: median(opening), unit: 'ms', most: 50, fixedWork });
  report({ name: 'one of 5,000 terms deleted, longest task', value: median(deleting), unit: 'ms', most: 50, fixedWork });
});
