import { createReadStream, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ADA_AND_BEN, mailbox, workspaceExport } from '../../tests/support/archives.ts';
import { findApp } from '../connectors/apps.ts';
import { ServiceContext } from '../context.ts';
import { searchMemory } from '../outside-agents/memory.ts';
import { Archive, writeArchive } from './archive.ts';
import { type AppMessage, NoArchive } from './message.ts';
import type { ReadingOrder } from './read-archive.ts';
import { readMailbox } from './read-mailbox.ts';
import { readWorkspace } from './read-workspace.ts';

// Only a build has the worker.
vi.mock('./read-archive.ts', () => ({
  readArchive: ({ from, to, email }: ReadingOrder) => writeArchive(to, readMailbox(createReadStream(from)), email),
}));

let directory: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-correspondence-'));
});
afterEach(() => rmSync(directory, { recursive: true }));

const MARTA = 'Marta Silva <marta@fooddays.example>';
const ADA = 'Ada <ada@example.com>';
const SENT_AT = 1_777_888_800;
const MAILS = mailbox([
  {
    from: MARTA,
    subject: '=?utf-8?Q?Caf=C3=A9?=',
    headers: { 'Delivered-To': 'ada@example.com' },
    text: 'Hello Ada,\r\n\r\n>From here it is easy:\r\nFrom now on, a guest costs 30 euros.',
  },
  {
    ...{ from: ADA, to: MARTA, headers: { 'In-Reply-To': '<1@x>' } },
    text: 'Thank you!\r\n\r\nOn Mon, 4 May 2026 at 10:00, Marta Silva\r\n<marta@fooddays.example> wrote:\r\n> a guest costs 30 euros',
  },
  { from: ADA, to: 'nobody@example.com', headers: { 'In-Reply-To': '<2@x>' }, text: 'Are you there?' },
  {
    ...{ from: MARTA, headers: { 'Content-Type': 'text/html' } },
    text: '<style>p { color: red }</style><p>See you on <b>Friday</b> &amp; Sunday</p>',
  },
  { from: 'bank@example.com', headers: { 'X-Gmail-Labels': 'Spam,Unread' }, text: 'You have won 1,000 euros' },
]);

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
  const [offer, ...others] = await all(readMailbox(pieces(MAILS)));
  const text = 'Hello Ada,\n\nFrom here it is easy:\nFrom now on, a guest costs 30 euros.';
  expect(offer).toMatchObject({ text, sender: 'marta@fooddays.example', senderName: 'Marta Silva', place: 'Café', sentAt: SENT_AT });
  expect(others.map((mail) => mail.text)).toEqual(['Thank you!', 'Are you there?', 'See you on Friday & Sunday']);
  expect(await all(readMailbox(pieces(MAILS, 1)))).toEqual([offer, ...others]);
  for (const other of ['Dear diary', '']) await expect(all(readMailbox(pieces(other)))).rejects.toThrow(NoArchive);
});

it('leaves out each quote with the line that announces it, and is soon done with many of them', async () => {
  const quote = 'On 4 May 2026, Marta wrote:\r\n> the menu\r\n\r\n> the wine';
  const mails = mailbox([
    { from: MARTA, text: `Our plan for 2026:\r\n\r\n${quote}\r\n\r\nIt is fine.` },
    { from: MARTA, text: 'Yes\r\n>\r\n'.repeat(60_000) },
  ]);
  const begun = performance.now();
  const [plan] = await all(readMailbox(pieces(mails, 1_000_000)));
  expect(plan?.text).toBe('Our plan for 2026:\n\nIt is fine.');
  expect(performance.now() - begun).toBeLessThan(5000);
});

it('goes on after a mail that is larger than what is held', async () => {
  const mails = mailbox([
    { from: MARTA, text: `The menu.\r\n${'x'.repeat(5_000_000)}` },
    { from: MARTA, text: 'The wine.' },
  ]);
  const [menu, wine] = await all(readMailbox(pieces(mails, 1_000_000)));
  expect([menu?.text.slice(0, 9), wine?.text]).toEqual(['The menu.', 'The wine.']);
});

it('reads the messages of a workspace as people read them', async () => {
  const path = join(directory, 'export.zip');
  const messages = [
    { type: 'message', user: 'U2', ts: `${SENT_AT}.0001`, text: '<@U1>: 4 &lt; 5, see <https://zelu.example/a|this> in <#C1|general>' },
    { type: 'message', user: 'U2', ts: '1', subtype: 'channel_join', text: '<@U2> has joined' },
    { type: 'message', user: 'U1', ts: '2', parent_user_id: 'U2', text: 'Fine' },
  ];
  writeFileSync(path, await workspaceExport({ 'launch/2026-05-04.json': messages, 'users.json': ADA_AND_BEN }));
  expect(await all(readWorkspace(path))).toEqual([
    {
      ...{ sentAt: SENT_AT, sender: 'ben@example.com', senderName: 'Ben Ito', place: '#launch', answers: [] },
      text: '@Ada Lovelace: 4 < 5, see this in #general',
    },
    {
      ...{ sentAt: 2, sender: 'ada@example.com', senderName: 'Ada Lovelace', place: '#launch', text: 'Fine' },
      answers: [{ name: 'Ben Ito', address: 'ben@example.com' }],
    },
  ]);
  const damaged = await workspaceExport({ 'users.json': ADA_AND_BEN });
  damaged.fill(0xff, 60, 90);
  for (const other of [await workspaceExport({ 'notes.json': [] }), damaged, 'Dear diary']) {
    writeFileSync(path, other);
    await expect(all(readWorkspace(path))).rejects.toThrow(NoArchive);
  }
});

it('refuses an export that says to unpack to more than a gigabyte', async () => {
  const path = join(directory, 'export.zip');
  const zip = await workspaceExport({ 'users.json': ADA_AND_BEN });
  zip.writeUInt32LE(2 ** 30 + 1, zip.indexOf('PK\x01\x02') + 24);
  writeFileSync(path, zip);
  await expect(all(readWorkspace(path))).rejects.toMatchObject({ isTooLarge: true });
});

it('keeps only the beginning of an endless subject, and of an endless name', async () => {
  const path = join(directory, 'archive.db');
  const endless = 'long '.repeat(40_000);
  await writeArchive(path, readMailbox(pieces(mailbox([{ from: `"${endless}" <a@example.com>`, subject: endless, text: 'Hi' }]))), '');
  const archive = new Archive(path);
  const [{ place = '', senderName = '' } = {}] = archive.search(['long'], 1);
  expect([place.length, senderName.length]).toEqual([299, 299]);
  archive.close();
});

it('finds what somebody wrote, and whom the user has answered', async () => {
  const path = join(directory, 'archive.db');
  expect(await writeArchive(path, readMailbox(pieces(MAILS)), 'other@example.com')).toBe(4);
  const archive = new Archive(path);
  expect(archive.search(['fooddays', 'cost'], 10)).toMatchObject([
    { senderName: 'Marta Silva', isOwn: false },
    { text: 'See you on Friday & Sunday' },
  ]);
  expect(archive.search(['there'], 10)).toMatchObject([{ isOwn: true }]);
  expect(archive.newest(1)).toMatchObject([{ text: 'See you on Friday & Sunday' }]);
  expect(archive.answered()).toEqual([{ name: 'Marta Silva', address: 'marta@fooddays.example', times: 1, lastAt: SENT_AT }]);
  archive.close();
});

it('forgets within minutes what the user has chosen, but not allowed', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  const { account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email');
  for (const attempt of ['allowed', 'left alone'])
    await context.correspondence.read({ account, app: 'gmail', attempt, kind: 'mailbox', content: pieces(MAILS) });
  context.correspondence.keep('allowed');
  const files = () => readdirSync(join(directory, 'correspondence', `${account}`)).length;
  expect(files()).toBe(2);
  vi.advanceTimersByTime(10 * 60_000);
  expect([files(), context.correspondence.search(account, ['guest'], 9).length]).toEqual([1, 1]);
  context.close();
  vi.useRealTimers();
});

it('keeps what an app has brought as long as the user has it connected', async () => {
  const start = () => new ServiceContext({ directory, secret: '', origin: '' });
  let context = start();
  const { accounts } = context.identity;
  const [ada = 0, ben = 0] = ['ada', 'ben'].map((name) => accounts.enter({ email: `${name}@example.com` }, 'email').account);
  const read = (account: number, attempt: string) =>
    context.correspondence.read({ account, app: 'gmail', attempt, kind: 'mailbox', content: pieces(MAILS) });
  const files = () =>
    readdirSync(join(directory, 'correspondence'), { recursive: true, encoding: 'utf8' }).filter((name) => name.includes('.db'));
  const found = (account: number) => context.correspondence.search(account, ['guest'], 9).map(({ app }) => app);

  for (const account of [ada, ben]) await read(account, `${account}`);
  expect([found(ada), found(ben)]).toEqual([[], []]);
  context.correspondence.keep(`${ada}`);
  context.correspondence.keep(`${ben}`);
  await read(ada, 'given up');
  await expect(
    context.correspondence.read({ account: ada, app: 'gmail', attempt: '', kind: 'mailbox', content: pieces('No') }),
  ).rejects.toThrow();
  expect([found(ada), found(ben), files().length]).toEqual([['gmail'], ['gmail'], 3]);
  // The user let Zelu read their mails, and nobody else.
  expect(await searchMemory(context, ada, 'guest')).toEqual([]);

  context.close();
  context = start();
  expect([found(ada), found(ben), files().length]).toEqual([['gmail'], ['gmail'], 2]);
  context.connectors.connect(ada, findApp('gmail')!);
  context.connectors.disconnect(ada, findApp('gmail')!);
  expect([found(ada), found(ben)]).toEqual([[], ['gmail']]);
  await expect.poll(files).toHaveLength(1);
  await context.identity.accounts.delete(ben);
  expect(files()).toEqual([]);
  context.close();
});
