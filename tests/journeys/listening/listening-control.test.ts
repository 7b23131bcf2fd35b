import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { SetClientInfoRequest } from '../../../common/services/core.ts';
import { type ListeningStateEvent, ListeningStatisticsEvent, StartListeningRequest } from '../../../common/services/listening.ts';
import { initializeCaptureHost } from '../../../main/native/capture.ts';
import { buildDirectory } from '../../../scripts/build.mjs';
import { signIn, startClient, startSignedInClient, storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { leaveListeningPage } from '../../support/listening-page.ts';
import { managerIsDone } from '../../support/mouse.ts';
import { TestSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** Listening as the user sees it, in one application whose journeys build on each other. */

const journey = prepareJourneys({ withService: true, keepSound: true, isContinued: true });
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

/** Notes every text that the control shows until the step is done, however short. */
async function textsDuring(step: () => Promise<void>): Promise<string[]> {
  const texts = await control().evaluateHandle((element) => {
    const shown: string[] = [];
    new MutationObserver(() => shown.push(element.textContent)).observe(element, { childList: true, subtree: true, characterData: true });
    return shown;
  });
  await step();
  return texts.jsonValue();
}

type Listening = NonNullable<Window['zelu']>['listening'];

/** What the main process answers a page. */
const ask = <M extends 'getState' | 'getCaptureStatus' | 'getCaptureDiagnostics'>(method: M, from = page) =>
  from.evaluate(`window.zelu.listening.${method}()`) as ReturnType<Listening[M]>;

/** Waits until the level has been so for half a second. */
async function hears(isLoud: boolean): Promise<void> {
  let since = 0;
  await until(
    async () => {
      const { levels, framesProcessed } = await ask('getCaptureDiagnostics');
      if (levels.micIn.peak > 0.1 !== isLoud) since = 0;
      else since ||= framesProcessed;
      return since > 0 && framesProcessed >= since + 50;
    },
    isLoud ? 'sound' : 'silence',
  );
}

/** Waits for the session, and goes back from its page to the workspace. */
async function listens(): Promise<void> {
  await shows('Listening…');
  await leaveListeningPage(page);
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
  const texts = await textsDuring(async () => {
    await press('Start listening');
    await listens();
  });
  expect(texts).toContain('Starting');
  expect(await ask('getState', other)).toEqual(await ask('getState'));
  const player = sound.play('microphone');
  await hears(true);
  const ticks = await other.evaluate(
    () =>
      new Promise<number[]>((resolve) => {
        const times: number[] = [];
        const stop = window.zelu?.listening.onCaptureDiagnostics(() => {
          if (times.push(performance.now()) < 20) return;
          stop?.();
          resolve(times);
        });
      }),
  );
  const pauses = ticks.slice(1).map((time, index) => time - (ticks[index] as number));
  const sum = pauses.reduce((total, pause) => total + pause);
  // Ten a second, however many of them a busy machine delays.
  expect(sum / pauses.length).toBeGreaterThan(80);
  expect(pauses.sort((a, b) => a - b)[5]).toBeLessThan(133);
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
  expect(await recording(session?.listening_id ?? 0)).toMatch(/#+_+#+/);
});

it('opens the page of the session', async () => {
  await press('Start listening');
  await listens();
  await press('Open Listening');
  await leaveListeningPage(page);
});

it('offers to resume when the recording breaks off, and goes on in the same chat', async () => {
  const chatId = async () => (await ask('getState')).session?.chat_id;
  const before = await chatId();
  process.kill(journey.application.processOf('capture-helper'), 'SIGKILL');
  await shows('Resume listening');
  expect(await ask('getCaptureStatus')).toMatchObject({ phase: 'error', code: 'capture_source_runtime_failed' });
  await press('Resume listening');
  await listens();
  expect(await chatId()).toBe(before);

  page = await (await journey.restart()).page();
  await press('Resume listening');
  await listens();
  expect(await chatId()).toBe(before);
  await press('Stop listening');
  await shows('Start listening');
});

it('takes over from a watch', async () => {
  const { runtime, client, shutdown } = await startClient(journey.service, `${journey.home.userData}-watch`);
  journey.endsWith(shutdown);
  await client.core.setClientInfo(SetClientInfoRequest.create({ deviceType: 'watch', deviceId: 'watch', deviceName: 'Ada’s watch' }));
  const preferences = { microphone: true, systemAudio: false, inputDeviceUid: null, voiceProcessing: false };
  initializeCaptureHost(runtime, `${buildDirectory}/capture-helper`, preferences, () => {});
  let statistics = ListeningStatisticsEvent.create();
  let state: ListeningStateEvent | undefined;
  client.listening.subscribeStatistics({}, (event) => {
    if (event.type === 'message') statistics = event.value;
  });
  client.listening.subscribeState({}, (event) => {
    if (event.type === 'message') state = event.value;
  });
  await signIn(client, journey.service);
  await client.listening.start(StartListeningRequest.create());
  await shows('Listening on Watch');
  const texts = await textsDuring(async () => {
    await press('Switch');
    await listens();
  });
  expect(texts).toContain('Switching…');
  expect(state?.isThisDevice).toBe(false);
  await until(() => statistics.pendingSegmentCount === 0, 'the rest of the watch');
  await press('Stop listening');
  await shows('Start listening');
});

it('tells when it can’t start, and starts at the next try', async () => {
  const chats = () => page.locator('[data-chat-session-id]').count();
  const before = await chats();
  await journey.service.control('switch', { refuse: { route: 'ListeningLine.begin' } });
  await press('Start listening');
  await page.getByText("Couldn't start listening. Please try again.").waitFor();
  expect(await chats()).toBe(before);
  await press('Start listening');
  await listens();
});

it('asks before the window closes on it', async () => {
  await page.evaluate(() => window.zelu?.preferences.update({ keepRunningOnClose: false }));
  const close = () => page.evaluate(() => window.zelu?.window.close());
  await close();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await shows('Listening…');
  await close();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Stop & close' }).click();
  await journey.application.ended();
  page = await (await journey.restart()).page();
  await shows('Start listening');
});

it('asks before Zelu quits on it', async () => {
  const answer = (name: string) => page.getByRole('alertdialog').getByRole('button', { name }).click();
  await press('Start listening');
  await listens();
  await page.keyboard.press('Control+q');
  await answer('Cancel');
  await shows('Listening…');
  await page.keyboard.press('Control+q');
  await answer('Stop & close');
  expect(await journey.application.ended()).toBe(0);
  page = await (await journey.restart()).page();
  // One that was only cut off could be resumed.
  await shows('Start listening');
});

it('records on while the service is away, and delivers all of it later', async () => {
  await press('Start listening');
  await listens();
  const listening = (await ask('getState')).session?.listening_id ?? 0;
  await journey.service.kill();
  await until(async () => {
    const status = await ask('getCaptureStatus');
    return status.phase === 'recording' && status.linkHealth === 'offline' && status.pendingUploads > 1;
  }, 'a backlog');
  await press('Stop listening');
  await shows('Start listening');
  await journey.restartService();
  await until(async () => (await recording(listening)).length > 15, 'the delivery');
});

it('tells on the desktop that the sign-out has ended it, wherever the user looks', async () => {
  const { bus } = journey.desktop;
  const signOut = () => page.evaluate(() => window.zelu?.auth.logout());
  await press('Start listening');
  await listens();
  await signOut();
  await bus.clickNotification('Listening stopped');
  await storeSession(journey.service, journey.home);
  page = await (await journey.restart()).page();
  await press('Resume listening');
  await listens();
  await page.evaluate(async () => {
    await window.zelu?.preferences.update({ keepRunningOnClose: true });
    await window.zelu?.window.close();
  });
  await managerIsDone(journey.desktop);
  const { length } = bus.notifications;
  await signOut();
  await until(() => bus.notifications.slice(length).some(({ title }) => title === 'Listening stopped'), 'the notification');
});

it('asks for the microphone where the system wants that, and says how to allow it', async () => {
  await storeSession(journey.service, journey.home);
  page = await (await journey.restart({ ZELU_DEV_PLATFORM: 'darwin' })).page();
  await control().waitFor();
  const answer = (isAllowed: boolean) => page.once('dialog', (dialog) => (isAllowed ? dialog.accept() : dialog.dismiss()));
  answer(false);
  await press('Resume listening');
  await page.getByRole('alertdialog').getByText('Microphone permission is off').waitFor();
  await page.getByRole('button', { name: 'Not now' }).click();
  answer(true);
  await press('Resume listening');
  await listens();
});

it.each<[where: string, button: string, deleteAccount: () => Promise<unknown>]>([
  [
    'here',
    'Resume listening',
    async () => {
      await openLink(page, 'zelu://profile');
      await page.getByRole('button', { name: 'Delete account and data' }).click();
      await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
    },
  ],
  [
    'on another device',
    'Start listening',
    async () => (await startSignedInClient(journey, `${journey.home.userData}-other`)).user.deleteAccount({}),
  ],
])('tells nothing when it ends with its account, deleted %s: there is no way back', async (_, button, deleteAccount) => {
  page = await (await journey.restart()).page();
  await press(button);
  await listens();
  const { length } = journey.desktop.bus.notifications;
  await deleteAccount();
  await page.getByRole('button', { name: 'Continue with email' }).waitFor();
  await page.waitForTimeout(500);
  expect(journey.desktop.bus.notifications.slice(length)).toEqual([]);
  await storeSession(journey.service, journey.home);
});
