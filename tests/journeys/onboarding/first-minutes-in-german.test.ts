import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { answerInBrowser, storeSession } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';
import { until } from '../../support/wait.ts';

/** What the service offers speaks the language that the user has chosen, from the first minute on, and changes along with it. */

const journey = prepareJourneys({ withService: true });

const choose = (page: Page, language: string) => page.evaluate((value) => localStorage.setItem('zelu.uiLanguageChoice', value), language);

it('meets a user in German on an English system, and goes on in Japanese', async () => {
  rmSync(journey.home.preferences, { force: true });
  await journey.service.control('switch', { onboarded: false });
  await storeSession(journey.service, journey.home, 'new@example.com');
  const addresses = join(journey.home.directory, 'addresses');
  const application = await journey.restart({
    LANG: 'en_US.UTF-8',
    ZELU_BROWSER: join(projectRoot, 'tests', 'support', 'browser.sh'),
    JOURNEY_ADDRESSES: addresses,
  });
  const page = await application.page();
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  await page.getByRole('textbox', { name: 'Your name' }).waitFor();
  await choose(page, 'de');
  await page.reload();

  await page.getByRole('textbox', { name: 'Dein Name' }).fill('Ich heiße Ana');
  await page.keyboard.press('Enter');
  await page.getByText('E-Mail und Kalender').first().waitFor();
  await shoot(page, 'de-apps');
  await button('Verbinden — Outlook').click();
  const address = await until(() => existsSync(addresses) && readFileSync(addresses, 'utf8').trim(), 'the page in the browser');
  await answerInBrowser(journey.service, address, 'Allow');
  await button(/^Weiter$/).click();
  await page.getByRole('radio', { name: 'Vertrieb' }).waitFor();
  await shoot(page, 'de-roles');
  await page.getByRole('radio', { name: 'Vertrieb' }).check();
  await button('Senden').click();
  await page.getByText('Vertrieb, alles klar.').waitFor();
  // The same as for "Sales".
  const titles = await page.getByRole('switch').evaluateAll((all) => all.map((each) => each.getAttribute('aria-label')));
  expect(titles).toEqual(['Morgenüberblick', 'Zusagen im Blick', 'Zusagen'].map((name) => expect.stringContaining(name)));
  await page.getByText('Werktags um 8:00 am').waitFor();
  await shoot(page, 'de-recommended');
  await button('Einführung abschließen').click();
  await button('Kontomenü').getByText('Ana').waitFor();
  await page.keyboard.press('Escape');

  await openLink(page, 'zelu://sidekick');
  const routines = page.locator('[data-routine-directory]:visible');
  await routines.getByText('Nach einem Meeting').first().waitFor();
  await routines.getByText('Notiert Beschlüsse mit ihrem Meeting').waitFor();
  await shoot(page, 'de-routines');

  await page.keyboard.press('Control+,');
  const settings = page.getByRole('dialog');
  const section = (name: string) => settings.getByRole('navigation').getByRole('button', { name, exact: true }).click();
  await section('Verbindungen');
  await settings.getByText('Nachrichten').waitFor();
  await shoot(page, 'de-connectors');
  await section('Agenten');
  await settings.getByText('Claude Code auf diesem Computer').waitFor();
  await shoot(page, 'de-agents');

  await section('Allgemein');
  await settings.getByRole('button', { name: /Sprache der App/ }).click();
  await page.getByRole('menuitemradio', { name: '日本語' }).click();
  await section('エージェント');
  await settings.getByText('このコンピューター上のClaude Code').waitFor();
  await shoot(page, 'ja-agents');
  await section('連携');
  await settings.getByText('メッセージ').waitFor();
  await shoot(page, 'ja-connectors');
  await page.keyboard.press('Escape');
  // It was read in German, and has stayed on the screen.
  await routines.getByText('何がどの会議で決まったかを記録').waitFor();
  // What the user has turned on keeps its name; what everybody has follows them.
  await routines.getByRole('button', { name: /^Morgenüberblick/ }).waitFor();
  await routines.getByRole('button', { name: /^ToDo/ }).waitFor();
  await page.locator('[data-chat-session-type="routine_chat"]', { hasText: 'ToDo' }).waitFor();
  await shoot(page, 'ja-routines');
});
