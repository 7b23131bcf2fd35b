import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import type { CaptureDiagnostics } from '../../common/capture.ts';
import { SetClientInfoRequest } from '../../common/services/core.ts';
import { type ListeningStateEvent, ListeningStatisticsEvent, StartListeningRequest } from '../../common/services/listening.ts';
import { initializeCaptureHost } from '../../main/native/capture.ts';
import { buildDirectory } from '../../scripts/build.mjs';
import { logOut, signIn, startClient, storeSession } from '../support/account.ts';
import { prepareJourneys } from '../support/journey.ts';
import { TestSound } from '../support/sound.ts';
import { until } from '../support/wait.ts';

/** Listening as the user sees it, in one application whose journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let sound: TestSound;
let page: Page;
let other: Page;
beforeAll(async () => {
  sound = await TestSound.start();
  Object.assign(process.env, sound.env);
  await storeSession(journey.service, journey.home);
  ({ main: page, other } = await journey.start({ ZELU_DEV_PAGE: '/?floating=1' }).bothPages());
});
afterAll(async () => {
  delete process.env.PULSE_SERVER;
  await sound.close();
});

const control = () => page.locator('[data-shell-part=sidebar-listening-control]');
const press = (name: string) => control().getByRole('button', { name }).click();
const shows = (text: string) => control().getByText(text, { exact: true }).waitFor();

/** What the main process answers a page. */
const ask = <M extends 'getState' | 'getCaptureStatus' | 'getCaptureDiagnostics' | 'getCaptureMute'>(method: M, from = page) =>
  from.evaluate((name) => window.zelu?.listening?.[name](), method) as Promise<Awaited<ReturnType<NonNullable<Window['zelu']>['listening'][M]>>>;

const hears = (isLoud: boolean) =>
  until(async () => {
    const { levels } = await ask('getCaptureDiagnostics');
    return levels.micIn.peak > 0.1 === isLoud;
  }, isLoud ? 'sound' : 'silence');

async function listens(): Promise<void> {
  await shows('Listening…');
  await until(async () => (await ask('getState')).captureReady, 'the first sound');
}

/** The parts of a recording that the service holds: "#" for sound, "_" for silence. */
async function recording(listening: number): Promise<string> {
  const segments = await journey.service.control<{ pcm: string }[]>('recording', { account: 1, listening: String(listening) });
  const pcm = Buffer.concat(segments.map(({ pcm }) => Buffer.from(pcm, 'base64')));
  let parts = '';
  // 200 ms each
  for (let at = 0; at + 6400 <= pcm.length; at += 6400) {
    let peak = 0;
    for (let sample = at; sample < at + 6400; sample += 2) peak = Math.max(peak, Math.abs(pcm.readInt16LE(sample)));
    parts += peak > 1000 ? '#' : '_';
  }
  return parts;
}

it('starts, and shows every window that it hears something', async () => {
  await press('Start listening');
  await shows('Starting');
  await listens();
  expect(await ask('getState', other)).toEqual(await ask('getState'));
  const player = sound.play('microphone');
  await hears(true);
  const ticks = await other.evaluate(
    () =>
      new Promise<number>((resolve) => {
        let count = 0;
        const stop = window.zelu?.listening.onCaptureDiagnostics(() => count++);
        setTimeout(() => {
          stop?.();
          resolve(count);
        }, 2000);
      }),
  );
  expect(ticks).toBeGreaterThan(15);
  expect(ticks).toBeLessThan(25);
  await player.stop();
});

it('mutes the microphone by button and by shortcut', async () => {
  const { session } = await ask('getState');
  const player = sound.play('microphone');
  await hears(true);
  await press('Mute microphone');
  await control().getByRole('button', { name: 'Unmute microphone' }).waitFor();
  await hears(false);
  await page.keyboard.press('Control+Alt+Shift+M');
  await control().getByRole('button', { name: 'Mute microphone' }).waitFor();
  await hears(true);
  const paused = await page.evaluate(() => window.zelu?.listening.setCaptureMute({ microphone: true, systemAudio: true }));
  expect(paused).toMatchObject({ paused: true });
  await player.stop();
  await press('Stop listening');
  await shows('Start listening');
  console.log(await recording(session?.listening_id ?? 0));
});
