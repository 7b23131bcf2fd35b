/*
 * Runs the search against a real service context in a temporary directory, with two accounts of
 * which only the first is given a chat and a file. The one test checks the order of mixed results,
 * the narrowing by scope, a blank query and the separation of accounts.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { ServiceContext } from '../context.ts';
import { followSources } from './follow-sources.ts';
import { searchAll } from './search.ts';

it('names where each thing was found, first what has a page', async () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-search-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  // Registered before anything is added, so the clock, the context and the directory are cleaned
  // up even when an expectation fails.
  onTestFinished(() => {
    vi.useRealTimers();
    context.close();
    rmSync(directory, { recursive: true });
  });
  followSources(context);
  // Only Date is faked, so real timers keep running for the awaited calls.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-28T11:00:00Z') });
  const [ada, grace] = ['ada', 'grace'].map((name) => context.identity.accounts.enter({ email: `${name}@example.com` }, 'email').account);
  const chat = context.chats.create(ada!, { type: 'main_chat', title: 'Travel' });
  context.chats.messages.add(chat, { role: 'user', text: 'We are in Lisbon.' }, true);
  const content = Buffer.from('The hotel in Lisbon is near the river.');
  const file = await context.files.add(ada!, { name: 'Hotel.txt', type: 'txt', source: 'uploads', source_id: '', tag: '', content });
  vi.setSystemTime('2026-12-30T11:00:00Z');
  context.chats.messages.add(chat, { role: 'user', text: 'The caterer in Lisbon is booked.' }, true);

  const found = await searchAll(context, ada!, 'lisbon', ['all']);
  expect(found.map(({ matched_scope, title }) => `${matched_scope} ${title}`)).toEqual([
    'topic Lisbon',
    'file Hotel.txt',
    'event Note',
    'event Note',
  ]);
  expect(found[1]).toMatchObject({ snippet: 'The hotel in Lisbon is near the river.', object_ref: { file_id: file } });
  // The plural "topics" has to match results whose scope is "topic".
  expect(await searchAll(context, ada!, 'lisbon', ['topics'])).toHaveLength(1);
  expect(await searchAll(context, ada!, ' ', ['all'])).toEqual([]);
  // Grace has nothing of her own, so Ada's matches must not appear.
  expect(await searchAll(context, grace!, 'lisbon', ['all'])).toEqual([]);
});
