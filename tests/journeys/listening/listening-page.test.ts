import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { takeClock, tireRetries } from '../../support/clock.ts';
import { faintTexts } from '../../support/colors.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay } from '../../support/listening-page.ts';
import { prepareSound } from '../../support/sound.ts';
import { loadRecogniser } from '../../support/speech.ts';
import { until } from '../../support/wait.ts';

/** A session as its page shows it, in one application whose journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
let page: Page;
/** Lets the time of the page jump. */
let pass: (milliseconds: number) => Promise<void>;
beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  pass = await takeClock(page);
});

const sidebar = () => page.locator('[data-shell-part=sidebar-listening-control]');
const overlay = () => listeningOverlay(page);
const listening = () => page.getByRole('region', { name: 'Listening workspace' });
const timeline = () => listening().getByRole('region', { name: 'Timeline' });
const transcript = () => listening().getByRole('region', { name: 'Transcript' });
const transcriptButton = () => listening().getByRole('button', { name: 'Transcript' });
const askPanel = () => listening().getByRole('complementary');
const chatId = () => page.evaluate(async () => String((await window.zelu?.listening.getState())?.session?.chat_id));
const isFocused = (locator: Locator) => locator.evaluate((element) => element === document.activeElement);

async function markMoments(count: number): Promise<void> {
  const id = await chatId();
  await page.evaluate(
    async ([chatId, count]) => {
      for (let each = 1; each <= count; each++)
        await window.zelu?.timeline.createCapture({ chatId, captureType: 'note', text: `Note ${each}` });
    },
    [id, count] as const,
  );
}

it('opens once the session hears something, with the words as they are spoken and then in the transcript', async () => {
  await page.setViewportSize({ width: 1440, height: 900 });
  await sidebar().getByRole('button', { name: 'Start listening' }).click();
  await listening().waitFor();
  await loadRecogniser(journey, sound);
  const caption = listening().locator('[data-transcript-row=partial]');
  const speech = sound.server.say('microphone', 'The meeting is on Friday morning');
  await caption.getByText(/meeting/i).waitFor();
  await speech;
  await transcriptButton().click();
  await transcript()
    .locator('article')
    .getByText(/friday/i)
    .waitFor();
  // A caption stays for a while after the last word.
  await pass(4000);
  expect(
    await transcript()
      .getByText(/friday/i)
      .count(),
  ).toBe(1);
});

it('closes the transcript first, then itself, and gives the workspace back as it was', async () => {
  await page.keyboard.press('Escape');
  await transcript().waitFor({ state: 'detached' });
  expect(await listening().isVisible()).toBe(true);
  await page.keyboard.press('Escape');
  await overlay().waitFor({ state: 'detached' });

  const status = sidebar().getByRole('button', { name: 'Open Listening' });
  await status.focus();
  await page.keyboard.press('Enter');
  await listening().waitFor();
  await expect.poll(() => isFocused(listening().getByRole('button', { name: 'Close' }).first())).toBe(true);
  await page.keyboard.press('Escape');
  await overlay().waitFor({ state: 'detached' });
  await expect.poll(() => isFocused(status)).toBe(true);
  await status.click();
});

it('shows at its foot what is captured, and moves nothing for who reads further up', async () => {
  await markMoments(30);
  await timeline().getByText('Note 30', { exact: true }).waitFor();
  const note = timeline().getByText('Note 5', { exact: true });
  await note.scrollIntoViewIfNeeded();
  const back = timeline().getByRole('button', { name: 'Scroll to the latest' });
  await back.waitFor();
  const before = await note.boundingBox();
  await markMoments(1);
  await timeline().getByText('Note 1', { exact: true }).nth(1).waitFor({ state: 'attached' });
  expect(await note.boundingBox()).toEqual(before);
  await back.click();
  await until(async () => (await timeline().getByText('Note 1', { exact: true }).nth(1).boundingBox())?.y ?? 0 < 800, 'the newest row');
  await back.waitFor({ state: 'detached' });
});

it('gives the ask panel room only where there is some, at the width that the user has chosen', async () => {
  const handle = askPanel().getByRole('separator');
  await handle.focus();
  await page.keyboard.press('Shift+ArrowLeft');
  await page.setViewportSize({ width: 680, height: 600 });
  await askPanel().waitFor({ state: 'detached' });
  const pause = listening().getByRole('button', { name: 'Pause capture' });
  await pause.hover();
  const middle = async (locator: Locator) => {
    const { x = 0, width = 0 } = (await locator.boundingBox()) ?? {};
    return x + width / 2;
  };
  const sources = listening().getByRole('group', { name: 'Capture sources' });
  expect(await middle(sources)).toBeCloseTo(await middle(pause), 0);
  await page.setViewportSize({ width: 1440, height: 900 });
  await askPanel().waitFor();
  await until(async () => (await askPanel().boundingBox())?.width === 464, 'the width that was chosen');
  expect(await faintTexts(page.locator('body'))).toEqual([]);

  await askPanel().getByRole('button', { name: 'Close' }).click();
  await expect.poll(() => isFocused(listening().getByRole('button', { name: 'Ask' }))).toBe(true);
  await page.keyboard.press('Enter');
  await until(() => isFocused(askPanel().getByRole('textbox')), 'the focus');
});

it('answers what was said, with its time', async () => {
  await askPanel().getByRole('textbox').fill('When is the meeting?');
  await pressSend(askPanel().getByRole('textbox'));
  await askPanel()
    .getByText(/friday/i)
    .first()
    .waitFor();
});

it('is opened by what its chat says of the session, too', async () => {
  await listening().getByRole('button', { name: 'Close' }).first().click();
  await overlay().waitFor({ state: 'detached' });
  await page.locator('[data-chat-session-type=listening_chat]').click();
  await page.locator('[data-shell-part=main-content]').getByRole('button', { name: 'Listening now' }).click();
  await listening().waitFor();
});

it('says when the connection is unstable, and goes on by itself with the words that come later', async () => {
  await journey.service.kill();
  await listening().getByText('Your network connection is unstable').waitFor();
  await transcriptButton().click();
  await tireRetries(pass);
  await journey.restartService();
  await sound.server.say('microphone', 'We will send the report on Tuesday');
  // The recogniser loads anew.
  await transcript()
    .getByText(/tuesday/i)
    .waitFor({ timeout: 60_000 });
  await listening().getByText('Your network connection is unstable').waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
});

it('offers to load a transcript again that it could not get', async () => {
  await listening().getByRole('button', { name: 'Close' }).first().click();
  await overlay().waitFor({ state: 'detached' });
  await journey.service.control('switch', { refuse: { route: 'POST /agent/chat-listening-artifact', code: 5000, times: 100 } });
  await sidebar().getByRole('button', { name: 'Open Listening' }).click();
  await transcriptButton().click();
  await listening().getByText("Couldn't load the transcript.").waitFor();
  // By the keyboard: whatever is heard next loads the transcript as well, and takes the button away from under the mouse.
  await listening().getByRole('button', { name: 'Retry' }).focus();
  await journey.service.control('switch', { refuse: null });
  await page.keyboard.press('Enter');
  await transcript()
    .getByText(/friday/i)
    .waitFor();
  await page.keyboard.press('Escape');
});

it('says when the recording has broken off, and stays while the user resumes it', async () => {
  const before = await chatId();
  process.kill(journey.application.processOf('capture-helper'), 'SIGKILL');
  const resume = listening().getByRole('button', { name: 'Resume listening' });
  await resume.waitFor();
  await expect.poll(() => listening().getByText('Listening for speech…').count()).toBe(0);
  await resume.click();
  await listening().getByRole('button', { name: 'Stop' }).waitFor();
  await listening().getByText('Listening for speech…').waitFor();
  expect(await chatId()).toBe(before);
});

it('gives way to the home page with the recap when the session ends, and offers nothing else on its way', async () => {
  await page.evaluate(() => {
    new MutationObserver(() => {
      if (document.querySelector('[data-listening-action-bar] [data-action=engage]')) Object.assign(window, { offered: true });
    }).observe(document, { childList: true, subtree: true });
  });
  await listening().getByRole('button', { name: 'Stop' }).click();
  await overlay().waitFor({ state: 'detached' });
  await page
    .locator('[data-home-feed]')
    .getByText(/^Listening recap/)
    .waitFor();
  expect(await page.evaluate(() => 'offered' in window)).toBe(false);
});
