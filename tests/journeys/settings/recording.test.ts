import { spawn } from 'node:child_process';
import { mkdirSync, rmSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession, waitForUser } from '../../support/account.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { leaveListeningPage } from '../../support/listening-page.ts';
import { OtherProgram } from '../../support/other-program.ts';
import { emulateFocus, pillPage, pillShows, prefer, startIsOver } from '../../support/pill.ts';
import { shoot } from '../../support/shots.ts';
import { partsWith, prepareSound } from '../../support/sound.ts';
import { openSystemSettings, systemSettings } from '../../support/system-settings.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** A user who decides what Zelu records, and when. The journeys build on each other. */

const sound = prepareSound();
const journey = prepareJourneys({ withService: true, keepSound: true, isContinued: true });
let page: Page;

const TONES = { microphone: 440, systemAudio: 1000 };
const { settings } = within(() => page);
const toggle = (name: string) => settings().getByRole('switch', { name });
const isOn = (name: string) => toggle(name).getAttribute('aria-checked');
const row = (name: string) => toggle(name).locator('..');
const phase = () => page.evaluate(async () => (await window.zelu?.listening.getState())?.phase);
const diagnostics = () => page.evaluate(() => window.zelu?.listening.getCaptureDiagnostics());

async function start(env: NodeJS.ProcessEnv = {}): Promise<void> {
  page = await (await journey.restart(env)).page();
  await waitForUser(page);
  await startIsOver(page);
}

async function openSettings(): Promise<void> {
  await openLink(page, 'zelu://settings');
  await toggle('Capture microphone').waitFor();
}

async function flip(name: string, on: boolean): Promise<void> {
  await toggle(name).click();
  await expect.poll(() => isOn(name)).toBe(String(on));
  await until(async () => (await toggle(name).getAttribute('aria-busy')) === null, 'the end of saving');
}

/** What is heard of each source in a session. */
async function heard(listening: number | undefined): Promise<Record<keyof typeof TONES, boolean>> {
  const segments = await journey.service.control<{ pcm: string }[]>('recording', { account: 1, listening: String(listening) });
  const pcm = Buffer.concat(segments.map(({ pcm }) => Buffer.from(pcm, 'base64')));
  const isHeard = (source: keyof typeof TONES) => partsWith(TONES[source], pcm).includes('###');
  return { microphone: isHeard('microphone'), systemAudio: isHeard('systemAudio') };
}

beforeAll(async () => {
  prefer(journey.home, { floatingWindowEnabled: true });
  await storeSession(journey.service, journey.home);
  await start();
  await journey.application.waitForOutput('[zelu:meeting-detection] active');
});

it('takes the pill away as soon as the user doesn’t want it', async () => {
  const other = await OtherProgram.open(journey.desktop, { x: 900, y: 0, width: 540, height: 880 });
  journey.endsWith(() => other.close());
  const pill = await pillPage(journey);
  await pillShows(pill);
  await openSettings();
  await flip('Show floating toolbar', false);
  await pillShows(pill, false);
});

it('listens by itself to a meeting, and changes nothing of a recording that runs', async () => {
  const players = [sound.server.play('microphone', TONES.microphone), sound.server.play('systemAudio', TONES.systemAudio)];
  journey.endsWith(() => Promise.all(players.map((player) => player.stop())));
  await flip('Auto-start listening', true);
  const meeting = spawn('parec', ['--client-name=Zoom', '--device=microphone'], { stdio: ['ignore', 'ignore', 'ignore'] });
  journey.endsWith(() => meeting.kill());
  await until(async () => (await phase()) === 'recording', 'the listening');
  for (const source of ['Capture microphone', 'Capture system audio']) {
    await row(source).getByText('Applies to the next recording.').waitFor();
    expect(await toggle(source).isDisabled()).toBe(true);
  }
  await settings().getByText('Active', { exact: true }).waitFor();
  await row('Capture microphone').scrollIntoViewIfNeeded();
  await shoot(page, 'settings-recording-locked');
  await flip('Auto-start listening', false);
  await page.evaluate(() => window.zelu?.listening.stop());
  await until(() => toggle('Capture system audio').isEnabled(), 'the end of the listening');
  meeting.kill();
});

it('records the microphone alone, which then can’t be turned off', async () => {
  await flip('Capture system audio', false);
  await row('Capture microphone').getByText('At least one capture source stays on.').waitFor();
  expect(await toggle('Capture microphone').isDisabled()).toBe(true);
  await settings().getByText('Off', { exact: true }).waitFor();
  await shoot(page, 'settings-recording');
  await page.keyboard.press('Escape');
  await page.locator('[data-shell-part=sidebar-listening-control]').getByRole('button', { name: 'Start listening' }).click();
  await leaveListeningPage(page);
  await until(async () => ((await diagnostics())?.framesProcessed ?? 0) > 300, 'some sound');
  const listening = await page.evaluate(async () => (await window.zelu?.listening.getState())?.session?.listening_id);
  await page.evaluate(() => window.zelu?.listening.stop());
  await until(async () => (await phase()) === 'idle', 'the end of the listening');
  expect(await heard(listening)).toEqual({ microphone: true, systemAudio: false });
});

it('leaves a switch where it was when the change can’t be stored', async () => {
  const { preferences } = journey.home;
  rmSync(preferences);
  mkdirSync(preferences);
  await openSettings();
  await toggle('Meeting detection').click();
  const notice = page.getByText('Could not update the preference.');
  await notice.first().waitFor();
  expect([await isOn('Meeting detection'), await notice.count()]).toEqual(['true', 1]);
  await shoot(page, 'settings-recording-failed');
  rmSync(preferences, { recursive: true });
});

it('quits with its window when it isn’t to go on without one', async () => {
  await flip('Keep running when the window closes', false);
  await page.evaluate(() => window.zelu?.window.close());
  expect(await journey.application.ended()).toBe(0);
});

it('shows at once what the user grants in the settings of macOS', async () => {
  await start({ ZELU_DEV_PLATFORM: 'darwin', ZELU_DEV_ARCHITECTURE: 'arm64', ZELU_DEV_SYSTEM_VERSION: '14.5' });
  await openSettings();
  const accessibility = settings()
    .locator('div', { has: page.getByText('Accessibility', { exact: true }) })
    .last()
    .locator('..');
  await accessibility.scrollIntoViewIfNeeded();
  await shoot(page, 'settings-permissions');
  await accessibility.getByRole('button', { name: 'Open Settings' }).click();
  const system = await systemSettings(page);
  await system.getByRole('switch', { name: 'Accessibility' }).click();
  await accessibility.getByText('Allowed').waitFor();
  await toggle('Name speakers in transcripts').waitFor();
  await toggle('Launch at login').waitFor();
  expect(await faintTexts(page.locator('body'))).toEqual([]);
  // Closing the settings ends a guide that still runs.
  await settings().getByRole('button', { name: 'Open Settings' }).first().click();
  await systemSettings(page);
  await emulateFocus(page, true);
  await page.keyboard.press('Escape');
  await until(() => !openSystemSettings(page), "the end of the system's settings");
});
