import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { PersonDocumentAnswer } from '../../../common/server/api/people.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import type { AnsweredRequest } from '../../../service/http.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { calendarFile, connectCalendar } from '../../support/calendar.ts';
import { askHome } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { storeSessionOf } from '../../support/meeting.ts';
import { placeAtRest } from '../../support/rest.ts';
import { shootAll } from '../../support/shots.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** Whom the user meets, from the first meeting on. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let client: ZeluClient;

const seen = { visible: true } as const;
const { button, notice } = within(() => page);
const row = (name: string) => page.locator('[data-person]').filter({ hasText: name, ...seen });
const card = (name: string) => page.locator('[data-person-card]').filter({ hasText: name, ...seen });
const section = (key: string) => page.locator(`[data-document-section=${key}]`).filter(seen);
const openPeople = () => openLink(page, 'zelu://memory/people');
const openOverview = () => openLink(page, 'zelu://memory');

const labels = new Map<string, string>();

/** Stores a meeting with somebody, whose voice the user has named. */
async function meet(title: string, name: string, said: string): Promise<number> {
  const { chatId } = await storeSessionOf(journey.service, ['good morning', said], title);
  const label_id = labels.get(name);
  const target = label_id ? { target_kind: 'manual_label', label_id } : { target_kind: 'new_manual_label', display_name: name };
  const write = { chat_id: chatId, asr_label: 'speaker_2', idempotency_key: `${chatId}`, target };
  const named = await askHome<{ label_id: string }>(journey.service, client, 'people-card-assign', write);
  labels.set(name, named.label_id);
  return chatId;
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  client = await startSignedInClient(journey, `${journey.home.userData}-other`);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await button('Memory').waitFor();
});

it('invites to connect apps while nobody is known', async () => {
  await openOverview();
  await page.getByText('Connect your work apps').filter(seen).waitFor();
  await shootAll(page, 'people-overview-connect');
  await openPeople();
  await page.getByText('No one yet.').filter(seen).waitFor();
  await shootAll(page, 'people-nobody');
  await openOverview();
  await button('Connect work apps').click();
  await page.getByRole('dialog', { name: 'Settings' }).getByRole('heading', { name: 'Connectors' }).waitFor();
  await page.keyboard.press('Escape');
});

let budget: number;

async function openTranscript(): Promise<void> {
  await openLink(page, `zelu://listening/recap?listening_chat_id=${budget}`);
  await page.getByRole('tab', { name: 'Transcript' }).filter(seen).click();
}

it('lists somebody after the second meeting, with all meetings and what was promised', async () => {
  budget = await meet('Budget', 'Anna', 'i will send you the budget on friday');
  await meet('Launch', 'Anna', 'it was nice to see you');
  const read = () => askHome<PersonDocumentAnswer>(journey.service, client, 'memory-person-md', { person_id: labels.get('Anna') });
  await until(async () => (await read()).entries.some((entry) => entry.section === 'promises'), 'the promise');
  await openPeople();
  await row('Anna').click();
  await section('meetings').getByText('Launch').waitFor();
  // Her name stands right below the bar.
  await expect.poll(() => page.locator('[data-workspace-panel-titlebar]').innerText()).not.toContain('Anna');
  await section('meetings').getByText('Budget').waitFor();
  await section('promises').getByText('I will send you the budget on Friday.').waitFor();
  await shootAll(page, 'person');
});

it('changes headline, lines and name, and calls her so everywhere', async () => {
  await button('Edit').click();
  await page.getByLabel('Headline').fill('Leads design');
  await page.getByRole('textbox', { name: 'Title' }).fill('Anna Weber');
  await page.locator('[data-markdown-editor]').filter(seen).getByText('Budget', { exact: true }).click();
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Likes trains');
  await shootAll(page, 'person-editing');
  await button('Save').click();
  await notice('Saved').waitFor();
  await page.getByRole('heading', { name: 'Anna Weber' }).filter(seen).waitFor();
  await section('meetings').getByText('Likes trains').waitFor();
  await openOverview();
  await card('Anna Weber').getByText('Leads design').waitFor();
  await shootAll(page, 'people-overview');
  await page.keyboard.press('Control+k');
  await page.keyboard.type('weber');
  await page.getByRole('option', { name: 'Anna Weber' }).waitFor();
  await page.keyboard.press('Escape');
  await openTranscript();
  await page.getByRole('region', { name: 'Transcript' }).getByText('Anna Weber', { exact: true }).first().waitFor();
});

/** The requests that the service has granted so far. */
async function answered(route: string): Promise<AnsweredRequest[]> {
  const requests = await journey.service.control<AnsweredRequest[]>('requests');
  return requests.filter((request) => request.route.includes(route) && request.code === 0);
}

const photo = (name: string, mimeType: string, buffer: Buffer) => ({ name, mimeType, buffer });

it('shows a new photo in the list at once, and refuses what is none', async () => {
  const before = (await answered('upload')).length;
  await openPeople();
  await row('Anna Weber').click();
  const field = page.locator('input[type=file]').last();
  await button('Change photo').waitFor();
  await field.setInputFiles(photo('anna.gif', 'image/gif', Buffer.from('GIF89a')));
  await notice('Choose a PNG, JPEG, or WebP image.').waitFor();
  expect((await answered('upload')).length).toBe(before);
  await field.setInputFiles(photo('anna.png', 'image/png', await page.screenshot({ clip: { x: 0, y: 0, width: 200, height: 200 } })));
  await button('Change photo').locator('img[data-loaded]').waitFor();
  await shootAll(page, 'person-photo');
  await openPeople();
  await row('Anna Weber').locator('img[data-loaded]').waitFor();
});

it('marks the face of whoever has changed since, and counts all that is listed', async () => {
  await openOverview();
  await card('Anna Weber').waitFor();
  await meet('Review', 'Anna', 'it is good to see you again');
  await page.reload();
  await button('Memory').click();
  const mark = card('Anna Weber').locator('[data-unseen-person]');
  await mark.waitFor();
  // Three recaps
  await button('3 Files').waitFor();
  const [dot, face] = [await mark.boundingBox(), await card('Anna Weber').locator('img').boundingBox()];
  expect([face?.width, face?.height]).toEqual([36, 36]);
  expect(Math.abs(dot!.x + dot!.width - face!.x - face!.width)).toBeLessThan(2);
  await shootAll(page, 'people-overview-changed');
});

it('finds the guests of a calendar that was just connected', async () => {
  const people = [
    'Tom Okafor',
    'Ines Prata',
    'Leah Stern',
    'Jonas Weber',
    'Priya Raman',
    'Marc Aubry',
    'Olga Petrova',
    'Kim Lee',
    'Bo Lind',
  ];
  const meetings = people.flatMap((name, at) => [3, 9].map((day) => ({ title: `Talk ${at}`, in: -60 * (24 * day + at), people: [name] })));
  await openOverview();
  await connectCalendar(journey.service, client, calendarFile(meetings));
  await card('Tom Okafor').waitFor();
  await page.getByText('Found 9 people you work with in Google Calendar').filter(seen).first().waitFor();
  await shootAll(page, 'people-overview-found');
  await openPeople();
  await row('Tom Okafor').waitFor();
  await shootAll(page, 'people');
});

it('lets the user choose between a line of theirs and what was found since', async () => {
  const proposal = { line: 'Likes trains', text: 'Likes boats' };
  await journey.service.control('person', { account: 1, person_id: labels.get('Anna'), proposal });
  await row('Anna Weber').click();
  const question = page.getByRole('region', { name: /doesn't match what you wrote/ }).filter(seen);
  await question.getByText('boats').waitFor();
  await shootAll(page, 'person-conflict');
  await button('Use new').click();
  await section('meetings').getByText('Likes boats').waitFor();
  await expect.poll(() => page.locator('[data-new-fact]').filter(seen).count()).toBe(0);
  await openPeople();
});

it('makes one of three people, who is the one picked first', async () => {
  // Whatever the button says, it is as wide.
  const { x } = await placeAtRest(button('Merge'));
  await button('Merge').click();
  expect((await placeAtRest(button('Cancel'))).x).toBe(x);
  for (const name of ['Anna Weber', 'Tom Okafor', 'Leah Stern']) await row(name).click();
  await shootAll(page, 'people-selecting');
  await button('Merge (3)').click();
  await page.getByText('Merge 3 people?').waitFor();
  // Pictures of what lasts only as long as the service takes.
  let answer = () => {};
  const shot = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.route('**/agent/memory-person-merge', async (route) => {
    await shot;
    await route.continue();
  });
  await page.getByRole('alertdialog').getByRole('button', { name: 'Merge' }).click();
  await expect.poll(() => page.getByText('Merging…').filter(seen).count()).toBe(3);
  await shootAll(page, 'people-merging');
  answer();
  await row('Tom Okafor').waitFor({ state: 'detached' });
  await row('Anna Weber').getByText('Leads design').waitFor();
  await row('Anna Weber').click();
  await section('names').getByText('Leah Stern').waitFor();
  await section('meetings').getByText('Talk 0').first().waitFor();
});

it('gives somebody back whom the service refuses to delete, and forgets them otherwise', async () => {
  const remove = async () => {
    await openPeople();
    await row('Bo Lind').click();
    await page.locator('[data-detail-page-action=more]').filter(seen).click();
    await page.getByRole('menuitem', { name: 'Delete' }).click();
    await page.getByText('Delete Bo Lind?').waitFor();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  };
  await journey.service.control('switch', { refuse: { route: 'POST /agent/memory-person-delete', code: 50000 } });
  await remove();
  await notice("Couldn't delete this person").waitFor();
  await openPeople();
  await row('Bo Lind').waitFor();
  await remove();
  await row('Bo Lind').waitFor({ state: 'detached' });
  await until(async () => (await answered('memory-person-delete')).length > 0, 'the deletion');
  page = await (await journey.restart()).page();
  await button('Memory').waitFor();
  await openPeople();
  await row('Anna Weber').waitFor();
  await row('Bo Lind').waitFor({ state: 'detached' });
});
