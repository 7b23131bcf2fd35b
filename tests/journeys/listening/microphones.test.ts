import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { leaveListeningPage } from '../../support/listening-page.ts';
import { readLogs } from '../../support/logs.ts';
import { partsWith, prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** A chosen microphone through changes of devices, and the account of each recording. The journeys build on each other. */

const sound = prepareSound();
const journey = prepareJourneys({ withService: true, keepSound: true, isContinued: true });
const REPORTS = { ZELU_DEV_SHOW_REPORTS: '1' };

/** Each source has a tone of its own, which tells it in a recording. */
const TONES = { headset: 1000, default: 440, loudspeakers: 600, headphones: 800 };

let page: Page;
let unplug: () => void;

beforeAll(async () => {
  const { server } = sound;
  unplug = server.plugIn('headset', 'Gerät am Ohr');
  server.control('load-module', 'module-null-sink', 'sink_name=headphones');
  const players = [
    server.play('headset-room', TONES.headset),
    server.play('microphone', TONES.default),
    server.play('systemAudio', TONES.loudspeakers),
    server.play('headphones', TONES.headphones),
  ];
  journey.endsWith(() => Promise.all(players.map((player) => player.stop())));
  await storeSession(journey.service, journey.home);
  page = await journey.start(REPORTS).page();
});

const control = () => page.locator('[data-shell-part=sidebar-listening-control]');
const settings = () => page.getByRole('dialog', { name: 'Settings' });
const choice = () => settings().getByRole('button', { name: /^Input device/ });

async function openSettings(): Promise<void> {
  if (await settings().isVisible()) return;
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await choice().waitFor();
}

async function closeSettings(): Promise<void> {
  if (!(await settings().isVisible())) return;
  await page.keyboard.press('Escape');
  await settings().waitFor({ state: 'detached' });
}

const state = () => page.evaluate(() => window.zelu?.listening.getState());
const diagnostics = () => page.evaluate(() => window.zelu?.listening.getCaptureDiagnostics());

/** Answers the session. */
async function listen(): Promise<number> {
  await closeSettings();
  await control().getByRole('button', { name: 'Start listening' }).click();
  await leaveListeningPage(page);
  return until(async () => (await state())?.session?.listening_id, 'the session');
}

/** More than the service needs to hold a piece of it. */
async function listensOn(seconds = 2): Promise<void> {
  const { framesProcessed = 0 } = (await diagnostics()) ?? {};
  await until(async () => ((await diagnostics())?.framesProcessed ?? 0) > framesProcessed + seconds * 100, 'more sound');
}

async function stop(): Promise<void> {
  await closeSettings();
  await control().getByRole('button', { name: 'Stop listening' }).click();
  await control().getByText('Start listening', { exact: true }).waitFor();
}

async function recording(listening: number): Promise<Record<keyof typeof TONES, string>> {
  const segments = await journey.service.control<{ pcm: string }[]>('recording', { account: 1, listening: String(listening) });
  const pcm = Buffer.concat(segments.map(({ pcm }) => Buffer.from(pcm, 'base64')));
  return Object.fromEntries(Object.entries(TONES).map(([source, tone]) => [source, partsWith(tone, pcm)])) as never;
}

const log = () => readLogs(journey.home, 'zelu-main');

interface Report extends Readonly<Record<string, unknown>> {
  readonly name: string;
}

/** What the main process has reported of listening since the count. */
function reports(since = 0): Report[] {
  const lines = log().matchAll(/\[zelu:analytics\] (listening_\w+|ListeningCaptureError|default_audio_device_changed)[^{\n]*(\{.*\})/g);
  return [...lines].map(([, name = '', properties = '']) => ({ name, ...JSON.parse(properties) })).slice(since);
}

it('lists the microphones by name, and shows for five seconds whether the chosen one hears anything', async () => {
  await openSettings();
  await choice().click();
  const options = page.getByRole('menuitemradio');
  await expect.poll(() => options.allTextContents()).toEqual(['System default', 'Microphone (system default)', 'Gerät am Ohr']);
  await options.last().click();
  await settings().getByRole('button', { name: 'Test', exact: true }).click();
  const begun = Date.now();
  await settings().locator('span[data-active=true]').waitFor();
  await settings().getByText('In use').waitFor();
  await settings().locator('span[data-active]').waitFor({ state: 'detached' });
  expect(Date.now() - begun).toBeGreaterThan(4000);
  await settings().getByText('In use').waitFor({ state: 'detached' });
  expect(await faintTexts(page.locator('body'))).toEqual([]);
});

it('records the chosen microphone after a restart, and nothing of the default one', async () => {
  page = await (await journey.restart(REPORTS)).page();
  const listening = await listen();
  await listensOn();
  await openSettings();
  await settings().getByText('Applies to the next recording.').last().waitFor();
  expect([await choice().isDisabled(), await choice().textContent()]).toEqual([true, 'Gerät am Ohr']);
  expect(await page.evaluate(() => window.zelu?.audioDevices.startLevelProbe(null))).toEqual({ ok: false, reason: 'recording' });
  await stop();
  const heard = await recording(listening);
  expect(heard.headset).toMatch(/#{8}/);
  expect(heard.loudspeakers).toMatch(/#{8}/);
  expect(heard.default).not.toContain('#');
});

it('goes on with the default microphone when the chosen one is unplugged, says so, and takes it again', async () => {
  const { server } = sound;
  const listening = await listen();
  await listensOn();
  await openSettings();
  unplug();
  await settings().getByText('capture fell back automatically').waitFor();
  await settings().getByText('Microphone', { exact: true }).waitFor();
  await listensOn();
  await stop();
  // On a busy machine, the new microphone begins with a gap.
  expect((await recording(listening)).default).toMatch(/^_+#.*#{8}/);
  server.control('load-module', 'module-remap-source', 'source_name=headset', 'master=headset-room.monitor');
  const next = await listen();
  await listensOn();
  await stop();
  const heard = await recording(next);
  expect(heard.headset).toMatch(/#{8}/);
  expect(heard.default).not.toContain('#');
});

it('follows the computer’s output, but not another default microphone', async () => {
  const { server } = sound;
  server.control('set-default-source', 'headset');
  const listening = await listen();
  await listensOn();
  server.control('set-default-source', 'microphone');
  server.control('set-default-sink', 'headphones');
  await listensOn(4);
  await stop();
  server.control('set-default-sink', 'speakers');
  const heard = await recording(listening);
  // On a busy machine, the new output begins with a gap, and one source ends a moment before the other.
  expect(heard.headphones).toMatch(/^_+#.*#{8}/);
  expect(heard.headset).toMatch(/#{12}/);
  expect(heard.headset.slice(-6)).toContain('####');
  expect(heard.default).not.toContain('#');
});

it('tells afterwards what each source has delivered', async () => {
  const before = reports().length;
  await listen();
  await listensOn();
  await page.evaluate(() => window.zelu?.listening.setCaptureMute({ microphone: true, systemAudio: true }));
  await listensOn(3);
  await page.evaluate(() => window.zelu?.listening.setCaptureMute({ microphone: false, systemAudio: false }));
  await listensOn();
  await stop();
  const run = reports(before).filter(({ name }) => name !== 'listening_mute_toggled');
  expect(run.map(({ name }) => name)).toEqual(['listening_started', 'listening_stopped']);
  const [start, end] = run;
  expect(end).toMatchObject({ run_id: start?.run_id, end_reason: 'user_stop' });
  for (const time of ['paused_ms', 'mic_muted_ms', 'system_audio_muted_ms']) {
    expect(end?.[time]).toBeGreaterThan(2800);
    expect(end?.[time]).toBeLessThan(5000);
  }
  expect(log()).toMatch(/\[zelu:capture-health\] run started meeting=none\n/);
  expect(log()).toMatch(/run ended mic mean .* signal \d+% silent \d+% \| system mean .* meeting=none rebuilds=0\n/);
  expect(log().replaceAll(/.*\[zelu:analytics\].*/g, '')).not.toMatch(/headset|speakers/);
});

it('reports one interruption and one recovery when the service is away', async () => {
  await listen();
  const before = reports().length;
  await journey.service.kill();
  await until(() => reports(before).length === 1, 'the interruption');
  await listensOn();
  await journey.restartService();
  await until(() => reports(before).length === 2, 'the recovery');
  await stop();
  expect(reports(before)).toMatchObject([{ phase: 'interrupted' }, { phase: 'recovered' }, { name: 'listening_stopped' }]);
});

it('records on when the sound server has crashed and is back', async () => {
  const listening = await listen();
  await listensOn();
  await sound.server.restart();
  await until(async () => (await diagnostics())?.activeInputDevice?.uid === 'microphone', 'the microphone that is back');
  const player = sound.server.play('microphone', TONES.default);
  await listensOn();
  await stop();
  await player.stop();
  expect((await recording(listening)).default).toMatch(/#{5}/);
});

it('reports a helper that was killed as one error and one stop', async () => {
  await listen();
  const before = reports().length;
  process.kill(journey.application.processOf('capture-helper'), 'SIGKILL');
  await control().getByText('Resume listening').waitFor();
  expect(reports(before)).toMatchObject([{ name: 'ListeningCaptureError' }, { name: 'listening_stopped', end_reason: 'capture_error' }]);
});

it('keeps the old choice when the new one can’t be stored', async () => {
  const path = join(journey.home.userData, 'zelu-input-device.json');
  rmSync(path);
  mkdirSync(path);
  await openSettings();
  await choice().click();
  await page.getByRole('menuitemradio', { name: 'System default', exact: true }).click();
  await page.getByText('Could not change the input device.').waitFor();
  await expect.poll(() => choice().textContent()).toBe('Unavailable');
});

it('quits while the sound server hangs, and reports the run that this ends', async () => {
  await closeSettings();
  await control().getByRole('button', { name: 'Resume listening' }).click();
  await until(async () => (await state())?.captureReady, 'the first sound');
  sound.server.hang();
  await journey.application.stop();
  expect(reports().at(-1)).toMatchObject({ name: 'listening_stopped', end_reason: 'app_quit' });
});
