import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, it } from 'vitest';
import { ServiceContext } from '../service/context.ts';
import { listFiles } from '../service/files/list.ts';
import { FILE_SORTS, type FileSort } from '../service/files/listed-files.ts';
import { median, report } from './support.ts';

const directory = mkdtempSync(join(tmpdir(), 'zelu-bench-memory-files-'));
const open = () => new ServiceContext({ directory, secret: '', origin: '' });
let context: ServiceContext;
let account: number;

const FILES = 10_000;
const PAGE = 100;
const limit = 50;

beforeAll(() => {
  const first = open();
  account = first.identity.accounts.enter({ email: 'ada@example.com' }, 'email').account;
  const insert = first.store.prepare(
    `INSERT INTO resource (id, account, name, type, size, source, source_id, tag, created_at, updated_at)
     VALUES (?, ?, ?, 'md', 9, 'uploads', '0', '', ?, ?)`,
  );
  first.store.transaction(() => {
    for (let each = 0; each < FILES; each++) insert.run(`file${each}`, account, `Report ${(each * 7919) % FILES}.md`, each, each);
    // They are listed as those that were there before there was a list.
    first.store.exec("DELETE FROM migration WHERE feature = 'lists of old files'");
  })();
  first.close();
  context = open();
}, 60_000);
afterAll(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

function cursorsOf(sort: FileSort): (string | undefined)[] {
  const cursors: (string | undefined)[] = [undefined];
  while (cursors.length < PAGE) cursors.push(listFiles(context, account, { sort, query: '', limit, cursor: cursors.at(-1) }).nextCursor);
  return cursors;
}

it.each(FILE_SORTS)('reads a late page of ten thousand files in the order %s', (sort) => {
  const cursors = cursorsOf(sort);
  const times: { first: number[]; late: number[] } = { first: [], late: [] };
  const time = (cursor: string | undefined) => {
    const start = performance.now();
    listFiles(context, account, { sort, query: '', limit, cursor });
    return performance.now() - start;
  };
  for (let round = 0; round < 200; round++) {
    times.first.push(time(undefined));
    times.late.push(time(cursors.at(-1)));
  }
  const value = median(times.late) / median(times.first);
  report({ name: `page ${PAGE} of ${FILES} files, against the first (${sort})`, value, unit: 'times', most: 1.3 });
});
