import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { waitForUser } from '../../support/account.ts';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { pdf, picture, recording, slideDeck, type TestFile, text, wordDocument, workbook } from '../../support/documents.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';

/** A user attaches files of every kind to a chat, and opens each. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const DECK = `<!doctype html><title>Harbour</title><h1>First slide</h1><a href="https://example.com/">A web site</a>
<button onclick="document.querySelector('h1').textContent = 'Second slide'">Next</button>`;

const budget = [['Item', 'Day', 'Sum'], ...Array.from({ length: 120 }, (_, index) => [`Item ${index}`, `00${index}`, index * 10])];

async function files(): Promise<TestFile[]> {
  const paragraphs = Array.from({ length: 80 }, (_, index) => `Paragraph ${index} of the outline.`);
  return [
    workbook('Budget.xlsx', { Costs: budget, People: [['Name'], ['Ana']] }),
    await wordDocument('Outline.docx', 'Role outline', paragraphs, 'https://example.com/'),
    await slideDeck('Plan.pptx', [['Where we stand', 'Two of three'], ['What is next']]),
    pdf('Offer.pdf', 'An offer'),
    await picture('Wall.png', 900, 600),
    recording('Talk.wav', 4),
    text('Harbour.html', DECK),
  ];
}

beforeAll(async () => {
  [page] = await openTwoWindows(journey);
  await waitForUser(page);
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('opens', async () => {
  const all = await files();
  await page.locator('input[type=file]').last().setInputFiles(all);
  await expect.poll(() => page.getByRole('button', { name: /^Remove attachment/ }).count()).toBe(all.length);
  await sendMessage(page, 'Keep these');
  await page.getByRole('button', { name: 'Open: Talk.wav' }).waitFor();
  for (const { name } of all) {
    await page.getByRole('button', { name: `Open: ${name}` }).click();
    await page.waitForTimeout(2500);
    for (const colorScheme of ['light', 'dark'] as const) {
      await page.emulateMedia({ colorScheme });
      await shoot(page, `${name}-${colorScheme}`);
    }
    await page.emulateMedia({ colorScheme: 'light' });
    console.log(name, await page.locator('h1').allInnerTexts());
    const back = page.getByRole('button', { name: 'Back' });
    if (await back.count()) await back.first().click();
    else await page.keyboard.press('Escape');
    await page.waitForTimeout(800);
  }
});
