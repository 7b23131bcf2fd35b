import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';
import { leaveListeningPage, listeningOverlay, startButton } from '../../support/listening-page.ts';
import { OtherProgram } from '../../support/other-program.ts';
import { pillPage, pillShows, startWithPill } from '../../support/pill.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** A session whose microphone is lost, in one application whose journeys build on each other. */

const sound = prepareSound();
const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  page = await startWithPill(journey);
  await startButton(page).click();
  await listeningOverlay(page).waitFor();
});

const control = () => page.locator('[data-shell-part=sidebar-listening-control]');
const notice = () => page.locator('[data-zelu-toast]').filter({ hasText: 'can’t hear you' });
const mute = (microphone: boolean) => page.evaluate((microphone) => window.zelu?.listening.setCaptureMute({ microphone }), microphone);

function unplug(): void {
  const [module = ''] = /^\d+(?=\tmodule-remap-source\t)/m.exec(sound.server.control('list', 'short', 'modules')) ?? [];
  sound.server.control('unload-module', module);
}

function plugIn(): void {
  sound.server.control('load-module', 'module-remap-source', 'source_name=microphone', 'master=room.monitor');
  sound.server.control('set-default-source', 'microphone');
}

it('says that there is no microphone wherever it would say that it listens', async () => {
  await listeningOverlay(page).getByText('Listening for speech…').first().waitFor();
  unplug();
  await listeningOverlay(page).getByText('No input device available').first().waitFor();
  await notice().waitFor();
  await leaveListeningPage(page);
  await control().getByText('No input device available').waitFor();
  await mute(true);
  await control().getByText('Listening…').waitFor();
  await mute(false);
  await control().getByText('No input device available').waitFor();
  plugIn();
  await control().getByText('Listening…').waitFor();
});

it('counts a microphone that brings nothing as none, until it does', async () => {
  sound.server.hang();
  await control().getByText('No input device available').waitFor();
  sound.server.recover();
  await control().getByText('Listening…').waitFor();
});

it('says so in the pill, too, where a user who works elsewhere sees it', async () => {
  const other = await OtherProgram.open(journey.desktop, { x: 0, y: 0, width: 400, height: 400 });
  journey.endsWith(() => other.close());
  const pill = await pillPage(journey);
  await pillShows(pill);
  await shoot(pill, 'pill-hears');
  unplug();
  await pill.getByRole('status').getByText('No input device available').waitFor();
  await shoot(pill, 'pill-lacks-microphone');
  plugIn();
  await pill.getByText('No input device available').waitFor({ state: 'detached' });
});

it('tells a user who works elsewhere, once, that the recording has broken off, and why', async () => {
  const { notifications } = journey.desktop.bus;
  process.kill(journey.application.processOf('capture-helper'), 'SIGKILL');
  await control().getByText('Resume listening').waitFor();
  const told = () => notifications.filter(({ title }) => title === 'Listening stopped');
  await until(() => told().length > 0, 'the notification');
  expect(told()).toMatchObject([{ body: expect.stringContaining('no longer gets any sound') }]);
  expect(await page.locator('[data-zelu-toast]').filter({ hasText: 'Listening stopped' }).count()).toBe(0);
});
