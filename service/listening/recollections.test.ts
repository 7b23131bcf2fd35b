import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { Banners } from '../events/banners.ts';
import { AccountLanguages } from '../i18n/spoken-language.ts';
import { People } from '../people/people.ts';
import { Speakers } from '../people/speakers.ts';
import { Recaps } from '../recaps/recaps.ts';
import { Routines } from '../routines/routines.ts';
import { openStore, type Store } from '../store.ts';
import { Timelines } from '../timeline/timelines.ts';
import { Todos } from '../todos/todos.ts';
import { Contributions } from './contributions.ts';
import { Recollections } from './recollections.ts';
import { ListeningSessions, type Session } from './sessions.ts';
import { Transcripts } from './transcripts.ts';

let directory: string;
let store: Store;
let account: number;
let chats: Chats;
let todos: Todos;
let transcripts: Transcripts;
let timelines: Timelines;
let sessions: ListeningSessions;
let session: Session;
let isQuick: boolean;
let pace: number;
let contributions: Contributions;
let recollections: Recollections;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-recollections-'));
  store = openStore(directory);
  const broker = new Broker(store, () => {});
  const accounts = new Accounts(store);
  ({ account } = accounts.enter({ email: 'ada@example.com' }, 'email'));
  chats = new Chats(store, broker);
  todos = new Todos(store, broker, new Banners(broker, accounts), new AccountLanguages(store));
  timelines = new Timelines(store, broker);
  transcripts = new Transcripts(store, () => false);
  sessions = new ListeningSessions(store, broker, chats, timelines);
  [isQuick, pace] = [false, 0];
  contributions = new Contributions(() => pace);
  const routines = new Routines(store, broker, chats);
  // Every account has it from the start.
  routines.forTodos(account);
  const people = new People(store, () => 'Ada');
  const speakers = new Speakers({ store, broker, people, transcripts, recaps: new Recaps(store, broker, timelines) });
  recollections = new Recollections({
    ...{ todos, routines, chats, listenings: sessions, transcripts, speakers, timelines, contributions },
    efforts: { isQuick: () => isQuick },
  });
  session = begin('Today');
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

function begin(title: string): Session {
  const device = { id: 'd', type: 'desktop', name: 'd' };
  return sessions.begin({ account, run: title, device, title, proactiveVariant: '', meetingOccurrenceId: '' });
}

const speech = (words: string) => [{ words, startMs: 0, endMs: 1, source: 'microphone' as const }];
const hear = (words: string) => recollections.hear(session, speech(words));
/** On a slow machine, some are named a moment later. */
const named = () => timelines.rows(session).map(({ detail }) => (detail?.$case === 'listeningMessage' ? detail.listeningMessage.text : ''));

/** An earlier session in which that was said. */
function recall(title: string, words: string, reply = ''): void {
  sessions.close(session);
  const earlier = begin(title);
  transcripts.add(earlier, speech(words));
  if (reply) transcripts.add(earlier, [{ words: reply, startMs: 2, endMs: 3, source: 'systemAudio' }]);
  sessions.close(earlier);
  session = begin(`After ${title}`);
}

it('names an open to-do once when its words are said', async () => {
  todos.create(account, { content: 'Call the plumber about the kitchen sink' });
  const done = todos.create(account, { content: 'Paint the kitchen sink' });
  todos.update(account, done.id_str, { completed: 1 });
  hear('the kitchen is a mess');
  expect(named()).toEqual([]);
  hear('did anybody reach the plumber about that sink');
  hear('the plumber and the kitchen sink again');
  await expect.poll(named).toEqual([expect.stringMatching(/^> <quote>Call the plumber about the kitchen sink<\/quote> {2}\n> \[To-dos\]/)]);
});

it.each([
  ['other words for things', 'customers leave the shop before they pay', 'Pay the rent and buy a present for Tom.'],
  ['prices', 'it should not cost more than four hundred dollars', 'The tent costs two hundred dollars.'],
  ['everyday words', 'i really think we should talk about this next week with people', 'People think we should talk next week.'],
  ['a single word', 'so lisbon it is', 'The flight to Lisbon leaves at 9:40.'],
])('names nothing for %s', (_, said, note) => {
  chats.messages.add(chats.create(account, { type: 'main_chat', title: 'Travel' }), { role: 'user', text: note }, true);
  hear(said);
  expect(named()).toEqual([]);
});

it('looks at everything when thorough, and at to-dos and this session when quick', async () => {
  const say = (chat: number, text: string) => chats.messages.add(chats.find(account, chat)!, { role: 'user', text }, true);
  recall('Planning', 'the harbour festival needs a permit', 'so we write to the town hall');
  say(chats.create(account, { type: 'main_chat', title: 'Travel' }).id, 'Nice. The festival tickets are in the drawer.');
  say(session.chat, 'The caterer wants a deposit.');
  const all = ['the caterer and the deposit', 'where are the festival tickets', 'who gets the harbour permit'];
  isQuick = true;
  all.forEach(hear);
  await expect.poll(named).toEqual([expect.stringContaining('The caterer wants a deposit.')]);
  isQuick = false;
  all.forEach(hear);
  await expect
    .poll(() => named().slice(1))
    .toEqual([
      expect.stringMatching(/<quote>The festival tickets.*\n> You, in “Travel”, /s),
      expect.stringMatching(/<quote>The harbour festival.*\n> You \[Planning\]/s),
    ]);
});

it('takes what comes up in every session for nothing special', () => {
  for (const title of ['a', 'b', 'c', 'd']) recall(title, 'the sprint board first');
  hear('the sprint board please');
  expect(named()).toEqual([]);
});

it('leaves out what was done while it waited for its turn', async () => {
  todos.create(account, { content: 'Order new curtains' });
  const waiting = todos.create(account, { content: 'Repair the bicycle brakes' });
  pace = 45;
  hear('order the curtains');
  hear('the bicycle has no brakes');
  await expect.poll(named).toHaveLength(1);
  todos.update(account, waiting.id_str, { completed: 1 });
  pace = 0;
  contributions.review(account);
  expect(named()).toHaveLength(1);
});
