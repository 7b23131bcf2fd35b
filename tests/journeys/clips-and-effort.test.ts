import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { SECRET_HEADER } from '../../common/gateway.ts';
import type { EffortState } from '../../common/listening.ts';
import type { ZeluClient } from '../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../support/account.ts';
import { prepareJourneys } from '../support/journey.ts';
import { prepareSound } from '../support/sound.ts';
import { until } from '../support/wait.ts';

/** What pages can do while Zelu listens, in one application whose journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();

let page: Page;
let other: Page;
/** Another device of the same user. */
let watch: ZeluClient;

async function openPages(start: () => ReturnType<typeof journey.start> | ReturnType<typeof journey.restart>): Promise<void> {
  ({ main: page, other } = await (await start()).bothPages());
  for (const shown of [page, other])
    await shown.evaluate(async () => {
      const told = window as unknown as { efforts: EffortState[]; clips: string[] };
      Object.assign(told, { efforts: [], clips: [] });
      window.zelu?.listening.onEffortEvent((event) => event.type === 'state' && told.efforts.push(event.state));
      window.zelu?.listening.onAudioSegmentState(({ phase, saveFailed }) => told.clips.push(saveFailed ? 'failed' : phase));
      await window.zelu?.listening.subscribeEffort({ subscriptionId: 'effort' });
    });
}

const effortIn = (window: Page) => window.evaluate(() => (window as unknown as { efforts: EffortState[] }).efforts.at(-1));
const clipsIn = (window: Page) => window.evaluate(() => (window as unknown as { clips: string[] }).clips);
const clipIs = (state: string) => until(async () => (await clipsIn(other)).at(-1) === state, `the clip to be ${state}`);
const updateEffort = (change: object) => page.evaluate((change) => window.zelu?.listening.updateEffort(change), change);

/** Asks the agent server as another program of the user would. */
async function effortOverHttp(listening: object): Promise<unknown> {
  const { accessToken } = await watch.auth.getAccessToken({});
  const response = await fetch(`${journey.service.agent}agent/listening-effort`, {
    method: 'POST',
    headers: { [SECRET_HEADER]: journey.service.secret, Authorization: `Bearer ${accessToken}` },
    body: JSON.stringify(listening),
  });
  return response.json();
}

const ZELU_DEV_PAGE = '/?floating=1';

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  watch = await startSignedInClient(journey, `${journey.home.userData}-watch`);
  await openPages(() => journey.start({ ZELU_DEV_PAGE }));
});

/** Answers the id of the session. */
async function listen(): Promise<string> {
  await page.evaluate(() => window.zelu?.listening.engage());
  const state = await until(async () => {
    const { captureReady, session } = (await page.evaluate(() => window.zelu?.listening.getState())) ?? {};
    return captureReady && session;
  }, 'the first sound');
  return String(state.listening_id);
}

const stop = () => page.evaluate(() => window.zelu?.listening.stop());

/** Starts a clip, and lets it run for a while. */
async function recordClip(milliseconds = 1000): Promise<void> {
  await page.evaluate(() => window.zelu?.listening.startAudioSegment());
  await until(async () => {
    const { startedAt } = (await other.evaluate(() => window.zelu?.listening.getAudioSegmentState())) ?? {};
    return startedAt && Date.now() - startedAt > milliseconds;
  }, `a clip of ${milliseconds} ms`);
}

const captures = async (listeningId: string) => (await watch.timeline.fetchQuickCaptureList({ listeningId })).items;

it('shows every window the effort of the session, with which the next one begins', async () => {
  expect(await effortIn(other)).toMatchObject({ listeningId: '', ready: true, effort: { level: 'balanced', revision: 0 } });
  const listeningId = await listen();
  const begun = await until(
    async () => (await effortIn(other))?.listeningId === listeningId && effortIn(other),
    'the effort of the session',
  );
  expect(await updateEffort({ listeningId, level: 'silent' })).toMatchObject({ ok: true, effort: { level: 'silent' } });
  const changed = await until(async () => (await effortIn(other))?.effort?.level === 'silent' && effortIn(other), 'the change');
  expect(changed?.effort?.revision).toBeGreaterThan(begun?.effort?.revision ?? 0);

  await journey.service.control('switch', { refuseEffort: true });
  expect(await updateEffort({ listeningId, level: 'active' })).toMatchObject({
    ok: false,
    reason: 'unavailable',
    effort: { level: 'silent' },
  });
  expect(await updateEffort({ listeningId: '99', level: 'active' })).toMatchObject({ ok: false, reason: 'not_found', effort: null });
  expect(await effortOverHttp({ listening_id: listeningId })).toMatchObject({ code: 0, data: { effective_level: 'silent' } });
  expect(await effortOverHttp({ listening_id: '99' })).toMatchObject({ code: 20003 });
  await stop();
  expect(await updateEffort({ listeningId, level: 'active' })).toMatchObject({ ok: false, reason: 'session_ended' });

  await openPages(() => journey.restart({ ZELU_DEV_PAGE }));
  const next = await listen();
  await until(async () => (await effortIn(page))?.listeningId === next, 'the next session');
  expect(await effortIn(page)).toMatchObject({ effort: { level: 'silent' } });
});

it('shows the effort again when the service is back', async () => {
  await journey.service.kill();
  await until(async () => (await effortIn(page))?.unavailable, 'the loss');
  expect(await effortIn(page)).toMatchObject({ effort: { level: 'silent' } });
  await journey.restartService();
  await until(async () => (await effortIn(page))?.unavailable === false, 'the return');
});

it('saves a clip of what is heard', async () => {
  const listeningId = await listen();
  const player = sound.server.play('microphone');
  await recordClip();
  await page.evaluate(() => window.zelu?.listening.stopAudioSegment());
  await clipIs('idle');
  await player.stop();
  expect(await clipsIn(page)).toEqual(['recording', 'saving', 'idle']);
  expect(await captures(listeningId)).toMatchObject([{ captureType: 'recording', title: 'Audio recording.wav' }]);
});

it('keeps a clip that was refused beyond its session, and saves it once', async () => {
  const listeningId = await listen();
  await journey.service.control('switch', { refuseCaptures: true });
  await recordClip();
  await stop();
  await clipIs('failed');
  expect(await captures(listeningId)).toHaveLength(1);
  await journey.service.control('switch', { refuseCaptures: false });
  await page.evaluate(() => window.zelu?.listening.retryAudioSegment());
  await clipIs('idle');
  expect(await captures(listeningId)).toHaveLength(2);
});

it('saves the clip that runs when the user quits', async () => {
  const listeningId = await listen();
  await recordClip();
  await journey.application.stop();
  expect(await captures(listeningId)).toHaveLength(1);
});
