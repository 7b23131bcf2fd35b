/*
 * Fills the memory of one account with people of similar names, then answers in the application
 * whether the two of a pair are the same. `meet` writes to the service directly, through a second
 * signed-in client, while `page` shows what the application makes of it. The helpers look up their
 * elements on each call, so they follow reloads. Order counts: the second journey leaves its
 * dialog open with two pairs, and the third starts by reading the pair that is asked there.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { askHome } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { storeSessionOf } from '../../support/meeting.ts';
import { shoot, shootAll } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** Who may be the same person, as the first page of the memory asks it. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true, withMotion: true });
let page: Page;
let client: ZeluClient;

/**
 * Hidden matches are left out, so a count of 0 means that no entry is on screen, even if one is
 * still in the document.
 */
const seen = { visible: true } as const;
const { button } = within(() => page);
const entry = () => page.locator('[data-people-merge-entry]').filter(seen);
const dialog = () => page.getByRole('dialog', { name: 'Same person?' });
/** The names on the cards of the pair that is asked, the one who remains first. */
const asked = () =>
  dialog()
    .locator('[data-merge-question]:not([data-leaving]) [data-merge-part=card]')
    .evaluateAll((cards) => cards.map((card) => card.querySelector('[data-name]')?.textContent ?? card.textContent?.slice(1)));
const openOverview = () => openLink(page, 'zelu://memory');
/**
 * The reload drops what the page has loaded, so people added by `meet` since then can be asked
 * about. It has to go back to Memory, where the entry is looked for.
 */
const reload = async () => {
  await page.reload();
  await button('Memory').click();
};

/**
 * Holds `times` meetings and gives the second speaker of each the same name. The search result
 * must match the name exactly, as looking for "Tom" may also find "Tom Reed". With `times` 2, the
 * first round creates the label if nobody has the name, and the second finds it and uses its id,
 * so one person ends up with two meetings.
 */
async function meet(name: string, said = 'the budget is fine', times = 1): Promise<void> {
  for (let time = 0; time < times; time++) {
    const { chatId } = await storeSessionOf(journey.service, ['good morning', said], `Meeting ${name} ${time}`);
    const found = await askHome<{ items: { display_name: string; label_id: string }[] }>(
      journey.service,
      client,
      'memory-speaker-targets-search',
      { query: name },
    );
    const known = found.items.find(({ display_name }) => display_name === name);
    const target = known
      ? { target_kind: 'manual_label', label_id: known.label_id }
      : { target_kind: 'new_manual_label', display_name: name };
    // The chat id serves as the key because each round stores a new meeting: every assignment gets
    // its own key.
    await askHome(journey.service, client, 'people-card-assign', {
      chat_id: chatId,
      asr_label: 'speaker_2',
      idempotency_key: `${chatId}`,
      target,
    });
  }
}

beforeAll(async () => {
  // The session must be stored before the application starts, which then opens signed in. The
  // client gets a user data directory of its own, apart from the application's.
  await storeSession(journey.service, journey.home);
  client = await startSignedInClient(journey, `${journey.home.userData}-other`);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await button('Memory').waitFor();
});

it('joins the cards of a pair that is the same, and closes after the last one', async () => {
  await meet('Anna');
  await meet('Anna Weber');
  await openOverview();
  await entry().getByText('1 pair of people can be merged').waitFor();
  await shootAll(page, 'merge-entry');
  await entry().click();
  await dialog().getByText('Both talked about the budget.').waitFor();
  // "Anna Weber" contains "Anna" too, so it is the first matcher that proves the order: the fuller
  // name remains.
  expect(await asked()).toEqual([expect.stringContaining('Anna Weber'), expect.stringContaining('Anna')]);
  await shootAll(page, 'merge-one');
  await button('Yes').click();
  await dialog().waitFor({ state: 'hidden' });
  await page.locator('[data-person-card]').getByText('Anna Weber').filter(seen).waitFor();
  // The entry goes once no pair is left, which may take a moment after the dialog has closed,
  // hence the poll.
  await expect.poll(() => entry().count()).toBe(0);
});

it('makes room for the page of somebody, and is there again after it', async () => {
  await meet('Tom Reed', 'the launch is on monday', 2);
  await meet('Tom', 'we moved the launch', 2);
  await meet('Mia Stern', 'the fair was nice', 2);
  await meet('Mia', 'i like the fair');
  await reload();
  await entry().getByText('2 pairs of people can be merged').waitFor();
  await entry().click();
  await dialog().getByText('1 / 2').waitFor();
  await shootAll(page, 'merge-two');
  // The name is read before the press, since the dialog hides as soon as the page of that person
  // opens.
  const [name = ''] = await asked();
  await dialog().locator('[data-merge-part=card]').first().click();
  await dialog().waitFor({ state: 'hidden' });
  await page.getByRole('heading', { name, level: 1 }).filter(seen).waitFor();
  await button('Back').click();
  await dialog().getByText('1 / 2').waitFor();
});

it('asks again about a pair whose answer could not be saved, after all others', async () => {
  const first = await asked();
  const refused = '**/agent/memory-person-confirm';
  // The page itself answers here, so the refusal never reaches the service and the pair stays
  // undecided there.
  await page.route(refused, (route) => route.fulfill({ status: 500, json: { code: 50000, message: 'refused', data: null } }));
  await button('Yes').click();
  await page.getByText("Couldn't save. Try again.").waitFor();
  // Refused before the cards have joined: they lie there again.
  await expect
    .poll(() =>
      dialog()
        .locator('[data-merge-part=card]')
        .last()
        .evaluate((card) => getComputedStyle(card).opacity),
    )
    .toBe('1');
  // The answers must be free again before the next press, and the same pair must still be asked: a
  // refused answer doesn't move on.
  await expect.poll(() => dialog().locator('[aria-disabled=true]').count()).toBe(0);
  expect(await asked()).toEqual(first);
  await page.unroute(refused);
  await shoot(page, 'merge-failed');

  // Now the service refuses, and late, when the dialog has gone on to the next pair. With pairs A
  // and B, "No" to A shows B. The refusal puts A behind B, so the counter reads 1 / 2 again while
  // B stays in place. "No" to B then brings A back, and "No" to A closes the dialog.
  await journey.service.control('switch', { refusePeopleAnswerAfter: 1500 });
  await button('No').click();
  await expect.poll(asked).not.toEqual(first);
  const second = await asked();
  await expect.poll(() => dialog().getByText('1 / 2').count()).toBe(1);
  expect(await asked()).toEqual(second);
  await button('No').click();
  await expect.poll(asked).toEqual(first);
  await page.waitForTimeout(400);
  await shoot(page, 'merge-again');
  await button('No').click();
  await dialog().waitFor({ state: 'hidden' });
  await reload();
  // `count` doesn't wait, and an unfinished page would have no entry either. The first card shows
  // that the people are there before the 0 is believed.
  await page.locator('[data-person-card]').first().waitFor();
  expect(await entry().count()).toBe(0);
});
