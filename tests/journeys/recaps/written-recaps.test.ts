import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { FetchRecapArtifactSelectionRequest } from '../../../common/services/recap.ts';
import { CreateQuickCaptureRequest } from '../../../common/services/timeline.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { BUDGET, HIRING, MEETING, storeSessionOf, TRAVEL } from '../../support/meeting.ts';
import { askAs } from '../../support/service.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** What the service writes of listening sessions, as pages and other devices get it. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
let page: Page;
let device: ZeluClient;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  device = await startSignedInClient(journey, join(journey.home.directory, 'other-device'));
});

interface Shell {
  readonly status: string;
  readonly headline: string;
  readonly summary: string;
  readonly recap_kind: string;
  readonly started_at: number;
  readonly todos: readonly { readonly id_str: string; readonly content: string }[];
  readonly episode_refs: readonly { readonly recap_id: string; readonly title: string }[];
}

const ask = <T>(path: string, body: object) => askAs<T>(journey.service, device, `${journey.service.agent}agent/${path}`, body);

interface Card {
  readonly shell: Shell;
  readonly content_ref?: object;
}

async function cardOf(listening_chat_id: number, recap_id?: string): Promise<Card | null | undefined> {
  const { data } = await ask<{ items: (Card | null)[] }>('chat-listening-recap', { recap_refs: [{ listening_chat_id, recap_id }] });
  return data.items[0];
}

const written = (chatId: number, recapId?: string) =>
  until(async () => {
    const card = await cardOf(chatId, recapId);
    return card?.shell.status === 'ready' && card;
  }, 'the recap');

/** Among the messages, and not in a notice. */
const card = (text: string) => page.locator('[data-chat-feed]').getByText(text);

const named = (chatId: number) => ({ listeningId: '', chatId: String(chatId) });

it('shows in the chat of a session what was said in it, and offers what is to be done', async () => {
  const { chatId } = await storeSessionOf(journey.service, MEETING);
  const { shell } = await written(chatId);
  expect(shell.todos.map(({ content }) => content)).toContain('Speaker 3: write the contract for the developer');
  // Nobody has named the session, so it is called like its recap.
  await page.getByText(shell.headline).first().click();
  await card(shell.headline).waitFor();

  // What the user doesn't want doesn't come back when more of the session arrives.
  const [first, ...others] = shell.todos;
  await ask('todo-delete', { id_str: first?.id_str });
  await until(async () => (await cardOf(chatId))?.shell.todos.length === others.length, 'a to-do less');
});

it('can fail, and is written when the user tries again', async () => {
  await journey.service.control('switch', { failRecap: true });
  const { chatId } = await storeSessionOf(journey.service, MEETING, 'Second');
  await page.getByText('Second').first().click();
  await page.getByRole('button', { name: 'Retry' }).click();
  await written(chatId);
  await card('Budget, candidate and hotel').waitFor();
});

it('is finished by the next service when the one that writes it ends', async () => {
  const { chatId } = await storeSessionOf(journey.service, MEETING, 'Third');
  expect(await cardOf(chatId)).toMatchObject({ shell: { status: 'processing' } });
  await journey.service.kill();
  await journey.restartService();
  await written(chatId);
});

it('takes an edit of what its user has read, and no other', async () => {
  const { chatId } = await storeSessionOf(journey.service, MEETING, 'Fourth');
  const { content_ref } = await written(chatId);
  const [row] = (await device.recap.fetchRecapList(named(chatId))).items;
  const text = { title: 'Plans', summary: 'All is planned.', body: 'All of it.' };
  const edit = { ...named(chatId), recapId: '', expectedUpdatedAt: row?.updatedAt ?? 0, ...text };
  // To look at a recap is no change of it.
  expect(await ask('chat-listening-recap-viewed', content_ref ?? {})).toMatchObject({ code: 0 });
  expect(await device.recap.editRecap(edit)).toMatchObject({ ...text, error: '', contentVersion: 2 });
  expect(await device.recap.editRecap(edit)).toMatchObject({ reason: 'conflict', title: '' });
  expect(await ask('chat-listening-recap-viewed', content_ref ?? {})).toMatchObject({ data: { current_content_version: 2 } });
});

it('has a recap for each part between long silences', async () => {
  const said = (texts: readonly string[], from: number) =>
    texts.map((words, place) => ({ words, startMs: from + place * 10_000, endMs: from + place * 10_000 + 5000 }));
  const utterances = [...said(BUDGET, 0), ...said(TRAVEL, 1_800_000)];
  const { chatId } = await journey.service.control<{ chatId: number }>('finished-session', { account: 1, title: 'Parts', utterances });
  const { shell } = await written(chatId);
  expect(shell.recap_kind).toBe('session_rollup');
  const parts = shell.episode_refs;
  expect(parts.map(({ title }) => title)).toEqual(['Budget, money and invoice', 'Hotel, flight and airport']);
  const selection = { ...named(chatId), include: ['transcript', 'summary'], transcriptLimit: 2, transcriptTail: true };
  const artifact = await device.recap.fetchRecapArtifactSelection(FetchRecapArtifactSelectionRequest.create(selection));
  expect(artifact).toMatchObject({ transcript: { total: 22, offset: 20, hasMore: false, items: [{}, {}] }, summary: { tree: [{}, {}] } });
  const transcript = { chat_id: chatId, recap_id: parts[1]?.recap_id, include: ['transcript'] };
  expect(await ask('chat-listening-artifact', transcript)).toMatchObject({
    data: { transcript: { total: TRAVEL.length, items: [{ absolute_start_ms: 1_800_000 }, ...TRAVEL.slice(1).map(() => ({}))] } },
  });

  const mark = (markerMs: number) =>
    device.timeline.createQuickCapture(CreateQuickCaptureRequest.create({ ...named(chatId), captureType: 'highlight', markerMs }));
  const { capture } = await mark(1000);
  await mark(1_801_000);
  const markedIn = async (recapId?: string) => {
    const { items } = await device.timeline.fetchQuickCaptureList({ listeningId: capture?.listeningId ?? '', recapId });
    return items.map(({ markerMs }) => markerMs);
  };
  expect(await Promise.all([markedIn(), markedIn(parts[0]?.recap_id), markedIn(parts[1]?.recap_id)])).toEqual([
    [1_801_000, 1000],
    [1000],
    [1_801_000],
  ]);
});

it('is written of a running session whenever its user asks, from where the last one has ended', async () => {
  const chatId = await until(
    () =>
      page.evaluate(async () => {
        const { listening } = window.zelu ?? {};
        await listening?.start();
        return (await listening?.getState())?.session?.chat_id;
      }),
    'the session',
  );
  const say = (texts: readonly string[]) => {
    const utterances = texts.map((words) => ({ words, startMs: 0, endMs: 1, source: 'microphone' }));
    return journey.service.control('utterances', { account: 1, utterances });
  };
  const recapNow = () => device.recap.recapNow(named(Number(chatId)));
  expect(await recapNow()).toMatchObject({ reason: 'too_short', status: '' });
  // In its first second a session has lasted for no time yet.
  await until(async () => Date.now() / 1000 > ((await cardOf(Number(chatId)))?.shell.started_at ?? 0) + 1, 'a second');
  await say(HIRING);
  const begun = await recapNow();
  expect(begun).toMatchObject({ status: 'processing', error: '', row: { recapKind: 'manual' } });
  expect((await recapNow()).recapId).toBe(begun.recapId);
  expect((await written(Number(chatId), begun.recapId)).shell.headline).toBe('Candidate, developer and salary');
  expect(await recapNow()).toMatchObject({ reason: 'too_short' });
  await page.evaluate(() => window.zelu?.listening.stop());
  await until(async () => (await recapNow()).reason === 'ended', 'the end');
});

it('has the last words of a session, and says when they were few', async () => {
  const chatId = await page.evaluate(async () => {
    const { listening } = window.zelu ?? {};
    await listening?.start();
    return Number((await listening?.getState())?.session?.chat_id);
  });
  await sound.server.say('microphone', 'The meeting is on Friday morning');
  await page.evaluate(() => window.zelu?.listening.stop());
  await until(async () => /friday/i.test((await written(chatId)).shell.summary), 'the last words');
  expect(await cardOf(chatId)).toMatchObject({ shell: { content_state: 'low_signal' } });
});

it('goes with its chat', async () => {
  const { chatId } = await storeSessionOf(journey.service, MEETING, 'Last');
  await written(chatId);
  await device.chat.deleteChatSession({ chatId: String(chatId) });
  expect(await cardOf(chatId)).toBeNull();
});
