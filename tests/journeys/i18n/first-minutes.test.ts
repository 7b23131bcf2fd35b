import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { UI_LANGUAGE_REGISTRY } from '../../../common/i18n/languages.ts';
import { type ServiceText, say, sayAsPages } from '../../../service/i18n/texts.ts';
import { answerInBrowser, storeSession } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { chooseLanguage } from '../../support/language.ts';
import { leftInEnglish } from '../../support/left-in-english.ts';
import { openLink } from '../../support/links.ts';
import { BUDGET, storeSessionOf } from '../../support/meeting.ts';
import { OtherProgram } from '../../support/other-program.ts';
import { shoot } from '../../support/shots.ts';
import { remind } from '../../support/todos.ts';
import { until } from '../../support/wait.ts';

/** Zelu speaks the user's language through and through, from the first minute on, and follows them into another one. */

const journey = prepareJourneys({ withService: true });

it.each([
  { language: 'de', introduction: 'Ich heiße Ana', name: 'Ana', morning: 'Werktags um 8:00 am', other: 'ja' },
  { language: 'ja', introduction: 'はるかです', name: 'はるか', morning: '平日8:00 am', other: 'de' },
] as const)('meets a user of an English system in $language', async ({ language, introduction, name, morning, other }) => {
  const offered = (key: ServiceText) => say(key, {}, language);
  const label = (key: Parameters<typeof sayAsPages>[0]) => sayAsPages(key, {}, language);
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
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const look = async (place: string) => {
    await shoot(page, `${language}-${place}`);
    expect(await leftInEnglish(page, language)).toEqual([]);
  };
  await page.getByRole('textbox', { name: 'Your name' }).waitFor();
  await chooseLanguage(page, language);
  await page.reload();

  await page.getByRole('textbox', { name: label('onboarding.name.label') }).fill(introduction);
  await page.keyboard.press('Enter');
  await page.getByText(offered('app.holds.mailAndCalendar')).first().waitFor();
  await look('apps');
  await button(`${label('settings.connectors.connect')} — Outlook`).click();
  const address = await until(() => existsSync(addresses) && readFileSync(addresses, 'utf8').trim(), 'the page in the browser');
  await answerInBrowser(journey.service, address, 'Allow');
  await button(label('onboarding.action.next')).click();
  const sales = page.getByRole('radio', { name: offered('role.sales') });
  await sales.waitFor();
  await look('roles');
  await sales.check();
  await button(label('chat.composer.send')).click();
  await page.getByText(morning).waitFor();
  // The same as for "Sales".
  const titles = await page.getByRole('switch').evaluateAll((all) => all.map((each) => each.getAttribute('aria-label')));
  const suiting = ['morning-brief', 'meeting-follow-up', 'promises'] as const;
  expect(titles).toEqual(suiting.map((id) => expect.stringContaining(offered(`routine.template.${id}.name`))));
  await look('recommended');
  await button(label('onboarding.chat.finish')).click();
  await button(label('navigation.account.menuLabel')).getByText(name).waitFor();
  await page.keyboard.press('Escape');

  const program = await OtherProgram.open(journey.desktop, { x: 900, y: 0, width: 540, height: 880 });
  journey.endsWith(() => program.close());
  const { chatId } = await storeSessionOf(journey.service, BUDGET);
  await remind(page, 'Stretch');
  const told = () => journey.desktop.bus.notifications.map(({ title }) => title);
  await expect.poll(told).toEqual(expect.arrayContaining([offered('recap.ready'), say('reminder.title', { count: 1 }, language)]));
  await look('home');
  await openLink(page, `zelu://listening/recap?listening_chat_id=${chatId}`);
  await page.getByText(offered('recap.heading.decided')).waitFor();
  await look('recap');
  await openLink(page, 'zelu://memory/about-you');
  await page.getByText(offered('aboutYou.section.basics')).waitFor();
  await look('about-you');
  await openLink(page, 'zelu://sidekick');
  const routines = page.locator('[data-routine-directory]:visible');
  await routines.getByText(offered('routine.template.decisions.tagline')).waitFor();
  await look('routines');

  await page.keyboard.press('Control+,');
  const settings = page.getByRole('dialog');
  for (const [section, text] of [
    ['account', label('settings.devices.currentDevice')],
    ['connectors', offered('app.holds.messages')],
    ['mcp', offered('agent.claudeDescription')],
    ['general', label('settings.general.language.label')],
  ] as const) {
    await settings
      .getByRole('navigation')
      .getByText(label(`settings.section.${section}.label`), { exact: true })
      .click();
    await settings.getByText(text).first().waitFor();
    await look(`settings-${section}`);
  }
  await settings.getByRole('button', { name: label('settings.general.language.label') }).click();
  await page.getByRole('menuitemradio', { name: UI_LANGUAGE_REGISTRY[other].nativeName }).click();
  await page.keyboard.press('Escape');
  // It was read in the first language, and has stayed on the screen.
  await routines.getByText(say('routine.template.decisions.tagline', {}, other)).waitFor();
  // What the user has turned on keeps its name; what everybody has follows them.
  await routines.getByRole('button', { name: offered('routine.template.morning-brief.name') }).waitFor();
  await page.locator('[data-chat-session-type="routine_chat"]', { hasText: sayAsPages('task.group.inbox', {}, other) }).waitFor();
});
