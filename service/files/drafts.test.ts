import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { openStore, type Store } from '../store.ts';
import { Drafts } from './drafts.ts';
import { Files } from './files.ts';

let directory: string;
let store: Store;
let broker: Broker;
let files: Files;
let drafts: Drafts;
let ada: number;
let grace: number;
let id: string;

const fields = { name: 'Plan.md', type: 'md', source: 'uploads', source_id: '0', tag: '' };

beforeEach(async () => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-drafts-'));
  store = openStore(directory);
  broker = new Broker(store, () => {});
  const accounts = new Accounts(store, Date.now);
  [ada, grace] = ['ada', 'grace'].map((name) => accounts.enter({ email: `${name}@example.com` }, 'email').account) as [number, number];
  files = new Files(join(directory, 'files'), store, broker);
  drafts = new Drafts({ files, store, broker });
  id = await files.add(ada, { ...fields, content: Buffer.from('the harbour') });
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

const shown = async () => {
  const file = files.find(ada, id);
  return file && String(await files.read(ada, file));
};
const finds = (word: string) => files.texts.search(ada, [word], 9).length > 0;
const save = async (text: string) => {
  await drafts.write(ada, id, text);
  return drafts.commit(ada, id);
};

it('shows a draft to nobody before it is committed, and goes back to what was there', async () => {
  const told: unknown[] = [];
  broker.subscribe(ada, ({ module, case: $case }) => told.push(`${module} ${$case}`));
  expect(await drafts.start(ada, id)).toMatchObject({ base_version: 1, turns: 0 });
  await drafts.write(ada, id, 'the light');
  expect(await shown()).toBe('the harbour');
  expect(await save('the lighthouse')).toMatchObject({ turns: 2, file: { version: 2, latest_version: 2, size: 14 } });
  expect([await shown(), finds('lighthouse'), finds('harbour')]).toEqual(['the lighthouse', true, false]);
  expect(told).toEqual([
    'editor draftStarted',
    'editor draftChanged',
    'editor draftChanged',
    'editor versionCreated',
    'resource updated',
    'editor versionActivated',
  ]);

  expect(await files.activate(ada, id, 1)).toMatchObject({ previous: 2, file: { version: 1, latest_version: 2, size: 11 } });
  expect([await shown(), finds('lighthouse'), finds('harbour')]).toEqual(['the harbour', false, true]);
  expect(await files.activate(ada, id, 3)).toBeUndefined();

  expect(await save('the pier')).toMatchObject({ file: { version: 3, latest_version: 3 } });
  expect(files.versions(id).map(({ version, cause, turns, size }) => [version, cause, turns, size])).toEqual([
    [3, 'user_edit', 1, 8],
    [2, 'user_edit', 2, 14],
    [1, 'initial', 0, 11],
  ]);
  expect(files.versions(id, 1)).toHaveLength(1);
});

it('keeps the texts of two who write in one file', async () => {
  await drafts.start(ada, id);
  await drafts.start(ada, id);
  await save('hers');
  const saved = await save('his');
  expect(saved?.file.version).toBe(3);
  const texts = [2, 3].map((version) => files.read(ada, { ...files.find(ada, id)!, version }).then(String));
  expect(await Promise.all(texts)).toEqual(['hers', 'his']);
});

it('commits an untouched draft as it was opened, and one that was discarded not at all', async () => {
  await drafts.start(ada, id, '7');
  await save('newer');
  await drafts.start(ada, id, '7');
  await files.activate(ada, id, 1);
  expect(await drafts.commit(ada, id)).toMatchObject({ turns: 0, file: { version: 3 } });
  expect([await shown(), files.versions(id)[0]]).toEqual(['newer', expect.objectContaining({ cause: 'accepted_from_draft', chat: '7' })]);
  await drafts.write(ada, id, 'a mistake');
  expect([await drafts.discard(ada, id), await drafts.discard(ada, id), await drafts.commit(ada, id)]).toEqual([true, false, undefined]);
});

it('leaves nothing of a deleted file, and lets nobody else touch one', async () => {
  await save('one');
  await drafts.write(ada, id, 'two');
  expect([await drafts.start(grace, id), await drafts.write(grace, id, ''), await drafts.discard(grace, id)]).toEqual([
    undefined,
    undefined,
    false,
  ]);
  expect([await drafts.commit(grace, id), await files.activate(grace, id, 1), files.delete(grace, id)]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  const saving = save('three');
  expect(files.delete(ada, id)).toMatchObject({ id, version: 2 });
  expect(await saving).toBeUndefined();
  expect([drafts.find(ada, id), files.versions(id), finds('one')]).toEqual([undefined, [], false]);
  await expect.poll(() => readdirSync(join(directory, 'files', String(ada)))).toEqual([]);
});
