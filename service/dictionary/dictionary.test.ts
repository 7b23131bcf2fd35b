import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { Broker } from '../broker.ts';
import { openStore, type Store } from '../store.ts';
import { Dictionary } from './dictionary.ts';

let directory: string;
let store: Store;
let dictionary: Dictionary;
let broker: Broker;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-dictionary-'));
  store = openStore(directory);
  broker = new Broker(store, (failure) => {
    throw failure;
  });
  dictionary = new Dictionary(store, broker);
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

const terms = (query = '') => dictionary.list(1, { query }).items.map(({ term }) => term);
const importText = (csv: string) => dictionary.import(1, new TextEncoder().encode(csv));
const rows = (count: number, prefix = 'Term ') => Array.from({ length: count }, (_, row) => `${prefix}${row}`).join('\n');

it('holds each term once for an account, and edits it in its place', () => {
  const zelu = dictionary.save(1, { term: ' Zelu ' });
  expect(dictionary.save(1, { term: 'Zelu' })).toEqual(zelu);
  expect(dictionary.save(2, { term: 'Zelu' }).id).not.toBe(zelu.id);
  const cafe = dictionary.save(1, { term: 'Cafe\u0301  Lisboa' });
  expect(dictionary.save(1, { term: 'Caf\u00e9 Lisboa' })).toEqual(cafe);
  expect(() => dictionary.save(1, { id: cafe.id, term: 'Zelu' })).toThrow('“Zelu” is in the dictionary already.');
  expect(dictionary.save(1, { id: cafe.id, term: 'Cafe Lisboa' })).toMatchObject({ id: cafe.id, term: 'Cafe Lisboa' });
  expect(() => dictionary.save(2, { id: cafe.id, term: 'Porto' })).toThrow('This term is no longer in the dictionary.');
  expect(dictionary.delete(2, [zelu.id])).toEqual({ deleted: 0 });
  expect([terms(), terms('LISBOA'), terms('x'.repeat(200))]).toEqual([['Cafe Lisboa', 'Zelu'], ['Cafe Lisboa'], []]);
  expect(dictionary.delete(1, [zelu.id, zelu.id, 99])).toEqual({ deleted: 1 });
  expect(dictionary.list(1, { source: 2 })).toMatchObject({
    items: [],
    counts: { all: 1, manual: 1, auto: 0 },
    quota: { used_entries: 1, used_chars: 11 },
  });
});

it.each([
  ['a heading and a byte-order mark', '\uFEFFterm\r\nOkafor\r\n', ['Okafor'], [1, 0, 0]],
  ['neither, and no last line break', 'Okafor\nPrata', ['Prata', 'Okafor'], [2, 0, 0]],
  ['cells in quotes', '"Smith, John"\r"The ""Hub"""\n"two\nlines"', ['two lines', 'The "Hub"', 'Smith, John'], [3, 0, 0]],
  ['rows that say nothing new', 'Okafor\n\n  \nZelu\n"Okafor"\n""', ['Okafor'], [1, 2, 3]],
  ['no rows', '', [], [0, 0, 0]],
])('imports a file with %s', (_, csv, added, counts) => {
  dictionary.save(1, { term: 'Zelu' });
  expect(Object.values(importText(csv))).toEqual(counts);
  expect(terms()).toEqual([...added, 'Zelu']);
});

it.each([
  ['too many terms', () => importText(rows(1001)), 'The file must have 1,000 terms or fewer.'],
  ['two columns', () => importText('Okafor\nSmith, John'), 'A row has more than one column, or a quotation mark too many: “Smith, John”'],
  ['a quotation mark that never ends', () => importText('Okafor\n"Smith'), '“"Smith”'],
  ['a term that is too long', () => importText(`Okafor\n${'x'.repeat(129)}`), 'Terms are capped at 128 characters.'],
  ['another encoding', () => dictionary.import(1, Uint8Array.from([0x4f, 0xe9])), 'The file must be text in UTF-8.'],
  ['too many bytes', () => dictionary.import(1, new Uint8Array(1024 * 1024 + 1)), 'The file must be 1 MB or smaller.'],
])('refuses a file with %s, and stores nothing of it', (_, act, message) => {
  expect(act).toThrow(message);
  expect(terms()).toEqual([]);
});

it('takes what fits, and refuses as a whole what would pass a limit', () => {
  for (const part of [1, 2, 3, 4]) importText(rows(1000, `${part}.`));
  importText(rows(999, '5.'));
  expect(() => importText('one\nmore')).toThrow('There is no more room in the dictionary.');
  expect(dictionary.save(1, { term: 'one' }).term).toBe('one');
  expect(() => dictionary.save(1, { term: 'more' })).toThrow('There is no more room in the dictionary.');
  expect(dictionary.save(1, { term: 'one' }).term).toBe('one');
  dictionary.import(2, new TextEncoder().encode(rows(900, 'x'.repeat(108))));
  expect(() => dictionary.import(2, new TextEncoder().encode(rows(90, 'y'.repeat(108))))).toThrow('There is no more room');
  expect(dictionary.list(2, {}).quota).toMatchObject({ used_entries: 900, max_entries: 5000, max_chars: 100_000 });
});

it('tells whose terms have changed, once that is stored', () => {
  const told: [account: number, terms: string[]][] = [];
  dictionary.onChange((account) => told.push([account, dictionary.terms(account)]));
  const { id } = dictionary.save(1, { term: 'Zelu' });
  dictionary.save(1, { term: 'Zelu' });
  importText('Zelu');
  dictionary.delete(1, [99]);
  expect(() =>
    broker.commit(() => {
      dictionary.save(2, { term: 'Okafor' });
      throw new Error('Undone');
    }),
  ).toThrow('Undone');
  expect([told, dictionary.revision(1), dictionary.revision(2)]).toEqual([[[1, ['Zelu']]], 1, 0]);
  dictionary.delete(1, [id]);
  expect([told.at(-1), dictionary.revision(1)]).toEqual([[1, []], 2]);
});
