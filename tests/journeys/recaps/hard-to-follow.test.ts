/*
 * Plays recorded speech into a call and checks both what the recap page shows and what the service
 * kept as transcript. `meet` takes a session from the start button to the opened recap, and both
 * tests go through it before they look at the panel. They share one page, one sound server and one
 * account, so their order counts: the transcript is asked for by the number of the listening, 1 in
 * the first test and 2 in the second.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { CaptureChannel } from '../../../common/capture.ts';
import type { Speech } from '../../../service/listening/transcripts.ts';
import { storeSession } from '../../support/account.ts';
import { MEETINGS } from '../../support/everyday/world.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { prepareSound } from '../../support/sound.ts';
import { callOf, SENTENCES, speak, withoutSilence } from '../../support/speech.ts';
import { until } from '../../support/wait.ts';

/** What becomes of speech that nobody could write down well. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
});

/** Listens to these sounds, and opens the recap. */
async function meet(sounds: Readonly<Record<string, Uint8Array>>): Promise<void> {
  await startButton(page).click();
  const overlay = listeningOverlay(page);
  await overlay.waitFor();
  // Two recordings have to run, microphone and system audio, before a sound is played. What was
  // played earlier could be missing from one side.
  await until(() => sound.server.recordings === 2, 'both sides of the call');
  await sound.server.playAll(sounds);
  await overlay.getByRole('button', { name: 'Stop' }).click();
  await overlay.waitFor({ state: 'detached' });
  await page.locator('[data-chat-session-type=listening_chat]').first().click();
  // The click waits for the card of the recap to appear, and for that it gets two minutes instead
  // of Playwright's default.
  await page.locator('[data-chat-feed]').getByRole('article').click({ timeout: 120_000 });
}

const panel = () => page.getByRole('tabpanel');

/**
 * Turns whole 16-bit samples round, not bytes: the bytes 1 2 3 4 become 3 4 1 2. For a plain
 * Uint8Array, `slice` makes a copy with a buffer of its own, so that the view covers just these
 * samples and the caller's sound stays as it is. The length must be even, or Int16Array throws.
 */
const backwards = (pcm: Uint8Array) => new Uint8Array(new Int16Array(pcm.slice().buffer).reverse().buffer);

it('makes nothing of a meeting that is played backwards', async () => {
  const lines = MEETINGS[0]?.lines.slice(0, 18) ?? [];
  // Speaker 1 is the user at the microphone; the other speakers come from the system audio.
  const call = callOf(lines.map(({ speaker, text }): [CaptureChannel, string] => [speaker === 1 ? 'microphone' : 'systemAudio', text]));
  await meet({ microphone: backwards(call.microphone), systemAudio: backwards(call.systemAudio) });
  await panel().getByText('Not enough was captured to summarize this session.').waitFor();
  expect(await panel().getByRole('button', { name: 'Add', exact: true }).count()).toBe(0);
  const said = await journey.service.control<Speech[]>('transcript', { account: 1, listening: 1 });
  // Some words were written down after all, so the notice above comes from judging them and not
  // from an empty transcript.
  expect(said.length).toBeGreaterThan(0);
});

it('loses nothing of somebody who talks for a minute without a pause, and repeats none of it', async () => {
  const times = 6;
  const breathless = SENTENCES.map(([words]) => withoutSilence(speak(words)));
  // All sentences follow each other six times, and just the microphone hears them.
  await meet({ microphone: Buffer.concat(Array.from({ length: times }, () => breathless).flat()) });
  // Heading and list item may both be there, and `waitFor` fails on two matches, hence the last
  // `first()`.
  await panel().getByRole('heading', { name: 'Listening Summary' }).or(panel().getByRole('listitem').first()).first().waitFor();
  const lines = await panel().getByRole('listitem').allInnerTexts();
  // A set drops duplicates, so the sizes differ as soon as one line is repeated.
  expect(new Set(lines).size).toBe(lines.length);
  const said = await journey.service.control<Speech[]>('transcript', { account: 1, listening: 2 });
  const words = said.flatMap((each) => each.words.split(' '));
  // The second entry of each sentence is counted as a whole word. Five would mean that a round was
  // lost, seven that one was written twice.
  for (const [, last] of SENTENCES) expect(words.filter((word) => word === last)).toHaveLength(times);
});
