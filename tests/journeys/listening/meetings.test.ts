import { spawn } from 'node:child_process';
import { once } from 'node:events';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { OtherProgram } from '../../support/other-program.ts';
import { emulateFocus, pillPage, pillShows } from '../../support/pill.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** Meetings that other programs hold, in one application whose journeys build on each other. */

prepareSound();
const journey = prepareJourneys({ withService: true, isContinued: true });
let main: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  const application = journey.start();
  main = await application.page();
  await main.getByRole('main', { name: 'Zelu shell' }).waitFor();
  await emulateFocus(main, false);
  await application.waitForOutput('[zelu:meeting-detection] active');
});

/** Begins a meeting: a program of that name records from the microphone. Answers how to end it. */
function meet(name = 'Zoom'): () => Promise<void> {
  const program = spawn('parec', [`--client-name=${name}`, '--device=microphone'], { stdio: ['ignore', 'ignore', 'ignore'] });
  const end = async () => {
    if (program.exitCode !== null || program.signalCode !== null) return;
    const ended = once(program, 'exit');
    program.kill();
    await ended;
  };
  journey.endsWith(end);
  return end;
}

const meetingState = () => main.evaluate(() => window.zelu?.meeting.getState());
const phase = () => main.evaluate(async () => (await window.zelu?.listening.getState())?.phase);
const isAskedAbout = (appName: string | undefined) =>
  until(
    async () => (await meetingState())?.meeting?.appName === appName,
    appName ? `the question about ${appName}` : 'the end of the question',
  );
const prefer = (patch: object) => main.evaluate((patch) => window.zelu?.preferences.update(patch), patch);

it('asks about each meeting once, also while the main window is in use', async () => {
  const end = meet();
  await isAskedAbout('Zoom');
  expect(await meetingState()).toEqual({ meeting: { appName: 'Zoom', meetingApp: 'Zoom' }, endedMeeting: null });
  const pill = await pillPage(journey);
  await pillShows(pill);
  await pill.getByText('Are you in a meeting?').waitFor();
  expect(await main.evaluate(() => document.hasFocus())).toBe(true);
  await pill.getByRole('button', { name: 'Ignore this meeting' }).click();
  await isAskedAbout(undefined);
  await pillShows(pill, false);

  // Another program within the same meeting makes no new one.
  const endOther = meet('Webex');
  await end();
  await journey.application.waitForOutput('meeting=Webex dismissed=true');
  await endOther();
  await journey.application.waitForOutput(/meeting=Webex.*\n(.*\n)*.*meeting=none dismissed=false/);
  const endNext = meet(`Skype\n${'1234 '.repeat(100)}`);
  await isAskedAbout(`Skype ${'1234 '.repeat(15)}`.trim());
  await endNext();
  await isAskedAbout(undefined);
});

it('listens by itself where the user wants that, and asks at the end whether to stop', async () => {
  await prefer({ meetingAutoStartEnabled: true });
  const end = meet();
  await until(async () => (await phase()) === 'recording', 'the listening');
  expect((await meetingState())?.meeting).toBeNull();
  await end();
  const notification = await until(
    () => journey.desktop.bus.notifications.find(({ title }) => title === 'Meeting ended?'),
    'the notification',
  );
  expect(notification.body).toBe('Zoom stopped using the microphone. End the current listening session?');
  expect((await meetingState())?.endedMeeting?.appName).toBe('Zoom');
  await emulateFocus(main, false);
  const other = await OtherProgram.open(journey.desktop, { x: 0, y: 0, width: 400, height: 400 });
  journey.endsWith(() => other.close());
  await until(async () => !(await main.evaluate(() => document.hasFocus())), 'the other program in front');
  await journey.desktop.bus.clickNotification('Meeting ended?');
  await until(() => main.evaluate(() => document.hasFocus()), 'the main window');

  await main.evaluate(() => window.zelu?.listening.stop());
  await until(async () => (await phase()) === 'idle', 'the end of the listening');
  expect(await meetingState()).toEqual({ meeting: null, endedMeeting: null });
  expect(journey.application.output.match(/auto-starting listening/g)).toHaveLength(1);
  expect(journey.application.output).toMatch(/capture-health.*meeting=Zoom/);
});
