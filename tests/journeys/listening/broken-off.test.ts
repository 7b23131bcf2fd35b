import { readdirSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Speech } from '../../../service/listening/transcripts.ts';
import { storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { prepareLeaps } from '../../support/later.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

const leap = prepareLeaps();
const journey = prepareJourneys({ withService: true });
const sound = prepareSound();

const DAY = 24 * 60 * 60;

const control = (page: Page) => page.locator('[data-shell-part=sidebar-listening-control]');

/** Lets somebody be heard in a meeting, and quits in the middle of it. Answers when its last sound was, in seconds. */
async function breakOff(page: Page, listening: number): Promise<number> {
  await sound.server.say('microphone', 'We will send the report on Tuesday');
  const said = () => journey.service.control<Speech[]>('transcript', { account: 1, listening });
  await until(async () => (await said()).some(({ words }) => words.includes('tuesday')), 'the words', 60_000);
  expect((await page.evaluate(() => window.zelu?.listening.getState()))?.session?.listening_id).toBe(listening);
  await journey.application.stop();
  return Date.now() / 1000;
}

/** Everything happened a day earlier, and Zelu starts now. */
async function startNextDay(): Promise<Page> {
  await journey.service.stop();
  const database = new Database(join(journey.home.serviceData, 'service.db'));
  for (const column of ['started_at', 'updated_at', 'link_stage_at', 'heard_at'])
    database.exec(`UPDATE listening SET ${column} = ${column} - ${DAY} WHERE end_at = 0`);
  database.close();
  // Zelu still has what a busy service didn't take. The names of such files begin with a number and the time of the sound.
  const { userData } = journey.home;
  for (const file of readdirSync(userData, { recursive: true, encoding: 'utf8' })) {
    const [, before, time, rest] = /^(.*\d+-)(\d+)(\.pcm.*)$/.exec(file) ?? [];
    if (time) renameSync(join(userData, file), join(userData, `${before}${Number(time) - DAY * 1000}${rest}`));
  }
  await journey.restartService();
  return journey.start().page();
}

interface Ended {
  readonly end_at: number;
  readonly chat_end: number;
  readonly recap_end: number;
  readonly status: string;
}

/** What there is a recap of, the oldest first. */
async function endedSessions(): Promise<Ended[]> {
  await journey.service.stop();
  const database = new Database(join(journey.home.serviceData, 'service.db'), { readonly: true });
  const ended = database
    .prepare<[], Ended>(
      `SELECT listening.end_at, chat.end_at AS chat_end, recap.end_at AS recap_end, recap.status
       FROM listening JOIN chat ON chat.id = listening.chat JOIN recap ON recap.listening = listening.id ORDER BY listening.id`,
    )
    .all();
  database.close();
  return ended;
}

it('ends yesterday’s meeting with its last sound, and records the next one by itself', async () => {
  await storeSession(journey.service, journey.home);
  const first = await journey.start().page();
  await control(first).getByRole('button', { name: 'Start listening' }).click();
  const brokeOffAt = await breakOff(first, 1);
  const second = await startNextDay();
  await control(second).getByRole('button', { name: 'Start listening' }).waitFor();

  await second.evaluate(() => window.zelu?.listening.start());
  await breakOff(second, 2);
  // Nobody waits for the service to end the last one.
  const third = await startNextDay();
  await until(() => third.evaluate(async () => (await window.zelu?.listening.start())?.ok), 'the start');
  await breakOff(third, 3);

  const ended = await endedSessions();
  expect(ended).toHaveLength(2);
  const [{ end_at = 0 } = {}] = ended;
  expect(Math.abs(end_at - (brokeOffAt - DAY))).toBeLessThan(10);
  for (const { end_at, chat_end, recap_end, status } of ended)
    expect({ chat_end, recap_end, status }).toEqual({ chat_end: end_at, recap_end: end_at, status: 'ready' });
});

it('records on after a minute of sleep, and leaves the meeting after a night', async () => {
  const { bus } = journey.desktop;
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  await control(page).getByRole('button', { name: 'Start listening' }).click();
  const sleepFor = async (minutes: number) => {
    await control(page).getByText('Listening…').waitFor();
    await sound.server.say('microphone', 'We will send the report on Tuesday');
    bus.suspend();
    await control(page).getByText('Starting').waitFor();
    const fellAsleepAt = Date.now() / 1000;
    leap(minutes * 60_000);
    bus.resume();
    return fellAsleepAt;
  };
  await sleepFor(1);
  const fellAsleepAt = await sleepFor(8 * 60);
  await control(page).getByRole('button', { name: 'Start listening' }).waitFor();
  expect(bus.notifications).toEqual([]);
  expect(await page.locator('[data-zelu-toast]').count()).toBe(0);
  const [{ end_at = 0 } = {}] = await endedSessions();
  expect(Math.abs(end_at - 60 - fellAsleepAt)).toBeLessThan(5);
});
