import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { Transcripts } from '../service/listening/transcripts.ts';
import { openStore } from '../service/store.ts';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { openLink } from '../tests/support/links.ts';
import { startButton } from '../tests/support/listening-page.ts';
import { type StoredSession, storeSessionOf } from '../tests/support/meeting.ts';
import { longestTaskWhile, median, report } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
let short: StoredSession;
let long: StoredSession;
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  short = await storeSessionOf(journey.service, ['we need a room']);
  long = await storeSessionOf(journey.service, ['we need a room']);
  await journey.service.kill();
  const store = openStore(journey.home.serviceData);
  const transcripts = new Transcripts(store, () => false);
  const fill = ({ listeningId: id }: StoredSession, paragraphs: number) => {
    const times = (each: number) => ({ startMs: each * 10_000, endMs: each * 10_000 + 5000, source: 'microphone' }) as const;
    const speech = Array.from({ length: paragraphs }, (_, each) => ({ words: `group ${each} needs another room`, ...times(each + 1) }));
    transcripts.add({ id, account: 1 }, speech);
  };
  fill(short, 99);
  fill(long, 9999);
  store.close();
  await journey.restartService();
  page = await journey.start().page();
});

/** From the press on a link in a fresh page to the first words, in milliseconds. */
async function openTranscript({ chatId }: StoredSession): Promise<number> {
  await page.reload();
  await startButton(page).waitFor();
  const start = performance.now();
  await openLink(page, `zelu://listening/recap?listening_chat_id=${chatId}`);
  await page.evaluate(async () => {
    while (!document.querySelector('[data-transcript-row]')) {
      const tab = [...document.querySelectorAll<HTMLElement>('[role=tab]')].find(({ textContent }) => textContent === 'Transcript');
      if (tab?.ariaSelected === 'false') tab.click();
      await new Promise(requestAnimationFrame);
    }
  });
  return performance.now() - start;
}

it('opens a long transcript as fast as a short one', async () => {
  const times = { short: [] as number[], long: [] as number[] };
  for (let round = 0; round < 7; round++) {
    times.short.push(await openTranscript(short));
    times.long.push(await openTranscript(long));
  }
  const value = median(times.long) / median(times.short);
  report({ name: 'opening a transcript of 10,000 paragraphs, against 100', value, unit: 'times', most: 1.3 });
});

it('adds to 3,000 paragraphs on the page', async () => {
  const loadMore = (paragraphs: number) =>
    page.evaluate(async (most) => {
      const count = () => document.querySelectorAll('[data-transcript-row]').length;
      const list = document.querySelector('[data-transcript-row]')?.closest('[aria-live]');
      while (list && count() < most) {
        (list.nextElementSibling as HTMLElement).click();
        await new Promise((resolve) => setTimeout(resolve, 50));
      }
    }, paragraphs);
  await loadMore(3000);
  const value = await longestTaskWhile(page, () => loadMore(3500));
  report({ name: '“Load more” with 3,000 paragraphs on the page, longest task', value, unit: 'ms', most: 100 });
});
