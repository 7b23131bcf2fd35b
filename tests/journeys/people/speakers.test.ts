/*
 * Plays sentences into a running listening through the service and gives names to whoever spoke
 * them, checking what the transcript shows in two windows, after a restart and in a later meeting.
 * The helpers read the shared `page` when called or take a page as argument, so they go on working
 * when the restart replaces it. People, paragraphs and even an open panel carry over from one
 * journey to the next. The expected counts therefore rest on the sentences and names that came
 * before.
 */
import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { Speech } from '../../../service/listening/transcripts.ts';
import { openTwoWindows } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** Putting names to the voices of a listening, in one application whose journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
let page: Page;
let other: Page;
/**
 * Counts on through the whole run, so that later sentences start after earlier ones, across calls
 * and meetings.
 */
let seconds = 0;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.setViewportSize({ width: 1440, height: 900 });
  await startListening();
});

const sidebar = (page: Page) => page.locator('[data-shell-part=sidebar-listening-control]');
const listening = (page: Page) => page.getByRole('region', { name: 'Listening workspace' });
const transcript = (page: Page) => listening(page).getByRole('region', { name: 'Transcript' });
/**
 * The exact match keeps "Speaker" from also counting "Speaker 2".
 */
const names = (page: Page, name: string) => transcript(page).getByText(name, { exact: true });
const panel = () => page.getByRole('dialog', { name: 'Assign people' });
const field = () => panel().getByRole('textbox');
const option = (name: string) => panel().getByRole('option', { name, exact: true });
const { notice } = within(() => page);
/**
 * Names arrive by way of the service, and in the other window too, so they get far longer than a
 * poll's default.
 */
const SOON = { timeout: 30_000 };
const haveCount = (found: Locator, count: number) => expect.poll(() => found.count(), SOON).toBe(count);
const say = (source: Speech['source'], ...sentences: string[]) => {
  // `startMs` raises the counter before `endMs` reads it, so both belong to the same second. The
  // first call with two sentences gives 1000 to 1900 and 2000 to 2900, with a gap of 100 between
  // them.
  const utterances = sentences.map((words) => ({ words, source, startMs: ++seconds * 1000, endMs: seconds * 1000 + 900 }));
  return journey.service.control('utterances', { account: 1, utterances });
};

async function startListening(): Promise<void> {
  await sidebar(page).getByRole('button', { name: 'Start listening' }).click();
  await listening(page).waitFor();
  await openTranscript(page);
}

async function openTranscript(page: Page): Promise<void> {
  await listening(page).getByRole('button', { name: 'Transcript' }).click();
  await transcript(page).waitFor();
}

it('names one paragraph where voices can’t be told apart, and takes the name back', async () => {
  await say('microphone', 'shall we begin', 'so here we are');
  await names(page, 'Speaker').first().click();
  // Before anything is typed, the panel offers just the user's own name, as nobody else has been
  // added yet.
  await expect.poll(() => panel().getByRole('option').allTextContents()).toEqual([expect.stringContaining('ada')]);
  await field().fill('Somebody');
  await option("Add new people 'Somebody'").click();
  await panel().waitFor({ state: 'detached' });
  await haveCount(names(page, 'Somebody'), 1);
  // The other paragraph keeps "Speaker": the name went to the one that was pressed, not to
  // everything from the microphone.
  expect(await names(page, 'Speaker').count()).toBe(1);

  await names(page, 'Somebody').click();
  // With the field emptied, the name can be taken off. Both paragraphs then read "Speaker" again,
  // which makes 2.
  await field().fill('');
  await panel().getByRole('button', { name: 'Remove name' }).click();
  await notice('Name removed.').waitFor();
  await haveCount(names(page, 'Speaker'), 2);
});

it('names all that a voice has said and will say, in every window', async () => {
  await say('systemAudio', 'yes let us begin', 'i have the new figures');
  await sidebar(other).getByRole('button', { name: 'Open Listening' }).click();
  await openTranscript(other);
  // Both windows must show the two paragraphs first, or the later check would not prove that the
  // name replaced something there.
  for (const window of [page, other]) await haveCount(names(window, 'Speaker 2'), 2);

  await names(page, 'Speaker 2').first().click();
  await field().fill('Inês Prata');
  await option("Add new people 'Inês Prata'").click();
  await notice('Person assigned.').waitFor();
  for (const window of [page, other]) await haveCount(names(window, 'Inês Prata'), 2);
  // Said after the naming, this third sentence must carry the name without another choice.
  await say('systemAudio', 'they look good');
  await haveCount(names(page, 'Inês Prata'), 3);
});

it('stays open when the service refuses, and makes one person of a choice whose first answer got lost', async () => {
  await names(page, 'ada').first().click();
  // Nothing switches this refusal off, and the second try below gets through: it is spent on a
  // single request.
  await journey.service.control('switch', { refuse: { route: 'POST /agent/people-card-assign', code: 50000 } });
  await field().fill('Jonas Weber');
  await option("Add new people 'Jonas Weber'").click();
  await notice("Couldn't assign that person.").waitFor();
  const lose = '**/agent/people-card-assign';
  // The request does reach the service, but its answer is thrown away. The service has saved the
  // person while the page believes that it failed.
  await page.route(lose, async (route) => {
    await route.fetch();
    await route.abort();
  });
  await option("Add new people 'Jonas Weber'").click();
  // The name in the other window proves that the service has saved it. The field being enabled
  // again shows that this page has given up on the answer. After both, the same choice can be
  // repeated over the normal route.
  await haveCount(names(other, 'Jonas Weber'), 2);
  await expect.poll(() => field().isEnabled(), SOON).toBe(true);
  await page.unroute(lose);
  await option("Add new people 'Jonas Weber'").click();
  await panel().waitFor({ state: 'detached' });

  // The repeated choice must not have made a second Jonas Weber, so the search offers him once. It
  // is typed in capitals, which the search has to ignore.
  await names(page, 'Jonas Weber').first().click();
  await field().fill('JONAS');
  await haveCount(option('Jonas Weber'), 1);
  await page.keyboard.press('Escape');
});

it('keeps the names over a restart, and asks in the next meeting who says one of them', async () => {
  // The id is read while the session still runs, as the recap is opened by it after the restart.
  const chat = await page.evaluate(async () => (await window.zelu?.listening.getState())?.session?.chat_id);
  await listening(page).getByRole('button', { name: 'Stop' }).click();
  await listening(page).waitFor({ state: 'detached' });
  // The restart ends the old windows. Assigning `page` anew moves the helpers over to the new one,
  // while `other` is not used again.
  page = await (await journey.restart()).page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await sidebar(page).waitFor();
  await openLink(page, `zelu://listening/recap?listening_chat_id=${chat}`);
  await page.getByRole('tab', { name: 'Transcript' }).click();
  const recap = page.getByRole('region', { name: 'Transcript' });
  // Two sentences before the naming and one after it make 3, all kept over the restart.
  await haveCount(recap.getByText('Inês Prata', { exact: true }), 3);
  await recap.getByText('Jonas Weber', { exact: true }).first().click();
  await field().fill('ana');
  await option("Add new people 'ana'").click();
  // Renaming one paragraph in the recap changes both of that voice, as during the listening.
  await haveCount(recap.getByText('ana', { exact: true }), 2);

  await startListening();
  await say('microphone', 'good morning');
  // The name is said without its accent, yet the question has to offer the known "Inês Prata"
  // rather than somebody new.
  await say('systemAudio', 'hello my name is ines prata');
  const question = listening(page).getByRole('complementary').getByRole('article');
  await question.getByText('Who is Speaker 2?').waitFor();
  await question.getByText('“Hello my name is ines prata.”').waitFor();
  await question.getByRole('button', { name: 'Assign speaker' }).click();
  await question.getByRole('button', { name: 'Inês Prata', exact: true }).waitFor();

  // The press beside the transcript has closed it.
  await transcript(page).waitFor({ state: 'detached' });
  await openTranscript(page);
  await names(page, 'Inês Prata').waitFor();
  await names(page, 'ada').click();
  await option('Jonas Weber').waitFor();
  // Five names have been used so far: ada, Somebody, Inês Prata, Jonas Weber and ana. Somebody and
  // Jonas Weber are still offered though their paragraphs lost the name, and a doubled person
  // would make it six. The panel stays open for the next journey.
  expect(await panel().getByRole('option').count()).toBe(5);
});

it('teaches the dictionary a name, and dictation with it, until the user deletes it there', async () => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  // Types straight into the panel that the journey before left open on "ada".
  await field().fill('Penhallick');
  await option("Add new people 'Penhallick'").click();
  await names(page, 'Penhallick').waitFor();
  await listening(page).getByRole('button', { name: 'Stop' }).click();
  await listening(page).waitFor({ state: 'detached' });

  await press('New chat');
  const SENTENCE = 'We talked about the Penhallick contract.';
  // The label of the box changes while it listens, so the pattern has to fit both states.
  const box = page.getByRole('textbox', { name: /Zelu|Listening…/ });
  // One whole dictation, telling whether the name came out as spelled. The box is emptied first,
  // so an earlier try can't count. The sentence is said once "Finish dictation" is enabled, and
  // the text is read when "Dictate" is back, which means that the dictation is over.
  const hears = async () => {
    await box.fill('');
    await press('Dictate');
    await until(() => page.getByRole('button', { name: 'Finish dictation' }).isEnabled(), 'the dictation');
    await sound.server.say('microphone', SENTENCE);
    await press('Finish dictation');
    await page.getByRole('button', { name: 'Dictate' }).waitFor();
    return (await box.inputValue()) === SENTENCE;
  };
  // The name needs time to get from the listening into the dictionary, so a wrong spelling leads
  // to another try and fails the journey only after a minute.
  await until(hears, 'the name', 60_000);

  await page.keyboard.press('Control+,');
  const settings = page.getByRole('dialog', { name: 'Settings' });
  await settings.getByRole('button', { name: 'Dictionary' }).click();
  await settings.getByRole('button', { name: 'Manually-added' }).click();
  // A name learned from a listening must not pass for one that the user typed in.
  await settings.getByText('No terms from this source yet.').waitFor();
  await settings.getByRole('button', { name: 'Auto-added' }).click();
  const term = settings.getByRole('listitem').filter({ hasText: 'Penhallick' });
  await term.hover();
  await shoot(page, 'settings-dictionary-auto');
  await term.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await term.waitFor({ state: 'detached' });
  // Deleting takes away one term and leaves the other learned names.
  await settings.getByText('Inês Prata').waitFor();
});
