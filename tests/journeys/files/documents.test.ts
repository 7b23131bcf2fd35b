import JsZip from 'jszip';
import { chromium, type Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { waitForUser } from '../../support/account.ts';
import { openTwoWindows } from '../../support/chat-windows.ts';
import { pdf, slideDeck, type TestFile, wordDocument, workbook } from '../../support/documents.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';
import { storeText } from '../../support/stored-files.ts';

/** A user stores documents of other programs, asks what they say, and shares them. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  [page] = await openTwoWindows(journey);
  await waitForUser(page);
  await journey.service.control('switch', { answerPace: 1000 });
});

const store = ({ name, buffer }: TestFile) => storeText(page, name, buffer);
const answer = () => page.locator('[data-chat-turn=answer]:visible').last();

async function ask(text: string, ...files: readonly TestFile[]): Promise<string> {
  await page.getByRole('button', { name: 'New chat' }).first().click();
  if (files.length > 0) {
    await page
      .locator('input[type=file]')
      .last()
      .setInputFiles([...files]);
    await expect.poll(() => page.getByRole('button', { name: /^Remove attachment/ }).count()).toBe(files.length);
  }
  await page.getByRole('textbox', { name: /Zelu$/ }).fill(text);
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await answer().waitFor();
  await page.getByRole('button', { name: 'Stop replying' }).waitFor({ state: 'detached' });
  return answer().innerText();
}

it('answers with what a document says that comes with the question, and says why another can’t be read', async () => {
  const damaged = pdf('Contract.pdf', 'A contract');
  const text = await ask('What does the hall cost?', pdf('Offer.pdf', 'The hall costs 900 euros.'), {
    ...damaged,
    buffer: damaged.buffer.subarray(0, 20),
  });
  expect(text).toContain('The hall costs 900 euros.');
  expect(text).toContain('Contract.pdf, but it’s damaged, so I can’t read it.');
  await shoot(page, 'document-answer');
});

it('finds later what documents say', async () => {
  await store(
    workbook('Budget.xlsx', {
      Costs: [
        ['Item', 'Sum'],
        ['Caterer', 1250],
      ],
    }),
  );
  await store(await wordDocument('Outline.docx', 'Ferries', ['The last ferry leaves at midnight.'], 'https://example.com/'));
  await expect.poll(() => ask('When does the last ferry leave?')).toContain('The last ferry leaves at midnight.');
  expect(await ask('How much is the caterer?')).toContain('Caterer · 1250');
  expect(await ask('Show me Outline.docx')).toMatch(/Ferries\s+The last ferry leaves at midnight/);
  await shoot(page, 'document-shown');
});

it('stays while a deck is opened that unpacks to two hundred megabytes', async () => {
  const { buffer } = await slideDeck('Bomb.pptx', [['Small'], ['Huge']]);
  const zip = await JsZip.loadAsync(buffer);
  zip.file('ppt/slides/slide2.xml', Buffer.alloc(200 * 1024 * 1024, '<a:p><a:r><a:t>a</a:t></a:r></a:p>'));
  const deck = await storeText(page, 'Bomb.pptx', await zip.generateAsync({ type: 'nodebuffer', compression: 'DEFLATE' }));
  await openLink(page, `zelu://resource?id=${deck}`);
  await page.getByRole('heading', { name: 'Small' }).waitFor();
  await shoot(page, 'document-bomb');
});

it('shows whoever has the link what the documents say', async () => {
  const browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
  journey.endsWith(() => browser.close());
  const visitor = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  const visit = async (file: TestFile) => {
    const resourceId = await store(file);
    const answer = await page.evaluate((resourceId) => window.zelu?.resource.createShare({ resourceId }), resourceId);
    if (!answer?.ok) throw new Error(answer?.message);
    await visitor.goto(answer.value.shareUrl);
    await visitor.getByRole('heading', { name: file.name, level: 1 }).waitFor();
  };
  await visit(
    workbook('Costs.xlsx', {
      Costs: [
        ['Item', 'Sum'],
        ['Hall', 900],
      ],
      People: [['Name'], ['Ana']],
    }),
  );
  expect(await visitor.getByRole('cell').allTextContents()).toEqual(['Hall', '900', 'Ana']);
  await shoot(visitor, 'shared-workbook');
  await visit(await slideDeck('Plan.pptx', [['Where we stand', 'Two of three', 'One to go'], ['What is next']]));
  await visitor.getByRole('heading', { name: 'What is next' }).waitFor();
  await shoot(visitor, 'shared-slides');
  await visit(await wordDocument('Text.docx', 'Harbour', ['The ferry leaves at nine.'], 'https://example.com/'));
  await visitor.frameLocator('iframe').getByRole('heading', { name: 'Harbour' }).waitFor();
  await shoot(visitor, 'shared-document');
  await visit({ name: 'Damaged.docx', mimeType: '', buffer: Buffer.from('PK') });
  await visitor.getByRole('link', { name: 'Download' }).waitFor();
});
