import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { Speech } from '../../service/listening/transcripts.ts';
import { storeSession } from '../support/account.ts';
import { prepareJourneys } from '../support/journey.ts';
import { listeningOverlay } from '../support/listening-page.ts';
import { prepareSound } from '../support/sound.ts';
import { until } from '../support/wait.ts';

/** What routines make of a meeting, as the column of the listening page shows it. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.getByRole('button', { name: 'Start listening' }).click();
  await listening().waitFor();
});

const listening = () => listeningOverlay(page).getByRole('region', { name: 'Listening workspace' });
const timeline = () => listening().getByRole('region', { name: 'Timeline' });
const marks = () => timeline().getByRole('group', { name: 'Routines' });
const rowWith = (text: string | RegExp) => timeline().getByRole('article').filter({ hasText: text });

let spokenMs = 0;
/** Puts words into the session, as if somebody had just said them. */
async function say(words: string, source: Speech['source'] = 'microphone'): Promise<void> {
  spokenMs += 3000;
  await journey.service.control('utterances', { account: 1, utterances: [{ words, startMs: spokenMs, endMs: spokenMs + 1500, source }] });
}

const shots = process.env.ZELU_SHOTS;
const shoot = async (name: string) => {
  if (shots) await page.screenshot({ path: `${shots}/${name}.png` });
};

it('makes a suggested to-do of a promise, and the marks of the routines move up', async () => {
  await timeline().getByRole('heading', { name: '2 routines are listening' }).waitFor();
  await shoot('start');
  const before = await marks().boundingBox();
  await say('i will send the report by friday');
  const todo = rowWith('Send the report');
  await todo.getByRole('button', { name: 'Add' }).waitFor();
  await timeline().getByRole('heading').waitFor({ state: 'detached' });
  await page.waitForTimeout(600);
  expect((await marks().boundingBox())?.y).toBeLessThan(before?.y ?? 0);
  await shoot('todo');
  await todo.getByRole('button', { name: 'Add' }).click();
  await todo.getByRole('checkbox').waitFor();
  await shoot('added');
});

it('says that a question was answered, and keeps one that wasn’t', async () => {
  await say('who presents step two at the workshop');
  await timeline().getByText('Question keeper').waitFor();
  await shoot('working');
  await say('mara does that', 'systemAudio');
  await timeline().getByText('Nothing from me here').waitFor();
  await shoot('quiet');
  await timeline().getByText('Nothing from me here').waitFor({ state: 'detached' });
  expect(await rowWith(/presents step two/i).count()).toBe(0);

  await say('when does the new office open');
  await rowWith(/when does the new office open/i).waitFor({ timeout: 40_000 });
  await shoot('question');
});
