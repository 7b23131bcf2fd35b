import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { pdf, slideDeck, type TestFile, wordDocument, workbook } from '../../../tests/support/documents.ts';
import { Accounts } from '../../accounts/accounts.ts';
import { Broker } from '../../broker.ts';
import { openStore, type Store } from '../../store.ts';
import { Files } from '../files.ts';
import type { DocumentOrder } from './order.ts';
import { readDocumentText } from './read.ts';

const threads = vi.hoisted(() => ({ count: 0, fail: false }));

// Only a build has the thread.
vi.mock('../../worker-thread.ts', () => ({
  isOutOfMemory: () => false,
  runThread: (_: string, { path, kind, longest = 0, patienceMs }: DocumentOrder) => {
    threads.count++;
    if (threads.fail) throw new Error('No thread could be started');
    return readDocumentText(kind, readFileSync(path), longest, patienceMs);
  },
}));

let directory: string;
let store: Store;
let files: Files;
let account: number;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-documents-'));
  store = openStore(directory);
  const broker = new Broker(store, () => {});
  account = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email').account;
  files = new Files(join(directory, 'files'), store, broker);
  Object.assign(threads, { count: 0, fail: false });
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

async function add({ name, buffer }: Pick<TestFile, 'name' | 'buffer'>) {
  const fields = { name, type: name.split('.').at(-1) ?? '', source: 'uploads', source_id: '0', tag: '' };
  return files.find(account, await files.add(account, { ...fields, content: buffer }))!;
}

const found = (word: string) => files.texts.search(account, [word], 9).map(({ text }) => text);

it('reads documents of every kind, and lets searches find what they say', async () => {
  const rows = [['Item', 'Sum'], ...Array.from({ length: 600 }, (_, index) => [`Item ${index}`, index])];
  for (const [document, text] of [
    [
      await wordDocument('Plan.docx', 'Harbour', ['The ferry & the bridge.'], 'https://zelu.example'),
      /^# Harbour\n\nThe ferry & the bridge.\n/,
    ],
    [
      workbook('Costs.xlsx', { Costs: rows, People: [['Ana']] }),
      /^# Costs\n\nItem\tSum\nItem 0\t0\n.*\nItem 599\t599\n\n# People\n\nAna$/s,
    ],
    [await slideDeck('Deck.pptx', [['Where we stand', 'Two of three'], ['Next']]), /^# Where we stand\n\nTwo of three\n\n# Next$/],
    [pdf('Offer.pdf', 'The offer is 900 euros'), /^The offer is 900 euros$/],
  ] as const) {
    expect(await files.readText(account, await add(document))).toMatch(text);
  }
  expect(found('599')).toHaveLength(1);
  expect(found('offer')).toEqual(['The offer is 900 euros']);
});

const packed = { locked: Buffer.concat([Buffer.from('d0cf11e0', 'hex'), Buffer.from('EncryptedPackage', 'utf16le')]) };
const LOCK = `/Encrypt<</Filter/Standard/V 1/R 2/P -4/O<${'0'.repeat(64)}>/U<${'0'.repeat(64)}>>>/ID[<00><00>]`;
const offer = pdf('Offer.pdf', 'An offer').buffer;

it.each([
  ['locked', 'Plan.docx', packed.locked],
  ['locked', 'Deck.pptx', packed.locked],
  ['locked', 'Offer.pdf', Buffer.from(String(offer).replace('/Root', `${LOCK}/Root`))],
  ['broken', 'Offer.pdf', Buffer.from('%PDF-1.4 and nothing else')],
  ['broken', 'Plan.docx', Buffer.from('PK and nothing else')],
  ['pictures', 'Scan.pdf', Buffer.from(String(offer).replace('(An offer)', '(        )'))],
])('says that it found a document %s: %s', async (unread, name, buffer) => {
  const file = await add({ name, buffer });
  expect(await files.readText(account, file)).toBeUndefined();
  expect(files.documents.unreadBecause(file)).toBe(unread);
  expect(threads.count).toBe(1);
});

it('never writes a text into a document', async () => {
  const file = await add(pdf('Offer.pdf', 'An offer'));
  expect(await files.rewrite(account, file, 'Another offer')).toBeUndefined();
  expect(Buffer.from(await files.read(account, file))).toEqual(offer);
});

it('reads what was stored earlier, and gives up a document that ends the service each time', async () => {
  threads.fail = true;
  const file = await add(pdf('Offer.pdf', 'An offer'));
  expect(await files.readText(account, file)).toBeUndefined();
  threads.fail = false;
  await files.documents.catchUp();
  expect(found('offer')).toEqual(['An offer']);
  store.prepare('UPDATE document_text SET text = NULL, tries = 3').run();
  await files.documents.catchUp();
  expect(files.documents.unreadBecause(file)).toBe('broken');
});
