import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { openStore, type Store } from '../store.ts';
import { Files } from './files.ts';
import { listFiles } from './list.ts';

let directory: string;
let store: Store;
let files: Files;
let ada: number;
let grace: number;

beforeEach(async () => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-list-'));
  store = openStore(directory);
  const accounts = new Accounts(store, Date.now);
  [ada, grace] = ['ada', 'grace'].map((name) => accounts.enter({ email: `${name}@example.com` }, 'email').account) as [number, number];
  files = new Files(join(directory, 'files'), store, new Broker(store, () => {}));
  await add('The budget.md', '# Plans\n\nWe fly to Lisbon in May.\n\nThe office is near the river.');
  await add('Café.txt', 'Open on Sundays.');
  await add('Collected on Lisbon.md', 'All that was said.', ada, 'artifacts');
  await add('Photo.png', Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0));
  await add('Lisbon of another.md', 'Lisbon', grace);
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

const add = (name: string, content: string | Uint8Array, account = ada, source = 'uploads') =>
  files.add(account, { name, type: name.split('.').at(-1) ?? '', source, source_id: '0', tag: '', content: Buffer.from(content) });

const list = (query: string, limit = 9, cursor?: string) => listFiles(store, files, ada, { query, limit, cursor });
const names = (query: string) => list(query).files.map(({ title }) => title);

it.each([
  ['', ['Photo.png', 'Collected on Lisbon.md', 'Café.txt', 'The budget.md']],
  ['river', ['The budget.md']],
  ['lisb', ['Collected on Lisbon.md', 'The budget.md']],
  ['lisbon office', ['The budget.md']],
  ['budget flight', ['The budget.md']],
  ['cafe', ['Café.txt']],
  ['the', ['The budget.md']],
  ['photo "river', []],
])('finds by “%s” what has it in name or text, the newest first', (query, expected) => {
  expect(names(query)).toEqual(expected);
});

it('shows of a text the place that was looked for', () => {
  const summary = (query: string) => list(query).files.at(-1)?.summary;
  expect([summary('river'), summary('budget')]).toEqual(['The office is near the river.', 'Plans We fly to Lisbon in May.']);
});

it('lists everything once, page by page', () => {
  const found: string[] = [];
  let cursor: string | undefined;
  do {
    const page = list('', 1, cursor);
    found.push(...page.files.map(({ title }) => title));
    cursor = page.next_cursor ?? undefined;
  } while (cursor);
  expect(found).toEqual(names(''));
});
