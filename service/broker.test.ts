import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { Broker } from './broker.ts';
import { openStore, prepareWrite } from './store.ts';

it('fails a write that can not be committed, and tells nobody of it', () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-broker-'));
  const store = openStore(directory);
  onTestFinished(() => {
    store.close();
    rmSync(directory, { recursive: true });
  });
  const broker = new Broker(store, () => {});
  const events: string[] = [];
  broker.subscribe(1, ({ seq, objectId }) => events.push(`${seq}: ${objectId}`));
  // Like a full disk, this lets the statement pass and its commit fail.
  store.exec('CREATE TABLE person (id INTEGER PRIMARY KEY)');
  store.exec('CREATE TABLE note (person INTEGER REFERENCES person DEFERRABLE INITIALLY DEFERRED)');
  const write = prepareWrite<[number], unknown>(store, 'INSERT INTO note VALUES (?) RETURNING *');
  expect(() => write(1)).toThrow('FOREIGN KEY');
  const note = () => {
    write(1);
    broker.emit(1, 'todo', 'created', 'lost');
  };
  expect(() => broker.commit(note)).toThrow('FOREIGN KEY');
  broker.commit(() => broker.emit(1, 'todo', 'created', 'kept'));
  expect(events).toEqual(['1: kept']);
});
