/*
 * Runs recaps against a model server whose answers are fixed texts, and checks how they reach the
 * page. The service first writes a recap by itself and replaces it when the model has answered.
 * `thinking` holds the model back: each request waits for the promise that is in place when it
 * arrives, so a test has to set it before it stores a session. `chatId` names the session in use,
 * and `openRecap` reads it anew at each call. The last test stops the model server for good, so it
 * must stay last.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { askHome } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { startButton } from '../../support/listening-page.ts';
import { MEETING, storeSessionOf } from '../../support/meeting.ts';
import { type AskedModel, prepareModel } from '../../support/model-server.ts';
import { shootAll } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** Recaps where the user runs a language model. These journeys build on each other. */

const NOTES = `CHAPTER [1] The budget for next year
DECIDED [10, 11] The budget for the fair and the agency stays as it is
TASK [11] Speaker 2: Send the numbers to the bank
FACT [6] About ten thousand are left for the rest of the year
CHAPTER [12] The new developer
DECIDED [19] They offer the job to the first candidate, whom the team liked more
TASK [21] Speaker 3: Write the contract and call the candidate tomorrow
CHAPTER [23] The trip to Lisbon
FACT [24] The flight to Lisbon leaves at seven in the morning
POINT [33] Everybody needs a passport at the airport`;
const LAST = `TITLE Budget, new developer and Lisbon
SUMMARY The first candidate gets the job, and Speaker 3 writes the contract. The budget stays as it is.`;

/** Until then the model thinks. */
let thinking = Promise.resolve();
/**
 * The model is asked in steps. A request whose last message begins with the numbered chapters gets
 * the title and the summary; the others get the notes.
 */
const answer = async ({ messages }: AskedModel) => {
  await thinking;
  return messages.at(-1)?.content.startsWith('[1] CHAPTER') ? LAST : NOTES;
};
// The service is started with it.
const model = prepareModel(answer, { isContinued: true });

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let client: ZeluClient;
let chatId: number;
/**
 * Passes a function and not the page itself, because `page` is empty until `beforeAll` has run.
 */
const { button, notice } = within(() => page);
const summary = () => page.getByRole('tabpanel', { name: 'Summary' });
const openRecap = () => openLink(page, `zelu://listening/recap?listening_chat_id=${chatId}`);

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  client = await startSignedInClient(journey, `${journey.home.userData}-other`);
  page = await journey.start().page();
  await startButton(page).waitFor();
});

it('tells in its own words what came of a meeting, and in each line who a speaker is once that is known', async () => {
  ({ chatId } = await storeSessionOf(journey.service, MEETING));
  await openRecap();
  // The notes say "tomorrow", which would be wrong for somebody who reads the recap later. The
  // pattern wants the name of a day instead, such as "on Friday".
  await summary()
    .getByText(/Speaker 3: Write the contract and call the candidate on \w+day/)
    .waitFor();
  await summary().getByText('The trip to Lisbon').waitFor();
  await shootAll(page, 'recap-by-model');
  // Counted before the name is assigned and compared at the end: the new name has to get into the
  // text without another question to the model.
  const asked = model.server.asked.length;
  const target = { target_kind: 'new_manual_label', display_name: 'Mia Stern' };
  // The label `speaker_3` is the one that the recap shows as "Speaker 3".
  await askHome(journey.service, client, 'people-card-assign', { chat_id: chatId, asr_label: 'speaker_3', idempotency_key: 'mia', target });
  await summary()
    .getByText(/Mia Stern: Write the contract and call the candidate on \w+day/)
    .waitFor();
  // The name stands in the summary at the top as well as in the task, and both must have changed.
  await expect.poll(() => summary().getByText('Speaker 3').count()).toBe(0);
  expect(model.server.asked).toHaveLength(asked);
});

it('lets the user save what they have begun to edit before the model had an answer', async () => {
  let goOn = () => {};
  // The function given to a promise runs at once, so `goOn` already holds the real `resolve` when
  // the session is stored.
  thinking = new Promise((resolve) => {
    goOn = resolve;
  });
  ({ chatId } = await storeSessionOf(journey.service, MEETING));
  await openRecap();
  // The editor opens on the text that the service wrote without the model.
  await button('Edit').click();
  await page.getByRole('textbox', { name: 'Edit text' }).click();
  await page.keyboard.press('Control+Home');
  await page.keyboard.type('Mine: ');
  goOn();
  const versionNow = async () => {
    const { items } = await client.recap.fetchRecapList({ chatId: String(chatId), listeningId: '' });
    // With no recap in the list this is undefined, and the poll simply goes on.
    return items[0]?.contentVersion;
  };
  // Version 2 is the recap with the model's answer. The user's edit began on the one before, and
  // saving it now must still work instead of being refused as changed elsewhere.
  await expect.poll(versionNow, { timeout: 20_000 }).toBe(2);
  await button('Save').click();
  await notice('Changes saved').waitFor();
  await summary().getByText('Mine: ').waitFor();
});

it('stays as Zelu wrote it by itself when the model’s server ends in the middle of its answer', async () => {
  // This promise is never settled, so the request stays open until the server is stopped.
  thinking = new Promise(() => {});
  const asked = model.server.asked.length;
  ({ chatId } = await storeSessionOf(journey.service, MEETING));
  await openRecap();
  // The request has to have arrived before the server stops. Otherwise this would test a server
  // that is not there, which is the case further down.
  await expect.poll(() => model.server.asked.length, { timeout: 20_000 }).toBeGreaterThan(asked);
  model.server.stop();
  await summary().getByText('We offer the job to the first candidate.').waitFor();
  // The next one, too, for which nobody answers at all.
  ({ chatId } = await storeSessionOf(journey.service, MEETING.slice(0, 22)));
  await openRecap();
  await summary().getByText('We offer the job to the first candidate.').waitFor();
});
