import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { ZeluClient } from '../../main/native/client.ts';
import { readCode, startClient, storeSession } from '../support/account.ts';
import { calendarFile, connectCalendar } from '../support/calendar.ts';
import { prepareJourneys } from '../support/journey.ts';
import { listeningOverlay, startButton } from '../support/listening-page.ts';
import { askAs } from '../support/service.ts';
import { prepareSound } from '../support/sound.ts';
import { until } from '../support/wait.ts';
import { within } from '../support/within.ts';
import { realNow, shiftDate } from './clock.mjs';
import { CALLS, type Call, DRAFT, LIVE, LIVE_TITLE, type Line, MEETINGS, MONDAY, MORNING, QUESTION, STAND_UP, TODOS } from './week.ts';

/** Lives through a week, and takes the pictures of the README. `scripts/take-pictures.mjs` starts it. */

const { PICTURES: folder = '', PICTURES_CLOCK: clock = '' } = process.env;
const EMAIL = 'mara@example.com';
const MINUTE_MS = 60_000;
const SENTENCE_MS = 5000;
/** From one sentence of a call to the next. */
const PAUSE_MS = 40_000;

// All that is started from here on has the date of the week.
process.env.NODE_OPTIONS = `--import=${join(import.meta.dirname, 'clock.mjs')}`;
const journey = prepareJourneys({ withService: true });
prepareSound();

/** Makes it that late, everywhere. */
async function setTime(time: number, page?: Page): Promise<void> {
  const shift = time - realNow();
  writeFileSync(clock, String(shift));
  await page?.evaluate((shift) => Object.assign(globalThis, { dateShift: shift }), shift);
  // The processes look at the file every now and then.
  await sleep(500);
}

await setTime(MONDAY);

/** A device of Mara's beside the computer that the pictures show. */
let device: ZeluClient;

/** Hours lie between two questions, in which a page would have renewed its token. */
async function ask(path: string, body: object): Promise<void> {
  await device.auth.refreshAccessToken(await device.auth.getAccessToken({}));
  expect(await askAs(journey.service, device, `${journey.service.agent}agent/${path}`, body)).toMatchObject({ code: 0 });
}

async function signInOnDevice(): Promise<void> {
  const { client, shutdown } = await startClient(journey.service, join(journey.home.directory, 'device'));
  journey.endsWith(shutdown);
  await client.auth.restoreSession({});
  await client.auth.sendEmailCode({ email: EMAIL });
  await client.auth.loginEmail({ email: EMAIL, code: await readCode(journey.service, EMAIL), nickname: 'Mara Ellis' });
  device = client;
}

const toUtterance = ([who, words]: Line, startMs: number) => ({
  ...{ words, startMs, endMs: startMs + SENTENCE_MS },
  ...(who === 'me' ? { source: 'microphone', speaker: 1 } : { source: 'systemAudio', speaker: 2 }),
});

async function nameSpeakers(chat_id: number, name: string): Promise<void> {
  const assign = (asr_label: string, target: object) =>
    ask('people-card-assign', { chat_id, asr_label, target, idempotency_key: `${chat_id} ${asr_label}` });
  await assign('speaker_1', { target_kind: 'people_self' });
  await assign('speaker_2', { target_kind: 'new_manual_label', display_name: name });
}

/** Has a call behind it that took as long as its meeting. */
async function hold({ title, other, startsAt, minutes, lines }: Call): Promise<void> {
  const start = Date.parse(startsAt);
  const paceMs = Math.floor((minutes * MINUTE_MS) / lines.length);
  await setTime(start + minutes * MINUTE_MS);
  const { chatId } = await journey.service.control<{ chatId: number }>('finished-session', {
    ...{ account: 1, title, startedAt: start / 1000 },
    utterances: lines.map((line, place) => toUtterance(line, place * paceMs)),
  });
  await nameSpeakers(chatId, other);
  const recaps = () => device.recap.fetchRecapList({ listeningId: '', chatId: String(chatId) });
  await until(async () => (await recaps()).items.length > 0, `the recap of ${title}`);
}

async function take(page: Page, name: string): Promise<void> {
  for (const colorScheme of ['light', 'dark'] as const) {
    await page.emulateMedia({ colorScheme });
    // What moves or fades has come to rest.
    await sleep(2000);
    await page.screenshot({ path: join(folder, `${name}-${colorScheme}.png`) });
  }
}

/** Zelu as Mara finds it in the morning. */
async function openZelu(): Promise<Page> {
  await storeSession(journey.service, journey.home, EMAIL);
  const page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.addInitScript(`globalThis.dateShift = ${Date.now() - realNow()}; (${shiftDate})()`);
  await page.reload();
  return page;
}

async function talk(page: Page): Promise<void> {
  const { service } = journey;
  const begin = Date.now();
  const chatId = await page.evaluate(async () => String((await window.zelu?.listening.getState())?.session?.chat_id));
  for (const [who, text] of LIVE) {
    if (who === 'note') {
      await page.evaluate(([chatId, text]) => window.zelu?.timeline.createCapture({ chatId, captureType: 'note', text }), [
        chatId,
        text,
      ] as const);
    } else {
      await setTime(Date.now() + PAUSE_MS, page);
      await service.control('utterances', { account: 1, utterances: [toUtterance([who, text], Date.now() - begin - SENTENCE_MS)] });
      // What it reminds of is named before the next sentence.
      await sleep(1000);
    }
  }
  await nameSpeakers(Number(chatId), 'Ana Duarte');
}

it('takes pictures of home and of a call', async () => {
  const { service } = journey;
  await signInOnDevice();
  await connectCalendar(service, device, calendarFile(MEETINGS, MORNING));
  const { routineId: id } = await device.routine.enableRoutineTemplate({ templateId: 'morning-brief', enableRequestId: 'brief' });
  for (const { content, due } of TODOS) await ask('todo-create', { content, deadline_at: Date.parse(due) / 1000 });
  for (const call of CALLS) await hold(call);
  await setTime(MORNING - 90 * MINUTE_MS);
  await service.control('routine', { account: 1, id, next_at: Math.floor(Date.now() / 1000) });
  await sleep(3000);
  await hold(STAND_UP);
  await setTime(MORNING);

  const page = await openZelu();
  const { button } = within(() => page);
  await button('Dismiss iOS download card').click();
  const next = page.locator('[data-home-feed]').getByRole('article').filter({ hasText: LIVE_TITLE });
  await next.getByRole('button', { name: 'Prep with Zelu' }).click();
  await page.getByText('I’ve written').waitFor();
  await button('For you').click();
  await next.getByText('View meeting prep').waitFor();
  await take(page, 'home');

  await setTime(MORNING + 8 * MINUTE_MS, page);
  await startButton(page).click();
  await listeningOverlay(page).waitFor();
  await talk(page);
  const listening = page.getByRole('region', { name: 'Listening workspace' });
  await listening.getByRole('complementary').getByRole('textbox').fill(QUESTION);
  await page.keyboard.press('Enter');
  await listening.getByRole('complementary').getByRole('blockquote').first().waitFor();
  await listening.getByRole('button', { name: 'Transcript' }).click();
  await service.control('draft', { account: 1, words: DRAFT });
  await take(page, 'listening');
});
