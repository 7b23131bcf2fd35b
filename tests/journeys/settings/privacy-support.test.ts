import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import { openStore } from '../../../service/store.ts';
import { storeSession } from '../../support/account.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';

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

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start(withoutMail()).page();
  await page.getByRole('button', { name: 'Account menu' }).waitFor();
});

const settings = () => page.getByRole('dialog', { name: 'Settings' });
const press = (name: string) => settings().getByRole('button', { name, exact: true }).click();
const question = () => page.getByRole('alertdialog');
const notice = (text: string) => page.locator('[data-zelu-toast]').getByText(text).last();
const consent = () => settings().getByRole('switch', { name: 'Help improve Zelu' });
const isOn = () => consent().getAttribute('aria-checked');
const lose = (route: string) => journey.service.control('switch', { loseAnswer: route });

async function openPrivacy(): Promise<void> {
  await page.keyboard.press('Control+,');
  await press('Privacy & Support');
}

it('asks for the consent in a language that it is written in, and keeps it over a restart', async () => {
  await page.evaluate(() => localStorage.setItem('zelu.uiLanguageChoice', 'it'));
  await page.reload();
  await page.getByRole('button', { name: 'Account menu' }).waitFor();
  await openPrivacy();
  await shoot(page, 'settings-privacy');
  await consent().click();
  await question().getByText('A small team of authorized Zelu staff').waitFor();
  await shoot(page, 'settings-consent');
  await question().getByRole('button', { name: 'Turn on' }).click();
  await notice('Sharing turned on').waitFor();
  expect(await isOn()).toBe('true');
  page = await (await journey.restart(process.env)).page();
  await page.getByRole('button', { name: 'Account menu' }).waitFor();
  await openPrivacy();
  await expect.poll(isOn).toBe('true');
  expect(await faintTexts(page.locator('body'))).toEqual([]);
});
