import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { Archive, writeArchive } from './archive.ts';
import { type AppMessage, NoArchive } from './message.ts';
import { readMailbox } from './read-mailbox.ts';

let directory: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-correspondence-'));
});
afterEach(() => rmSync(directory, { recursive: true }));

const mail = (headers: Readonly<Record<string, string>>, text: string) =>
  [
    `From 178${headers.From?.length}@xxx Mon May 04 10:00:00 +0000 2026`,
    ...Object.entries({ Date: 'Mon, 4 May 2026 10:00:00 +0000', ...headers }).map(([name, value]) => `${name}: ${value}`),
    '',
    text,
    '',
  ].join('\r\n');

const CATERER = 'Marta Silva <marta@fooddays.example>';
const MAILBOX = [
  mail(
    { From: CATERER, To: 'ada@example.com', 'Delivered-To': 'ada@example.com', Subject: '=?utf-8?Q?Caf=C3=A9?=' },
    'Hello Ada,\r\n\r\n>From here it is easy:\r\nFrom now on, a guest costs 30 euros.',
  ),
  mail(
    { From: 'Ada <ada@example.com>', To: CATERER, 'In-Reply-To': '<1@x>' },
    'Thank you!\r\n\r\nOn Mon, 4 May 2026 at 10:00, Marta Silva\r\n<marta@fooddays.example> wrote:\r\n> a guest costs 30 euros',
  ),
  mail({ From: 'ada@example.com', To: 'nobody@example.com', 'In-Reply-To': '<2@x>' }, 'Are you there?'),
  mail({ From: CATERER, 'Content-Type': 'text/html' }, '<style>p { color: red }</style><p>See you on <b>Friday</b> &amp; Sunday</p>'),
  mail({ From: 'bank@example.com', 'X-Gmail-Labels': 'Spam,Unread' }, 'You have won 1,000 euros'),
].join('\r\n');

/** In pieces, which end anywhere. */
async function* pieces(text: string, size = 700) {
  for (let at = 0; at < text.length; at += size) yield Buffer.from(text.slice(at, at + size));
}

async function all(messages: AsyncIterable<AppMessage>): Promise<AppMessage[]> {
  const read: AppMessage[] = [];
  for await (const message of messages) read.push(message);
  return read;
}

it('reads the mails of a mailbox, without quotes, markup and spam', async () => {
  const texts = [
    'Hello Ada,\n\nFrom here it is easy:\nFrom now on, a guest costs 30 euros.',
    'Thank you!',
    'Are you there?',
    'See you on Friday & Sunday',
  ];
  const mails = await all(readMailbox(pieces(MAILBOX)));
  expect(mails.map(({ text }) => text)).toEqual(texts);
  expect(mails[0]).toMatchObject({ sender: 'marta@fooddays.example', senderName: 'Marta Silva', place: 'Café', sentAt: 1_777_888_800 });
  expect(await all(readMailbox(pieces(MAILBOX, 1)))).toEqual(mails);
  for (const other of ['Dear diary', '']) await expect(all(readMailbox(pieces(other)))).rejects.toThrow(NoArchive);
});

it('finds what somebody wrote, and whom the user has answered', async () => {
  const path = join(directory, 'archive.db');
  expect(await writeArchive(path, readMailbox(pieces(MAILBOX)), 'other@example.com')).toBe(4);
  const archive = new Archive(path);
  expect(archive.search(['fooddays', 'cost'], 10)).toMatchObject([
    { senderName: 'Marta Silva', isOwn: false },
    { text: 'See you on Friday & Sunday' },
  ]);
  expect(archive.search(['there'], 10)).toMatchObject([{ isOwn: true }]);
  expect(archive.answered()).toEqual([{ name: 'Marta Silva', address: 'marta@fooddays.example', times: 1, lastAt: 1_777_888_800 }]);
  archive.close();
});
