import type { Page } from 'playwright-core';
import { beforeAll, expect, it, vi } from 'vitest';
import type { EffortState } from '../../../common/listening.ts';
import { AgentEventModule } from '../../../common/services/events/events.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { askAs } from '../../support/service.ts';
import { prepareSound } from '../../support/sound.ts';
import { loadRecogniser } from '../../support/speech.ts';
import { until } from '../../support/wait.ts';

/** What pages can do while Zelu listens, in one application whose journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();

let page: Page;
let other: Page;
/** Another device of the same user, and what it hears of listening. */
let watch: ZeluClient;
const events: unknown[] = [];

/** What a window has been told since it opened. */
interface Told {
  readonly efforts: EffortState[];
  readonly clips: string[];
  readonly drafts: string[];
}

async function openPages(start: () => ReturnType<typeof journey.start> | ReturnType<typeof journey.restart>): Promise<void> {
  ({ main: page, other } = await (await start()).bothPages());
  for (const shown of [page, other])
    await shown.evaluate(async () => {
      const told = window as unknown as Told;
      Object.assign(told, { efforts: [], clips: [], drafts: [] });
      window.zelu?.listening.onEffortEvent((event) => event.type === 'state' && told.efforts.push(event.state));
      window.zelu?.listening.onAudioSegmentState(({ phase, saveFailed }) => told.clips.push(saveFailed ? 'failed' : phase));
      window.zelu?.listening.onTranscriptEvent((event) => event.type === 'partial' && told.drafts.push(event.drafts.primary));
      await window.zelu?.listening.subscribeEffort({ subscriptionId: 'effort' });
      await window.zelu?.listening.subscribeTranscript({ subscriptionId: 'transcript' });
    });
}

const toldTo = (page: Page): Promise<Told> =>
  page.evaluate(() => {
    const { efforts, clips, drafts } = window as unknown as Told;
    return { efforts, clips, drafts };
  });
const effortIn = async (page: Page) => (await toldTo(page)).efforts.at(-1);
const clipIs = (state: string) => until(async () => (await toldTo(other)).clips.at(-1) === state, `the clip to be ${state}`);
const updateEffort = (change: object) => page.evaluate((change) => window.zelu?.listening.updateEffort(change), change);

const effortOverHttp = (listening: object) => askAs(journey.service, watch, `${journey.service.agent}agent/listening-effort`, listening);

const ZELU_DEV_PAGE = '/?floating=1';

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  watch = await startSignedInClient(journey, `${journey.home.userData}-watch`);
  watch.events.subscribeEvents({ modules: [AgentEventModule.AGENT_EVENT_MODULE_LISTENING] }, (event) => events.push(event));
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

  const effort = { listeningId, effort: changed?.effort };
  await vi.waitFor(() => expect(events.at(-1)).toMatchObject({ value: { module: { listening: { kind: { effort } } } } }));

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

it('shows every window the words while they are spoken, and saves a clip of them', async () => {
  const listeningId = await listen();
  await loadRecogniser(journey, sound, Number(listeningId));
  await recordClip(0);
  await sound.server.say('microphone', 'The meeting is on Friday morning, and she will write the letter to the company');
  await recordClip(5000);
  await page.evaluate(() => window.zelu?.listening.stopAudioSegment());
  await clipIs('idle');
  expect((await toldTo(page)).clips).toEqual(['recording', 'saving', 'idle']);
  const [clip] = await until(
    async () => {
      const clips = await captures(listeningId);
      return clips.every(({ status }) => status === 'ready') && clips;
    },
    'the summary',
    60_000,
  );
  expect(clip).toMatchObject({
    captureType: 'recording',
    title: expect.stringMatching(/friday/i),
    summary: expect.stringMatching(/friday/i),
  });
  for (const window of [page, other]) {
    await expect.poll(async () => (await toldTo(window)).drafts.at(-1)).toBe('');
    const { drafts } = await toldTo(window);
    expect(drafts.filter((draft) => draft.includes('meeting')).length).toBeGreaterThan(1);
  }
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
