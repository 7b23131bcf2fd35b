import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { ask } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** A user who opens the settings in all ways, and tells Zelu there how to speak. The journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000 });
  page = await journey.start().page();
});

const { settings } = within(() => page);
const section = (name: string) => settings().getByRole('heading', { name, level: 2 }).waitFor();
const tone = () => settings().getByRole('textbox', { name: 'Tone' });
const closed = () => settings().waitFor({ state: 'detached' });
const notices = () => page.getByText("Couldn't save tone").and(page.locator('[data-zelu-toast] *'));

async function openGeneral(): Promise<void> {
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await section('General');
}

it('opens at the section that was asked for, and gives the focus back', async () => {
  await page.getByRole('button', { name: 'New chat' }).click();
  const composer = page.getByRole('textbox', { name: /Zelu$/ });
  await composer.focus();
  await page.keyboard.press('Control+,');
  await section('Account');
  await page.keyboard.press('Escape');
  await closed();
  await expect
    .poll(() => composer.evaluate((element) => element === document.activeElement || element.contains(document.activeElement)))
    .toBe(true);
  await openGeneral();
  await openLink(page, 'zelu://profile');
  await section('Account');
  await page.keyboard.press('Escape');
  await closed();
});

it('changes all colours in one picture', async () => {
  await openGeneral();
  for (const name of ['Dark', 'Light', 'Follow system']) {
    const fading = await settings()
      .getByRole('radio', { name })
      .evaluate((radio: HTMLElement) => {
        radio.click();
        const targets = document.getAnimations().map(({ effect }) => (effect as KeyframeEffect).target);
        return targets.filter((target) => !radio.parentElement?.contains(target)).length;
      });
    expect(fading).toBe(0);
  }
  await page.keyboard.press('Escape');
  await closed();
});

it('saves the tone as the settings close, and speaks so from then on', async () => {
  await openGeneral();
  await tone().fill('Keep it short and call me Captain.');
  await shoot(page, 'settings-tone');
  await page.keyboard.press('Escape');
  await closed();
  expect(await ask(page, 'The Lisbon flight leaves at nine.')).toMatch(/^Captain, all right\./);
  page = await (await journey.restart()).page();
  expect(await ask(page, 'The hotel is called Aurora.')).toMatch(/^Captain, all right\./);
  await openGeneral();
  await expect.poll(() => tone().inputValue()).toBe('Keep it short and call me Captain.');
});

it('stays open with a tone that can’t be saved, until it is discarded', async () => {
  await tone().fill('Be kind.');
  await page.keyboard.press('F5');
  const question = page.getByRole('alertdialog', { name: 'Discard unsaved changes?' });
  await question.waitFor();
  await page.keyboard.press('Escape');
  await question.waitFor({ state: 'detached' });
  expect(await tone().inputValue()).toBe('Be kind.');
  const { pid = 0 } = journey.service;
  process.kill(pid, 'SIGSTOP');
  await page.keyboard.press('Escape');
  await settings().getByRole('alert').waitFor();
  process.kill(pid, 'SIGCONT');
  await journey.service.stop();
  await page.keyboard.press('Escape');
  await settings().getByRole('alert').waitFor();
  await settings().getByRole('button', { name: 'Dictionary' }).click();
  await page.keyboard.press('Escape');
  await settings().getByRole('button', { name: 'Save changes' }).waitFor();
  await section('General');
  expect(await notices().count()).toBe(1);
  await shoot(page, 'settings-tone-refused');
  await settings().getByRole('button', { name: 'Discard' }).click();
  await page.keyboard.press('Escape');
  await closed();
});
