import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import { openStore } from '../../../service/store.ts';
import { storeSession } from '../../support/account.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { chooseLanguage } from '../../support/language.ts';
import { shoot } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** A user who lets the makers help: with a consent, a report, a letter, and a look at what doesn't work. The journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

/** A computer without a mail program. */
function withoutMail(): NodeJS.ProcessEnv {
  const programs = join(journey.home.directory, 'programs');
  mkdirSync(programs);
  writeFileSync(join(programs, 'xdg-mime'), '#!/bin/sh\n');
  chmodSync(join(programs, 'xdg-mime'), 0o755);
  return { PATH: `${programs}:${process.env.PATH}` };
}

let env: NodeJS.ProcessEnv;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  env = withoutMail();
  page = await journey.start(env).page();
  await page.getByRole('button', { name: 'Account menu' }).waitFor();
});

const { notice, question, settings } = within(() => page);
const { press } = within(settings);
const consent = () => settings().getByRole('switch', { name: 'Help improve Zelu' });
const isOn = () => consent().getAttribute('aria-checked');
const lose = (route: string) => journey.service.control('switch', { loseAnswer: route });

async function openPrivacy(): Promise<void> {
  await page.keyboard.press('Control+,');
  await press('Privacy & Support');
}

it('asks for the consent in a language that it is written in, and keeps it over a restart', async () => {
  const speak = async (language: string, menu: string) => {
    await chooseLanguage(page, language);
    await page.reload();
    await page.getByRole('button', { name: menu }).waitFor();
    await page.keyboard.press('Control+,');
  };
  // Lawyers have seen it in some languages only.
  await speak('it', 'Menu dell’account');
  await page.getByRole('button', { name: 'Privacy e assistenza' }).click();
  await page.getByRole('switch', { name: 'Aiuta a migliorare Zelu' }).click();
  await question().getByText('A small team of authorized Zelu staff').waitFor();
  await speak('en', 'Account menu');
  await press('Privacy & Support');
  await shoot(page, 'settings-privacy');
  await consent().click();
  await question().getByText('A small team of authorized Zelu staff').waitFor();
  await shoot(page, 'settings-consent');
  await question().getByRole('button', { name: 'Turn on' }).click();
  await notice('Sharing turned on').waitFor();
  expect(await isOn()).toBe('true');
  await expect.poll(() => consent().evaluate((toggle) => toggle === document.activeElement)).toBe(true);
  page = await (await journey.restart(env)).page();
  await page.getByRole('button', { name: 'Account menu' }).waitFor();
  await openPrivacy();
  await expect.poll(isOn).toBe('true');
  expect(await faintTexts(page.locator('body'))).toEqual([]);
});

it('shows what is stored of the consent when the answer to a change is lost', async () => {
  await lose('POST /user/edit');
  await consent().click();
  await notice('Something went wrong').waitFor();
  await expect.poll(isOn).toBe('false');
  await lose('POST /user/edit');
  await consent().click();
  await question().getByRole('button', { name: 'Turn on' }).click();
  await expect.poll(isOn).toBe('true');
  await expect.poll(() => consent().isEnabled()).toBe(true);
});

const report = () => page.getByRole('dialog', { name: 'Send feedback' });
const text = () => report().getByRole('textbox');

const paste = (content: { text: string } | { picture: number[] }) =>
  page.evaluate((content) => {
    const clipboardData = new DataTransfer();
    if ('text' in content) clipboardData.setData('text', content.text);
    else clipboardData.items.add(new File([new Uint8Array(content.picture)], 'screen.png', { type: 'image/png' }));
    document.activeElement?.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, content);

it('sends a report with a picture once, also when its first answer is lost and the dialog was closed', async () => {
  await press('Send feedback');
  await report().waitFor();
  await paste({ text: 'The pill stays\nafter a meeting. <b>' });
  const drawing = sharp({ create: { width: 300, height: 200, channels: 3, background: 'teal' } }).png();
  const picture = [...(await drawing.toBuffer())];
  await paste({ picture });
  await report().getByRole('button', { name: 'Remove screenshot' }).press('Enter');
  const add = report().getByRole('button', { name: 'Add a screenshot' });
  await expect.poll(() => add.evaluate((button) => button === document.activeElement)).toBe(true);
  await paste({ picture });
  expect(await report().getByRole('button', { name: 'Send', exact: true }).isEnabled()).toBe(false);
  await report().getByRole('button', { name: 'A bug or crash' }).click();
  await shoot(page, 'feedback');
  await lose('POST /feedback/reports');
  await report().getByRole('button', { name: 'Send', exact: true }).click();
  await notice('Zelu’s service is temporarily unavailable.').waitFor();
  await page.keyboard.press('Escape');
  await report().waitFor({ state: 'detached' });

  await page.keyboard.press('Escape');
  await settings().waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Help & feedback' }).click();
  await page.getByRole('menuitem', { name: 'Send feedback' }).click();
  expect(await text().inputValue()).toBe('The pill stays\nafter a meeting. <b>');
  await report().getByRole('button', { name: 'Send', exact: true }).click();
  await notice('Feedback sent. Thank you!').waitFor();
  await report().waitFor({ state: 'detached' });

  const browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
  journey.endsWith(() => browser.close());
  const outbox = await browser.newPage();
  const { api, secret } = journey.service;
  await outbox.goto(`${api}control/mail?secret=${secret}`);
  await shoot(outbox, 'outbox');
  expect(await outbox.getByRole('heading', { name: 'Feedback' }).count()).toBe(1);
  await outbox.getByText('after a meeting. <b>').waitFor();
  expect(await outbox.getByRole('img', { name: 'Screenshot' }).evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(300);
});

it('gives the address of the support to who has no mail program', async () => {
  await openPrivacy();
  await press('Contact support');
  await question().getByText('support@zelu.example').waitFor();
  await question().getByRole('button', { name: 'Copy email' }).click();
  await notice('Email copied').waitFor();
});

it('finds out what works and what doesn’t, for those who know where', async () => {
  // All within a moment.
  await settings().getByRole('button', { name: 'General', exact: true }).click({ clickCount: 10 });
  await settings().getByRole('heading', { name: 'Diagnostics', exact: true }).waitFor();
  const outcomes = () =>
    settings()
      .getByText(/^(Idle|Checking|OK|Failed|Skipped)$/)
      .allTextContents();
  const repeat = (word: string, count: number) => Array.from({ length: count }, () => word);
  expect(await outcomes()).toEqual(repeat('Idle', 5));
  await press('Run check');
  await expect.poll(outcomes).toEqual(repeat('OK', 5));
  await shoot(page, 'settings-diagnostics');
  await journey.service.stop();
  await press('Run check');
  await expect.poll(outcomes).toEqual(['OK', ...repeat('Failed', 4)]);
  await settings()
    .getByText(/^Couldn’t connect\. Check your connection/)
    .first()
    .waitFor();
  await shoot(page, 'settings-diagnostics-failed');

  const store = openStore(journey.home.serviceData);
  const consents = store.prepare('SELECT content_review, content_review_language FROM account').all();
  store.close();
  expect(consents).toEqual([{ content_review: 1, content_review_language: 'en' }]);
});
