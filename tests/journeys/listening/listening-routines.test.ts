import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { SendChatMessageRequest } from '../../../common/services/chat/chat.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** What routines do with the words of a session, as the pages learn of it. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;
let chatId: string;

const say = (words: string, startMs: number, source = 'microphone') =>
  journey.service.control('utterances', { account: 1, utterances: [{ words, startMs, endMs: startMs + 1500, source }] });
const setSwitch = (values: object) => journey.service.control('switch', values);

const rows = () =>
  page.evaluate(async (chatId) => {
    const answer = await window.zelu?.timeline.fetchRows({ chatId });
    return answer?.ok ? answer.items.map(({ objectType, title, detail }) => ({ objectType, title, detail })) : [];
  }, chatId);
const routines = () =>
  page.evaluate(async (chatId) => {
    const answer = await window.zelu?.recap.fetchRoutineList({ chatId });
    return answer?.ok ? answer.routines.filter(({ isBuiltin }) => !isBuiltin) : [];
  }, chatId);

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await setSwitch({ questionPatience: 500 });
  page = await journey.start().page();
  chatId = await until(
    () =>
      page.evaluate(async () => {
        const { listening } = window.zelu ?? {};
        await listening?.start();
        const chatId = (await listening?.getState())?.session?.chat_id;
        return chatId && String(chatId);
      }),
    'the session',
  );
});

it('has two routines listen from the first session on, each with a question that the user can ask', async () => {
  expect(await routines()).toMatchObject([
    { name: 'Meeting follow-up', category: 'listening', hasUnread: false },
    { name: 'Question keeper', category: 'listening', hasUnread: false },
  ]);
  const starters = await page.evaluate(() => window.zelu?.recap.fetchRoutineStarters({ limit: 4 }));
  expect(starters).toMatchObject({ ok: true, items: [{ name: 'Meeting follow-up' }, { name: 'Question keeper' }], pending: 0 });
});

it('suggests what was promised, and tells which outputs the user has seen', async () => {
  await say('i will send the report by friday', 1000);
  await until(async () => (await rows()).length > 0, 'the to-do');
  expect(await rows()).toMatchObject([{ objectType: 'todo', title: 'Send the report' }]);
  const [followUp] = await routines();
  expect(followUp).toMatchObject({ hasUnread: true, unreadCount: 1, latestOutput: { title: 'I will send the report by Friday.' } });
  const viewed = await page.evaluate(([id, runId, outputId]) => window.zelu?.routine.markViewed(id, { runId, outputId }), [
    followUp?.id ?? '',
    followUp?.latestOutput?.runId ?? '',
    followUp?.latestOutput?.outputId ?? '',
  ] as const);
  expect(viewed).toEqual({ ok: true });
  expect((await routines())[0]).toMatchObject({ hasUnread: false, latestOutput: { title: 'I will send the report by Friday.' } });

  const results = () => page.evaluate((chatId) => window.zelu?.recap.fetchRoutineResults({ chatId }), chatId);
  const items = [
    { type: 'todo', title: 'Send the report' },
    { type: 'artifact', title: expect.stringMatching(/^Meeting follow-up – .+\.md$/) },
  ];
  const told = {
    ok: true,
    settlementStatus: 'settling',
    groups: [{ name: 'Meeting follow-up', items: expect.arrayContaining(items.map((item) => expect.objectContaining(item))) }],
  };
  await until(async () => JSON.stringify(await results()).includes('artifact'), 'the file');
  expect(await results()).toMatchObject(told);
});

it('keeps a question that nobody answers, at the pace that the user has chosen, and writes nothing once paused', async () => {
  const isLively = await page.evaluate(async (chatId) => {
    const list = await window.zelu?.recap.fetchRoutineList({ chatId });
    return list?.ok && window.zelu?.listening.updateEffort({ listeningId: list.listeningId, level: 'active' });
  }, chatId);
  expect(isLively).toMatchObject({ ok: true });
  await say('what time does the train leave', 20_000);
  expect((await rows()).at(-1)).toMatchObject({ detail: { listeningMessage: { status: 'writing' } } });
  await until(async () => JSON.stringify(await rows()).includes('What time does the train leave?'), 'the question', 30_000);
  const [, keeper] = await routines();
  await page.evaluate((id) => window.zelu?.routine.updateStatus({ id, status: 'paused' }), keeper?.id ?? '');
  const before = await rows();
  await say('who has the tickets', 60_000);
  expect(await rows()).toEqual(before);
  expect((await routines()).map(({ category }) => category)).toEqual(['listening', 'paused']);
});

it('gives a task of the session a row, and pages through a capped timeline', async () => {
  const client = await startSignedInClient(journey, join(journey.home.directory, 'other-device'));
  let isReady = false;
  client.chat.subscribeChatSession({ chatId, pageSize: 0 }, () => {
    isReady = true;
  });
  await until(() => isReady, 'the chat');
  await client.chat.sendChatMessage(SendChatMessageRequest.create({ chatId, text: 'Collect everything about Lisbon' }));
  await until(async () => (await rows()).some(({ objectType }) => objectType === 'task'), 'the row of the task');

  const subscribe = (subscriptionId: string) =>
    page.evaluate(
      ([chatId, subscriptionId]) =>
        new Promise<unknown>((resolve) => {
          window.zelu?.timeline.onEvent((push) => push.subscriptionId === subscriptionId && resolve(push));
          void window.zelu?.timeline.subscribe({ subscriptionId, chatId });
        }),
      [chatId, subscriptionId] as const,
    );
  await setSwitch({ timelinePage: 1 });
  expect(await subscribe('capped')).toMatchObject({ type: 'batch', batch: { events: { length: 2 }, olderBeforeSeq: expect.any(Number) } });
  await setSwitch({ timelinePage: null, refuse: { route: 'Timeline.subscribeTimeline' } });
  expect(await subscribe('refused')).toMatchObject({ type: 'failed' });
});
