import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { Speech } from '../../service/listening/transcripts.ts';
import { openTwoWindows } from '../support/chat-windows.ts';
import { prepareJourneys } from '../support/journey.ts';
import { prepareSound } from '../support/sound.ts';

/** Putting names to the voices of a listening, in one application whose journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;
let other: Page;
let seconds = 0;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.setViewportSize({ width: 1440, height: 900 });
  await startListening();
});

const listening = (page: Page) => page.getByRole('region', { name: 'Listening workspace' });
const transcript = (page: Page) => listening(page).getByRole('region', { name: 'Transcript' });
const names = (page: Page, name: string) => transcript(page).getByRole('button', { name: new RegExp(`^${name}\\b`) });
const panel = () => page.getByRole('dialog', { name: 'Assign people' });
const field = () => panel().getByRole('textbox');
const option = (name: string) => panel().getByRole('option', { name, exact: true });
const notice = (text: string) => page.locator('[data-zelu-toast]').getByText(text);
const say = (source: Speech['source'], ...sentences: string[]) => {
  const utterances = sentences.map((words) => ({ words, source, startMs: ++seconds * 1000, endMs: seconds * 1000 + 900 }));
  return journey.service.control('utterances', { account: 1, utterances });
};
const refuse = (route: string, code = 50000) => journey.service.control('switch', { refuse: { route, code } });

async function startListening(): Promise<void> {
  await page.locator('[data-shell-part=sidebar-listening-control]').getByRole('button', { name: 'Start listening' }).click();
  await listening(page).waitFor();
}

async function openTranscript(page: Page): Promise<void> {
  await listening(page).getByRole('button', { name: 'Transcript' }).click();
  await transcript(page).waitFor();
}

it('names all that a voice has said, in every window', async () => {
  await openTranscript(page);
  await say('microphone', 'shall we begin');
  await transcript(page).getByText('Shall we begin').waitFor();
  // Nobody can tell voices apart yet, so that each paragraph is named by itself.
  await names(page, 'Speaker').waitFor();
  await say('systemAudio', 'yes let us begin', 'i have the new figures');
  await expect.poll(() => names(page, 'Speaker 2').count()).toBe(2);
  await other.locator('[data-shell-part=sidebar-listening-control]').getByRole('button', { name: 'Open Listening' }).click();
  await openTranscript(other);
  await names(other, 'Speaker 2').first().waitFor();

  await names(page, 'Speaker 2').first().click();
  await field().fill('Inês Prata');
  await option("Add new people 'Inês Prata'").click();
  await notice('Person assigned.').waitFor();
  await panel().waitFor({ state: 'detached' });
  for (const window of [page, other]) await expect.poll(() => names(window, 'Inês Prata').count()).toBe(2);
  await say('systemAudio', 'they look good');
  await expect.poll(() => names(page, 'Inês Prata').count()).toBe(3);
});
