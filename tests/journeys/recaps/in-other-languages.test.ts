/*
 * Sets the language of the signed-in user and checks that the memory page, the notification, the
 * recap, the transcript and the labels of the chat follow it, while the system stays English. Each
 * row of the table runs through the same steps with a finished session made from `CALL`. The rows
 * share the page and the account, so the later one starts from what the earlier one left behind.
 * Waiting for the notification comes before opening the recap, since it tells that the recap is
 * written.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';
import { speak } from '../../support/text-layout.ts';
import { until } from '../../support/wait.ts';

/** What the service writes for somebody whose Zelu speaks another language than the system. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home, 'mara@example.com');
  page = await journey.start({ LANG: 'en_US.UTF-8' }).page();
  await page.setViewportSize({ width: 1440, height: 900 });
  // Before that, nobody would follow a link.
  await page.getByRole('button', { name: 'Memory', exact: true }).waitFor();
  await journey.service.control('switch', { answerPace: 1000 });
  // The callback runs inside the page and can't reach variables of the test. It therefore collects
  // the titles in `window.heard`, where `isTold` reads them with a later `evaluate`.
  await page.evaluate(() => {
    const heard: unknown[] = [];
    Object.assign(window, { heard });
    window.zelu?.events.onNotification((banner) => heard.push(banner?.title));
  });
});

/**
 * The sixth sentence matters twice: it belongs under the heading for what is still open, and the
 * chat has to find it again at the end.
 */
const CALL = [
  'good morning the hotel for the fair is close to the river',
  'the hotel costs two hundred euros for each night',
  'then we take the hotel for three nights',
  'i will book the hotel tomorrow',
  'i will write the contract for the stand by friday',
  'we have not decided yet who drives the van to the fair',
  'let us talk about the van next week',
];

/**
 * A notification may arrive at the desktop or as a banner in the page, and either one counts. The
 * page is asked just when the desktop has not shown the title.
 */
const isTold = async (title: string) =>
  journey.desktop.bus.notifications.some((shown) => shown.title === title) ||
  page.evaluate((wanted) => (window as unknown as { heard: unknown[] }).heard.includes(wanted), title);

/** Everything that the page shows. */
const shown = () => page.getByRole('main').innerText();

it.each([
  {
    ...{
      language: 'de',
      newChat: 'Neuer Chat',
      ready: 'Rückblick fertig',
      transcript: 'Transkript',
      sections: ['Allgemeines', 'E-Mail: '],
    },
    ...{ headings: ['Wer was macht', 'Noch offen'], other: 'Stimme 2' },
  },
  {
    ...{
      language: 'ja',
      newChat: '新規チャット',
      ready: '要約ができました',
      transcript: '文字起こし',
      sections: ['基本情報', 'メール：'],
    },
    ...{ headings: ['誰が何をするか', 'まだ決まっていないこと'], other: '話者2' },
  },
])(
  'speaks $language in recaps, notifications and what it knows',
  async ({ language, newChat, ready, transcript, sections, headings, other }) => {
    // The language is set before the session is stored, because the recap and its notification are
    // expected in it.
    await speak(page, language);
    await openLink(page, 'zelu://memory/about-you');
    for (const text of sections) await expect.poll(shown).toContain(text);
    await shoot(page, `about-you-${language}`);

    const utterances = CALL.map((words, place) => {
      // Places with an odd number are the other side of the call. The second sentence has place 1:
      // it runs from 5000 to 9000 ms in the system audio, one second after the first has ended.
      return { words, startMs: place * 5000, endMs: place * 5000 + 4000, source: place % 2 ? 'systemAudio' : 'microphone' };
    });
    // The language in the title keeps the sessions of the two rows apart.
    const title = `Fair ${language}`;
    const { chatId } = await journey.service.control<{ chatId: number }>('finished-session', { account: 1, title, utterances });
    // The title of the notification differs by language, so one left from the row before can't end
    // this wait.
    await until(() => isTold(ready), 'the notification');

    await openLink(page, `zelu://listening/recap?listening_chat_id=${chatId}`);
    // The colon and the space belong to the search: they show that a line of the recap begins with
    // who is meant.
    for (const text of [...headings, `${other}: `, 'mara: ']) await expect.poll(shown).toContain(text);
    await shoot(page, `recap-${language}`);
    await page.getByRole('tab', { name: transcript }).click();
    // In the transcript the name stands alone, so here it has to match exactly, without the colon.
    for (const name of [other, 'mara']) await page.getByRole('tabpanel').getByText(name, { exact: true }).first().waitFor();
    await shoot(page, `transcript-${language}`);

    await page.getByRole('button', { name: newChat }).first().click();
    // The label of the text box is translated too, but the name in it is the same in both
    // languages.
    await page.getByRole('textbox', { name: /Zelu/ }).fill('What is still open?');
    await page.keyboard.press('Enter');
    // Answers that are in the document but not on show are passed over, and the last of the others
    // belongs to the question just sent.
    const answer = page.locator('[data-chat-turn=answer]:visible').last();
    // The sentence comes back in the language it was spoken in, although the labels around it are
    // translated.
    await answer.getByText('We have not decided yet who drives the van to the fair').first().waitFor();
    await shoot(page, `open-${language}`);
  },
);
