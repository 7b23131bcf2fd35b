import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import { SECRET_HEADER } from '../../../common/gateway.ts';
import { CreateQuickCaptureRequest, FetchTimelineRowsRequest, UploadQuickCaptureRequest } from '../../../common/services/timeline.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shellWindow } from '../../support/shell-window.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** A session whose user adds to it in one window, and sees it in two. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
let main: Page;
let other: Page;
let device: ZeluClient;
let chatId: string;

const start = () => journey.restart({ HOME: journey.home.directory, ZELU_DEV_PAGE: '/?floating=1' });

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  device = await startSignedInClient(journey, join(journey.home.directory, 'other-device'));
  ({ main, other } = await (await start()).bothPages());
  chatId = await until(
    () =>
      main.evaluate(async () => {
        const { listening } = window.zelu ?? {};
        await listening?.start();
        return String((await listening?.getState())?.session?.chat_id ?? '');
      }),
    'the session',
  );
});

/** Follows the timeline in a page, and notes each state of each row. */
const follow = (page: Page) =>
  page.evaluate(async (chatId) => {
    const told: string[] = [];
    Object.assign(window, { told });
    window.zelu?.timeline.onEvent((push) => {
      if (push.type !== 'batch') return void told.push(push.type);
      for (const { kind } of push.batch.events) {
        const item = kind?.$case === 'itemChanged' ? kind.itemChanged.item : undefined;
        if (item?.detail?.$case === 'capture') told.push(`${item.detail.capture.captureType} ${item.detail.capture.status}`);
      }
    });
    return window.zelu?.timeline.subscribe({ subscriptionId: 'a', chatId });
  }, chatId);

const told = (page: Page): Promise<string[]> => page.evaluate('told');

/** The session's captures as a page asks for them. */
const captures = (page: Page) =>
  page.evaluate(async (chatId) => {
    const rows = await window.zelu?.timeline.fetchRows({ chatId, objectType: 'capture', limit: 1 });
    const list = rows?.ok ? await window.zelu?.timeline.fetchCaptureList({ listeningId: rows.listeningId }) : undefined;
    return list?.ok ? list.items : [];
  }, chatId);

it('shows in each window what is added, first pending and then ready', async () => {
  for (const page of [main, other]) expect(await follow(page)).toEqual({ ok: true, subscriptionId: 'a' });
  const picture = await sharp({ create: { width: 9, height: 9, channels: 3, background: 'red' } })
    .png()
    .toBuffer();
  await main.evaluate(() => window.zelu?.listening.startAudioSegment());
  await sound.server.say('microphone', 'The meeting is on Friday morning');
  await main.evaluate(
    async ([chatId, picture]) => {
      const { timeline } = window.zelu ?? {};
      await timeline?.createCapture({ chatId, captureType: 'highlight', highlightedAtMs: Date.now() });
      await timeline?.createCapture({ chatId, captureType: 'note', text: 'Ask Grace\nabout the plan' });
      const content = Uint8Array.from(atob(picture), (sign) => sign.charCodeAt(0));
      await timeline?.uploadCapture({ chatId, captureType: 'photo', fileName: 'Board.png', content });
      await window.zelu?.listening.stopAudioSegment();
    },
    [chatId, picture.toString('base64')] as const,
  );
  const states = ['highlight', 'note', 'photo', 'recording'].flatMap((type) => [`${type} processing`, `${type} ready`]);
  for (const page of [main, other]) {
    await until(async () => (await told(page)).length >= 8, 'all rows');
    expect((await told(page)).toSorted()).toEqual(states.toSorted());
  }
  const summaries = (await captures(main)).map(
    ({ captureType, summary }) => captureType + (/friday/i.test(summary) ? ': Friday' : summary),
  );
  expect(summaries).toEqual(['recording: Friday', 'photo', 'note', 'highlight: Friday']);
});

it('plays a clip', async () => {
  const [clip] = (await captures(main)).filter(({ captureType }) => captureType === 'recording');
  const { accessToken } = await device.auth.getAccessToken({});
  const answer = await fetch(`${journey.service.agent}agent/resource/${clip?.resourceId}`, {
    headers: { [SECRET_HEADER]: journey.service.secret, Authorization: `Bearer ${accessToken}` },
  });
  expect(answer.headers.get('Content-Type')).toBe('audio/wav');
  expect((await answer.arrayBuffer()).byteLength).toBeGreaterThan(32_000);
});

it('takes as much as an hour of sound without holding up what else the service is asked', async () => {
  const content = new Uint8Array(3600 * 32_000);
  // Nobody listens to a video.
  const clip = UploadQuickCaptureRequest.create({ chatId, captureType: 'video', fileName: 'An hour.mov', content });
  let isDone = false;
  const answer = device.timeline.uploadQuickCapture(clip).finally(() => (isDone = true));
  const waits: number[] = [];
  while (!isDone) {
    const start = performance.now();
    await device.chat.refreshChatList({});
    waits.push(performance.now() - start);
    await sleep(50);
  }
  expect(await answer).toMatchObject({ error: '', capture: { title: 'An hour.mov', fileType: 'mov' } });
  expect(waits.length).toBeGreaterThan(5);
});

it('hands a page the files that its user chooses', async () => {
  const pictures = join(journey.home.directory, 'Pictures');
  mkdirSync(pictures);
  for (let each = 1; each <= 12; each++) writeFileSync(join(pictures, `${each}.png`), 'a'.repeat(each));
  writeFileSync(join(pictures, 'Notes.txt'), '');
  const picked = main.evaluate(async () => {
    const { files = [], rejected } = (await window.zelu?.quickCapture.pickFiles('media')) ?? {};
    return { files: files.map(({ name, bytes }) => `${name} ${bytes.length}`), rejected };
  });
  const dialog = await shellWindow(main);
  await dialog.getByRole('button', { name: 'Pictures' }).click();
  const files = dialog.getByRole('button', { name: /^\d+\.png$/ });
  await files.nth(11).waitFor();
  expect(await dialog.getByText('Notes.txt').count()).toBe(0);
  for (let each = 0; each < 12; each++) await files.nth(each).click();
  // The dialog may close before the button is up again.
  await dialog
    .getByRole('button', { name: 'Open 12 files' })
    .click()
    .catch(() => {});
  expect(await picked).toEqual({ files: Array.from({ length: 10 }, (_, index) => `${index + 1}.png ${index + 1}`), rejected: 2 });
});

it('tells a page that its stream has failed with the service, and has all captures after a restart', async () => {
  await journey.service.kill();
  await until(async () => (await told(main)).includes('failed'), 'the end of the stream');
  await journey.restartService();
  ({ main } = await (await start()).bothPages());
  const found = await until(async () => {
    const found = await captures(main);
    return found.length > 0 && found;
  }, 'the captures');
  expect(found.map(({ captureType, title }) => `${captureType} ${title}`.trim())).toEqual([
    'video An hour.mov',
    expect.stringMatching(/^recording .*friday/i),
    'photo Board.png',
    'note Ask Grace',
    'highlight Meeting',
  ]);
});

it('opens to nobody else, and goes with its chat', async () => {
  const stranger = await startSignedInClient(journey, join(journey.home.directory, 'stranger'), 'grace@example.com');
  const error = expect.stringContaining('no such');
  const note = CreateQuickCaptureRequest.create({ chatId, captureType: 'note', text: 'Mine' });
  expect(await stranger.timeline.createQuickCapture(note)).toEqual({ error });
  expect(await stranger.timeline.fetchTimelineRows(FetchTimelineRowsRequest.create({ chatId }))).toMatchObject({ error, items: [] });

  await follow(main);
  await main.evaluate((chatId) => window.zelu?.chat.deleteSession({ chatId }), chatId);
  await until(async () => (await told(main)).includes('completed'), 'the end of the stream');
  expect(await captures(main)).toEqual([]);
});
