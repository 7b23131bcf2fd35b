import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openStore } from '../../../service/store.ts';
import { answerInBrowser, storeSession, waitForUser } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';
import { until } from '../../support/wait.ts';

/** A user who turns on what home suggests to them. The journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const addresses = () => join(journey.home.directory, 'addresses');
const suggestions = () => page.locator('[data-kind=suggestions]');
const enable = (name: string) =>
  suggestions()
    .locator('[data-home-item-id]', { has: page.getByRole('heading', { name }) })
    .getByRole('button', { name: 'Enable' })
    .click();
const dialog = () => page.getByRole('dialog', { name: 'New routine' });
const composerOf = (routine: string) => page.getByRole('textbox', { name: `Message ${routine}` });
const goHome = () => page.getByRole('navigation').getByText('For you').click();
const routines = () =>
  page.evaluate(async () => {
    const answer = await window.zelu?.routine.list();
    return answer?.ok ? answer.list.routines.filter(({ status }) => status === 'active').map(({ name }) => name) : [];
  });

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.kill();
  const store = openStore(journey.home.serviceData);
  store.exec("INSERT OR REPLACE INTO onboarding (account, chat, session, role, is_done) VALUES (1, 0, '', 'Manager', 1)");
  store.close();
  await journey.restartService();
  const browser = { ZELU_BROWSER: join(projectRoot, 'tests', 'support', 'browser.sh'), JOURNEY_ADDRESSES: addresses() };
  page = await journey.start(browser).page();
  await waitForUser(page);
});

it('turns a suggested routine on with one press, and opens its chat', async () => {
  await suggestions().waitFor();
  await shoot(page, 'suggestions');
  expect(await faintTexts(suggestions())).toEqual([]);
  await enable('Morning brief');
  await composerOf('Morning brief').waitFor();
  expect(await routines()).toContain('Morning brief');
});

it('has the user connect the calendar that a routine needs, and turns it on once', async () => {
  await goHome();
  await enable('Before you meet');
  await dialog().getByText('An hour before each meeting', { exact: true }).waitFor();
  await shoot(page, 'suggestion-review');
  expect(await faintTexts(dialog())).toEqual([]);
  await dialog().getByRole('button', { name: 'Confirm' }).click();
  await dialog().getByText('Authorizing...').waitFor();
  await shoot(page, 'suggestion-authorizing');
  const address = await until(() => existsSync(addresses()) && readFileSync(addresses(), 'utf8').trim(), 'the page in the browser');
  await answerInBrowser(journey.service, address, 'Allow');
  await dialog().waitFor({ state: 'detached' });
  await composerOf('Before you meet').waitFor();
  expect((await routines()).filter((name) => name === 'Before you meet')).toHaveLength(1);
  await goHome();
  await suggestions().waitFor({ state: 'detached' });
});
