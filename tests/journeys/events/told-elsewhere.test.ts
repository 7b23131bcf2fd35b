import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';
import { OtherProgram } from '../../support/other-program.ts';
import { emulateFocus, pillPage, pillShows, startWithPill } from '../../support/pill.ts';
import { prepareSound } from '../../support/sound.ts';
import { SENTENCES } from '../../support/speech.ts';
import { remind } from '../../support/todos.ts';
import { until } from '../../support/wait.ts';

/** What Zelu tells while the user works in another program, in one application whose journeys build on each other. */

const sound = prepareSound();
const journey = prepareJourneys({ withService: true, isContinued: true });
let main: Page;
let other: OtherProgram;

beforeAll(async () => {
  main = await startWithPill(journey);
  other = await OtherProgram.open(journey.desktop, { x: 900, y: 0, width: 540, height: 880 });
  journey.endsWith(() => other.close());
});

const told = (title: string) => journey.desktop.bus.notifications.filter((shown) => shown.title === title);
const notice = (text: string) => main.locator('[data-zelu-toast]').filter({ hasText: text });

it('tells of a recap once a meeting was ended from the pill', async () => {
  const pill = await pillPage(journey);
  await pillShows(pill);
  await pill.getByRole('button', { name: 'Start listening' }).click();
  await until(async () => (await main.evaluate(() => window.zelu?.listening.getState()))?.captureReady, 'the first sound');
  await other.activate();
  for (const [sentence] of SENTENCES) await sound.server.say('microphone', sentence);
  await pill.getByRole('button', { name: 'Stop listening' }).click();
  await until(() => told('Recap ready').length > 0, 'the recap', 60_000);
  expect(await notice('Recap ready').count()).toBe(0);
  await emulateFocus(main, false);
  await journey.desktop.bus.clickNotification('Recap ready');
  await until(() => main.evaluate(() => document.hasFocus()), 'the main window');
  await main.getByRole('heading', { level: 1, name: told('Recap ready')[0]?.body ?? '' }).waitFor();
});

it('reminds in the other program, or in its own window, and nowhere twice', async () => {
  await other.activate();
  await remind(main, 'Stretch');
  await until(() => told('Reminder').length > 0, 'the reminder');
  expect(await notice('Stretch').count()).toBe(0);
  await journey.desktop.bus.clickNotification('Reminder');
  await until(() => main.evaluate(() => document.hasFocus()), 'the main window');
  await remind(main, 'Call Ana');
  await notice('Call Ana').waitFor();
  expect([told('Reminder').map(({ body }) => body), told('Recap ready').length]).toEqual([['Stretch'], 1]);
});
