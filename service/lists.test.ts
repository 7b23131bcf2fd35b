import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { TodoStage } from '../common/server/api/tasks.ts';
import { Broker } from './broker.ts';
import { openStore, prepareWrite, type Store } from './store.ts';
import { Todos } from './todos.ts';

let directory: string;
let store: Store;
let broker: Broker;
let events: string[];

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-lists-'));
  store = openStore(directory);
  broker = new Broker(store, () => {});
  events = [];
  broker.subscribe(1, ({ module, case: $case, objectId }) => events.push(`${module} ${objectId} ${$case}`));
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

it('keeps each account’s to-dos by their deadline, and tells every change', () => {
  const todos = new Todos(store, broker);
  const add = (account: number, content: string, deadline_at: number | null = null) =>
    todos.create(account, { content, deadline_at, type: 'complete', flagged: 0, recurrence: '', stage: 'formal' });
  add(1, 'some day');
  add(1, 'late', 1000);
  add(2, 'of another account');
  expect(todos.list(1, { limit: 10, offset: 0 })).toMatchObject([
    { id_str: '2', content: 'late', overdue: true, deadline_at: 1000 },
    { id_str: '1', content: 'some day', overdue: false, deadline_at: null },
  ]);
  expect(todos.update(1, '2', { completed: 1 })).toMatchObject({ completed: true, overdue: false, content: 'late' });
  todos.update(1, '2', { content: 'done' });
  todos.delete(1, '1');
  expect(() => todos.update(1, '3', { completed: 1 })).toThrow('there is no such to-do');
  expect(() => todos.delete(2, '2')).toThrow('there is no such to-do');
  expect(events).toEqual(['todo 1 created', 'todo 2 created', 'todo 2 completed', 'todo 2 updated', 'todo 1 deleted']);
});

it('makes a suggestion the user’s own once, and lists the to-dos of one stage', () => {
  const todos = new Todos(store, broker);
  const add = (content: string, stage: TodoStage) =>
    todos.create(1, { content, stage, deadline_at: null, type: 'complete', flagged: 0, recurrence: '' });
  add('proposed', 'suggestion');
  add('taken over', 'suggestion');
  add('own', 'formal');
  expect(todos.promote(1, '2')).toEqual(todos.find(1, '2'));
  expect(todos.promote(1, '2')).toMatchObject({ stage: 'formal', content: 'taken over' });
  const contents = (stage?: TodoStage) => todos.list(1, { limit: 10, offset: 0, order: 'created', stage }).map(({ content }) => content);
  expect([contents('suggestion'), contents('formal'), contents()]).toEqual([
    ['proposed'],
    ['own', 'taken over'],
    ['own', 'taken over', 'proposed'],
  ]);
  expect(events.slice(3)).toEqual(['todo 2 updated']);
});

it('fails a write that can not be committed, and tells nobody of it', () => {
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
  broker.subscribe(1, ({ seq }) => events.push(`number ${seq}`));
  broker.commit(() => broker.emit(1, 'todo', 'created', 'kept'));
  expect(events).toEqual(['todo kept created', 'number 1']);
});
