import { openAsBlob, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { inquiryOutsideOfChats } from '../service/assistant/searches/inquiry.ts';
import { searchCorrespondence } from '../service/assistant/searches/search-correspondence.ts';
import type { Sources } from '../service/assistant/searches/searches.ts';
import { Archive } from '../service/correspondence/archive.ts';
import { startSignedInClient } from '../tests/support/account.ts';
import { mailbox } from '../tests/support/archives.ts';
import { connectApp } from '../tests/support/connect-page.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { median, report } from './support.ts';

/** A user who lets Zelu read all mails of some years. */

const journey = prepareJourneys({ withService: true, withDesktop: false, isContinued: true });
const MAILS = 20_000;
const MAIL_BYTES = 10_000;

const COMMON = 'the price of this offer is open until Friday and we have to write about our budget for the meeting with all guests'.split(
  ' ',
);

/** Common words, among them some of ten thousand that are rare, and behind them a file. */
function textOf(mail: number): string {
  const words = Array.from({ length: 200 }, (_, at) =>
    at % 4 ? COMMON[(mail * 7 + at * at) % COMMON.length] : `w${(mail * 31 + at * at * 17) % 10_000}`,
  );
  const lines = words.join(' ').replace(/(.{1,70}) /g, '$1\r\n');
  const file = 'QUJD'.repeat((MAIL_BYTES - lines.length) / 4);
  return `--part\r\nContent-Type: text/plain\r\n\r\n${lines}\r\n--part\r\nContent-Type: image/png\r\n\r\n${file}\r\n--part--\r\n`;
}

it('lets nobody wait while it reads an archive of 200 MB', async () => {
  const file = join(journey.home.directory, 'mails.mbox');
  for (let from = 0; from < MAILS; from += 1000) {
    const mails = Array.from({ length: 1000 }, (_, at) => ({
      ...{ from: `Person ${at % 300} <person${at % 300}@example.com>`, subject: `About w${from + at}` },
      headers: { 'Content-Type': 'multipart/mixed; boundary=part' },
      text: textOf(from + at),
    }));
    writeFileSync(file, `${mailbox(mails)}\r\n`, { flag: 'a' });
  }
  const start = (name: string) => startSignedInClient(journey, `${journey.home.userData}-${name}`, `${name}@example.com`);
  const [ada, ben] = [await start('ada'), await start('ben')];
  const begun = performance.now();
  let longest = 0;
  let isDone = false;
  const connected = connectApp(journey.service, ada, 'gmail', { archive: await openAsBlob(file) }).finally(() => {
    isDone = true;
  });
  while (!isDone) {
    const asked = performance.now();
    await ben.core.getVersion({});
    longest = Math.max(longest, performance.now() - asked);
  }
  expect(await connected).toBe(200);
  report({ name: 'longest wait while an archive of 200 MB is read', value: longest, unit: 'ms', most: 100 });
  report({ name: 'reading an archive of 200 MB', value: (performance.now() - begun) / 1000, unit: 's' });
});

it('finds something among 20,000 mails at once', () => {
  const folder = join(journey.home.serviceData, 'correspondence');
  const [name = ''] = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((each) => each.endsWith('.db'));
  const archive = new Archive(join(folder, name));
  const search = (_: number, words: readonly string[], limit: number) =>
    archive.search(words, limit).map((found) => ({ ...found, app: 'gmail' }));
  const medians: number[] = [];
  for (const words of [['price', 'w77'], ['budget', 'meeting', 'Friday'], ['w500'], ['guests', 'offer', 'w9000', 'person7']]) {
    const times: number[] = [];
    for (let round = 0; round < 10; round++) {
      const begun = performance.now();
      const found = searchCorrespondence.find(inquiryOutsideOfChats(1, words, 'UTC', 30), {
        correspondence: { search },
      } as unknown as Sources);
      times.push(performance.now() - begun);
      expect(found.length).toBeGreaterThan(0);
    }
    medians.push(median(times));
  }
  archive.close();
  report({ name: 'a search among 20,000 mails', value: Math.max(...medians), unit: 'ms', most: 100 });
});
