import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Broker } from '../broker.ts';
import { Dictionary } from '../dictionary/dictionary.ts';
import { openStore, type Store } from '../store.ts';
import { pronounce } from './pronunciations.ts';
import { Vocabularies } from './vocabularies.ts';

/** A program is asked how words sound. */
const SLOW = { timeout: 15_000 };

let directory: string;
let store: Store;
let dictionary: Dictionary;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-vocabularies-'));
  store = openStore(directory);
  dictionary = new Dictionary(store, new Broker(store, () => {}));
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

const stored = () => store.prepare('SELECT word FROM pronunciation ORDER BY word').pluck().all();

it('learns how the terms of an account sound, once, and forgets those that go', async () => {
  const ask = vi.fn(pronounce);
  const vocabularies = new Vocabularies(store, dictionary, ask);
  const changed = vi.fn();
  vocabularies.onChange(changed);
  const { id } = dictionary.save(1, { term: 'Zorinth contract' });
  dictionary.save(1, { term: '東京' });
  await vi.waitFor(() => expect(changed).toHaveBeenCalledExactlyOnceWith(1), SLOW);
  expect(vocabularies.of(1).words).toEqual([
    { word: 'zorinth', phones: 'Z AO R IH N TH' },
    { word: 'contract', phones: 'K AA N T R AE K T' },
  ]);
  expect(vocabularies.of(2).words).toEqual([]);
  const calls = ask.mock.calls.length;
  dictionary.delete(1, [id]);
  await vi.waitFor(() => expect(changed).toHaveBeenCalledTimes(2), SLOW);
  expect([ask.mock.calls.length, stored()]).toEqual([calls, ['東京']]);
});

it('knows the terms later where nothing says yet how they sound', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const ask = vi.fn(async (): ReturnType<typeof pronounce> => {
    throw new Error('spawn flite ENOENT');
  });
  const vocabularies = new Vocabularies(store, dictionary, ask);
  const changed = vi.fn((account: number) => void vocabularies.of(account));
  vocabularies.onChange(changed);
  dictionary.save(1, { term: 'Zorinth' });
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2));
  expect(changed).toHaveBeenCalledTimes(1);
  ask.mockImplementation(async () => [{ word: 'zorinth', phones: 'Z AO' }]);
  await vi.waitFor(() => expect(vocabularies.of(1).words).toHaveLength(1));
  expect(changed).toHaveBeenCalledTimes(2);
});
