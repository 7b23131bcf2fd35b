import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { prepareSound } from '../../support/sound.ts';
import { loadRecogniser } from '../../support/speech.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys({ withService: true });
const sound = prepareSound();

/** Begins to listen, and answers the chat of the session. */
const listen = (page: Page) =>
  page.evaluate(async () => {
    const { listening } = window.zelu ?? {};
    const drafts: string[] = [];
    Object.assign(window, { drafts });
    listening?.onTranscriptEvent((event) => event.type === 'partial' && drafts.push(event.drafts.primary));
    await listening?.subscribeTranscript({ subscriptionId: 'words' });
    await listening?.start();
    return String((await listening?.getState())?.session?.chat_id);
  });

/** The summaries of the session's captures that are ready, the newest first. */
const summaries = (page: Page, chatId: string) =>
  page.evaluate(async (chatId) => {
    const rows = await window.zelu?.timeline.fetchRows({ chatId, limit: 1 });
    const list = rows?.ok ? await window.zelu?.timeline.fetchCaptureList({ listeningId: rows.listeningId }) : undefined;
    return list?.ok ? list.items.filter(({ status }) => status === 'ready').map(({ summary }) => summary) : [];
  }, chatId);

it('shows a page the words as they are spoken, and sums up key moments and clips with them', async () => {
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  const chatId = await listen(page);
  const drafts = (): Promise<string[]> => page.evaluate('drafts');
  await loadRecogniser(journey, sound);
  await page.evaluate(() => window.zelu?.listening.startAudioSegment());
  await sound.server.say('microphone', 'The meeting is on Friday morning, and she will write the letter to the company');
  await page.evaluate(
    (chatId) => window.zelu?.timeline.createCapture({ chatId, captureType: 'highlight', highlightedAtMs: Date.now() }),
    chatId,
  );
  const isFollowed = async () => new Set((await drafts()).filter((draft) => draft.includes('meeting'))).size > 1;
  await until(isFollowed, 'the words as they are spoken');
  await until(async () => (await drafts()).at(-1) === '', 'the end of the sentence');
  await page.evaluate(() => window.zelu?.listening.stopAudioSegment());
  await until(async () => (await summaries(page, chatId)).length === 2, 'both summaries', 60_000);
  for (const summary of await summaries(page, chatId)) expect(summary).toMatch(/^[A-Z].* Friday /);
});
