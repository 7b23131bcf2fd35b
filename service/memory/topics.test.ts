import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Chat } from '../chat/chats.ts';
import { ServiceContext } from '../context.ts';
import { followSources } from './follow-sources.ts';
import { TopicAnswers } from './topic-answers.ts';

let directory: string;
let context: ServiceContext;
let account: number;
let chat: Chat;
let events: string[];

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-28T11:00:00Z') });
  directory = mkdtempSync(join(tmpdir(), 'zelu-topics-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  followSources(context);
  account = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email').account;
  chat = context.chats.create(account, { type: 'main_chat', title: 'Travel' });
  events = [];
  context.broker.subscribe(account, ({ module, objectId, payload }) => {
    if (module === 'topic') events.push(`${objectId} ${(payload as { kind: string }).kind}`);
  });
});
afterEach(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

const nextDay = () => vi.setSystemTime(Date.now() + 24 * 3600_000);
const tell = (text: string) => context.chats.messages.add(chat, { role: 'user', text }, true);
const upload = (name: string, text: string, source = 'uploads') =>
  context.files.add(account, { name, type: 'txt', source, source_id: '', tag: '', content: Buffer.from(text) });
function meet(title: string, words: string): number {
  const session = context.listenings.addEnded(account, title, Math.floor(Date.now() / 1000), 60);
  context.transcripts.add(session, [{ words, startMs: 0, endMs: 9000, source: 'microphone' }]);
  context.recaps.change(
    context.recaps.begin(session, { id: '', kind: 'session_full', started_at: session.started_at, end_at: session.end_at }),
    {
      status: 'ready',
    },
  );
  return session.chat;
}
const titles = () => context.topics.list(account, 10).map(({ title }) => title);
const only = () => context.topics.list(account, 2)[0]!;

/** What makes a topic of Lisbon. */
function beginLisbon(): void {
  meet('Launch', 'we will open the shop in lisbon');
  nextDay();
  meet('Follow-up', 'the people in lisbon are ready for us');
  tell('The caterer in Lisbon is booked.');
}

it.each<[string, readonly string[], string[]]>([
  ['a word that comes back', ['We are in Lisbon.', 'I like it in Lisbon.', 'The hotel in Lisbon is good.'], ['Lisbon']],
  ['what is said twice', ['We are in Lisbon.', 'I like it in Lisbon.'], []],
  ['what everybody says', ['I need to call.', 'We want a call.', 'They need that and want to call.'], []],
  [
    'days, months and people',
    ['Priya is here on Monday in March.', 'Anna and Priya come in March on Monday.', 'I saw Anna and Priya on Monday in March.'],
    [],
  ],
  ['German', ['Die Druckerei war in der Stadt.', 'Was hat die Druckerei gesagt?', 'Am Montag hat die Druckerei das Papier.'], []],
  ['Dutch', ['Het contract is er, we gaan morgen.', 'Ik was in de stad en had het contract.', 'Het contract was heel goed.'], []],
  ['Italian', ['Il contratto me lo manda lei.', 'Ho il contratto in ufficio.', 'Il contratto non me lo ha mandato, no.'], []],
  ['German with names', ['Ich bin in Lissabon und Porto.', 'Morgen Lissabon und Porto.', 'Das Hotel Lissabon und Porto ist gut.'], []],
  ['whom no list of names has', ['Beata is back, she called.', 'I had tea with Beata.', 'Beata’s sister is here.'], []],
  ['their grandmother abroad', ['Nonna is back with her stick.', 'I had tea with Nonna.', 'Nonna’s knee hurts.'], ['Nonna']],
  ['their mother', ['Mum is back, she called.', 'I had tea with Mum.', 'Mum’s sister is here.'], ['Mum']],
  [
    'what is only on the way',
    ['The clock in the kitchen stopped.', 'There is soup in the kitchen.', 'My sofa and the kitchen are new.'],
    [],
  ],
  ['where they live', ['The kitchen tap drips.', 'The kitchen smells of fish.', 'Kitchen light is broken.'], []],
  [
    'what is done there',
    ['The kitchen renovation starts soon.', 'The kitchen renovation is over budget.', 'The builder likes our kitchen renovation.'],
    ['Kitchen renovation'],
  ],
  [
    'what common words name together',
    ['the school play is in may', 'callum is a tree in the school play', 'school play tickets are free'],
    ['School play'],
  ],
  ['parties', ['the garden party was nice', 'the office party is on', 'that was a great party'], []],
  ['whose things they speak of', ['ediths ladder is here', 'i have ediths post', 'ediths cat was sick'], []],
  ['a neighbour', ['Okri is in with his brush.', 'The wall is Okri’s idea.', 'Okri came to the gate with her own soup.'], []],
  ['the mother of others', ['Dev’s mum is back.', 'Anna’s mum has a hat.', 'I like Dev’s mum.'], []],
  ['what only sounds alike', ['The van is at the garage.', 'The vane on the roof is stuck.', 'I like the new van.'], []],
  ['what they write down', ['notes from the visit are here', 'my notes are long', 'notes on soil'], []],
  ['what they have pasted', Array(3).fill('What do I say?\n\nFrom: Tom <tom@example.com>\nTo: Ada\n\nWe are in Lisbon.'), []],
  ['whose hip hurts', ['Mums hip is bad.', 'Mums hip hurts again.', 'The doctor looked at mums hip.'], ['Mum']],
  [
    'what they only think of calling something',
    [
      'Maybe I rename the shop Linden Lamps.',
      'Ida laughed at Linden Lamps.',
      'That lamp is broken.',
      'A lamp fell down.',
      'The lamp is fixed.',
    ],
    ['Lamp'],
  ],
  [
    'the name that they have settled on',
    ['Maybe I rename the shop Linden Lamps.', 'The shop is called Linden Lamps now.', 'Linden Lamps has a door.', 'Linden Lamps is open.'],
    ['Linden Lamps'],
  ],
  ['whom they ask and tell', ['Ask Gethin about the bread.', 'Tell Gethin we are late.', 'Write to Gethin about us.'], []],
  ['how they write', ['Dont call them.', 'They dont want that.', 'We dont need it, dont go.'], []],
  ['where they go', ['We are at Harborne now.', 'The door at Harborne is open.', 'Is it late in Harborne?'], ['Harborne']],
  ['what it costs', ['It is ten euros.', 'That was fifty euros.', 'We have nine euros.'], []],
])('makes of %s the right topics', (_, notes, expected) => {
  context.people.add(account, 'Priya Shah');
  for (const note of notes) {
    tell(note);
    nextDay();
  }
  expect(titles()).toEqual(expected);
});

it('counts what the user asks and orders, until that is to be forgotten', () => {
  const ask = (text: string) => context.chats.messages.add(chat, { role: 'user', text });
  ask('Can I move the fence without asking?');
  nextDay();
  const order = ask('Remind me to measure the fence.');
  tell('The fence is 14 metres long.');
  expect(titles()).toEqual(['Fence']);
  expect(only().sources).toBe(3);
  context.chats.messages.forget(account, order.id);
  expect(only().sources).toBe(2);
});

it('makes no topic of what comes up on one day alone', () => {
  for (const note of ['We are in Lisbon.', 'I like it in Lisbon.', 'The hotel in Lisbon is good.']) tell(note);
  expect(titles()).toEqual([]);
  nextDay();
  tell('I am still in Lisbon.');
  expect(titles()).toEqual(['Lisbon']);
});

it('makes no topic of what comes up once in a while', () => {
  for (const note of ['We are in Lisbon.', 'I like it in Lisbon.', 'The hotel in Lisbon is good.']) {
    tell(note);
    vi.setSystemTime(Date.now() + 20 * 24 * 3600_000);
  }
  expect(titles()).toEqual([]);
});

it('knows what a meeting is about by what it is called', () => {
  const talk = `${'we need to say that again and then they want to know it '.repeat(8)} the bakery is closed`;
  for (const title of ['Bakery', 'Tuesday', 'Bakery plans', 'Thursday']) {
    meet(title, talk);
    nextDay();
  }
  expect(titles()).toEqual([]);
  meet('The bakery', talk);
  expect(titles()).toEqual(['Bakery']);
});

it('quotes each source with a link to it, the newest first', async () => {
  const first = meet('Launch', 'we will open the shop in lisbon');
  nextDay();
  const file = await upload('Hotels.txt', 'Breakfast is at eight.\n\nOur hotel in Lisbon is near the river.');
  tell('The caterer in Lisbon is booked.');
  const { summary, header } = new TopicAnswers(context).detail(only(), 'summary', { limit: 20 });
  expect(header).toMatchObject({ title: 'Lisbon', summary: 'The caterer in Lisbon is booked.', source_count: 3, is_new: true });
  expect(summary?.recent_update).toMatchObject({ title: 'Travel', summary: 'The caterer in Lisbon is booked.' });
  expect(summary?.progress_recap.items.map(({ title, summary }) => [title, summary])).toEqual([
    ['Travel', '“The caterer in Lisbon is booked.”'],
    ['Hotels.txt', `“Our hotel in Lisbon is near the river.”\n\n[File](zelu://resource?id=${file}&title=Hotels.txt)`],
    ['Launch', `“We will open the shop in Lisbon.”\n\n[Recap](zelu://listening/recap?listening_chat_id=${first})`],
  ]);
});

it('tells only what can still be understood, and leads to all meetings and files', () => {
  beginLisbon();
  nextDay();
  for (const text of ['And what about Lisbon?', 'Back from Lisbon, tired.']) tell(text);
  const last = meet('Review', 'so how is it in lisbon today');
  const { header, summary } = new TopicAnswers(context).detail(only(), 'summary', { limit: 20 });
  expect(header).toMatchObject({ summary: 'The caterer in Lisbon is booked.', source_count: 6 });
  expect(summary?.recent_update.summary).toBe('The caterer in Lisbon is booked.');
  expect(summary?.progress_recap.items.map(({ title }) => title)).toEqual(['Review', 'Travel', 'Follow-up', 'Launch']);
  expect(summary?.progress_recap.items[0]?.summary).toBe(`[Recap](zelu://listening/recap?listening_chat_id=${last})`);
});

it('tells of no trouble that is over, and of nothing that was only open then', () => {
  for (const text of ['Kiln cracked with forty mugs inside', 'The kiln is in the shed, and we still have no key']) {
    tell(text);
    nextDay();
  }
  const summaries = () => new TopicAnswers(context).detail(only(), 'summary', { limit: 9 }).summary?.progress_recap.items;
  tell('kiln works!! now the gate squeaks');
  expect(summaries()?.map(({ summary }) => summary)).toEqual(['“kiln works!!”', '“The kiln is in the shed”']);
});

it('takes the relatives of others for nobody whom the user speaks of', async () => {
  for (const text of ['Mum’s garden is lovely', 'Mum has a new hat', 'Mum is back']) {
    tell(text);
    nextDay();
  }
  await upload('For the nurses.txt', 'My mum is allergic to latex.');
  meet('Mum and the stairs', 'my mum has a stick');
  expect([titles(), only().sources]).toEqual([['Mum'], 3]);
});

it('quotes a web address so that no link takes the closing mark along', () => {
  beginLisbon();
  tell('The hotel in Lisbon is at https://hotel.example/lisbon.');
  const { summary } = new TopicAnswers(context).detail(only(), 'summary', { limit: 1 });
  expect(summary?.progress_recap.items[0]?.summary).toBe('“<quote>The hotel in Lisbon is at https://hotel.example/lisbon.</quote>”');
});

it('has the questions that a routine has kept in its meetings', () => {
  beginLisbon();
  const { listenings, routines, topics } = context;
  const [, second] = topics.moments(only(), 'told', 9);
  const session = listenings.find(account, { chatId: second!.ref })!;
  const ask = (words: string) => routines.outputs.add(session, '1', 'question', { words, startMs: 0, endMs: 900, source: 'microphone' });
  ask('who has the key');
  routines.outputs.change(ask('when do we open'), { state: 'withdrawn' });
  expect(topics.openQuestions(only())).toEqual(['Who has the key?']);
});

it('pages through what belongs to a topic', () => {
  beginLisbon();
  const answers = new TopicAnswers(context);
  const first = answers.detail(only(), 'summary', { limit: 2 }).summary!.progress_recap;
  const second = answers.detail(only(), 'summary', { limit: 2, cursor: first.next_cursor! }).summary!.progress_recap;
  expect([...first.items, ...second.items].map(({ title }) => title)).toEqual(['Travel', 'Follow-up', 'Launch']);
  expect(second.next_cursor).toBeNull();
});

it('has the tasks and files of a topic, and makes none of what Zelu has written itself', async () => {
  for (const source of ['artifacts', 'routines', 'routines']) {
    await upload('Porto.md', 'All that there is about Porto', source);
    nextDay();
  }
  expect(titles()).toEqual([]);
  beginLisbon();
  const task = context.tasks.suggest(account, { chat: chat.id, routine: '', subject: 'Lisbon', time_zone: 'UTC' });
  await upload('Lisbon.md', '# Lisbon\n\nThis is all about Lisbon.', 'artifacts');
  const answers = new TopicAnswers(context);
  expect(answers.detail(only(), 'task', { limit: 20 })).toMatchObject({
    header: { summary: 'The caterer in Lisbon is booked.' },
    tabs: [{ key: 'summary' }, { key: 'task', count: 1 }, { key: 'files', count: 1 }],
    tasks: { items: [{ task_id: String(task.id), title: 'Collect everything about Lisbon', status: 'suggested' }] },
  });
  expect(answers.detail(only(), 'files', { limit: 20 }).files?.items).toMatchObject([{ title: 'Lisbon.md' }]);
  context.tasks.delete(account, String(task.id));
  expect(only()).toMatchObject({ tasks: 0, sources: 3 });
});

it('has of a word that joined it only what holds another one, too, until that word is a topic itself', () => {
  const tellDaily = (...texts: readonly string[]) => {
    for (const text of texts) {
      tell(text);
      nextDay();
    }
  };
  tellDaily(
    'The caterer in Lisbon has a menu.',
    'We like the menu of the caterer in Lisbon.',
    'Lisbon is beautiful.',
    'The caterer in Lisbon wrote a menu.',
  );
  tell('The caterer sent the new menu.');
  tell('My neighbour is a caterer.');
  expect([titles(), only().sources]).toEqual([['Lisbon'], 5]);
  expect(context.topics.named(account, ['caterer'])).toBeUndefined();
  tellDaily('The caterer has called.', 'My caterer is ill.', 'The other caterer costs more.');
  expect(context.topics.named(account, ['caterer'])?.title).toBe('Caterer');
});

it('writes a name as the user does, wherever it was heard first', () => {
  beginLisbon();
  meet('Porto', 'we met in porto');
  nextDay();
  for (const _ of [1, 2]) meet('More', 'that was in porto');
  const { id } = context.topics.named(account, ['porto'])!;
  expect(context.topics.wordsOf({ id })).toEqual(['porto']);
  tell('I love the old houses in Porto.');
  expect(context.topics.wordsOf({ id })).toEqual(['Porto']);
  expect(context.topics.moments({ id }, 'told', 9).at(-1)?.passage).toBe('We met in Porto.');
});

it('keeps the words of a renamed topic, and a forgotten one away', () => {
  beginLisbon();
  context.topics.rename(only(), 'Launch');
  meet('Third', 'now about lisbon');
  expect(only()).toMatchObject({ title: 'Launch', sources: 4 });
  context.topics.forget(only());
  nextDay();
  meet('Fourth', 'what about lisbon');
  tell('Lisbon is beautiful.');
  expect(titles()).toEqual([]);
});

it('makes a topic of what came up beside a forgotten one, once that comes back by itself', () => {
  for (const text of [
    'The bakery has a website.',
    'The website of the bakery is slow.',
    'Pay the bakery for the website.',
    'I love that bakery.',
  ]) {
    tell(text);
    nextDay();
  }
  context.topics.forget(context.topics.named(account, ['bakery'])!);
  const websites = ['My website is slow.', 'Who made that website?', 'A website costs too much.'];
  for (const [at, text] of websites.entries()) {
    expect([at, titles()]).toEqual([at, []]);
    tell(text);
    nextDay();
  }
  expect(titles()).toEqual(['Website']);
});

it('finds a topic by the name that the user gave it, beside a newer one that is called alike', () => {
  beginLisbon();
  const { id } = only();
  context.topics.rename(only(), 'Party');
  for (const text of ['We are in Porto.', 'I like it in Porto.', 'The hotel in Porto is good.']) {
    tell(text);
    nextDay();
  }
  context.topics.rename(context.topics.named(account, ['Porto'])!, 'Party in May');
  expect(context.topics.named(account, ['party'])?.id).toBe(id);
});

it('loses with each source its moment, and with the last one the topic', () => {
  beginLisbon();
  const { id } = only();
  context.topics.open(only());
  expect(only().is_new).toBe(0);
  events.length = 0;
  context.chats.delete(chat);
  expect(only()).toMatchObject({ sources: 2, is_new: 0 });
  for (const { ref } of context.topics.moments(only(), 'told', 9)) context.chats.delete(context.chats.find(account, Number(ref))!);
  expect(titles()).toEqual([]);
  expect(events).toEqual([`${id} updated`, `${id} updated`, `${id} deleted`]);
});

it('finds the topics in what was there before', () => {
  context.close();
  context = new ServiceContext({ directory, secret: '', origin: '' });
  chat = context.chats.find(account, chat.id)!;
  for (const _ of [1, 2, 3]) {
    tell('We are in Lisbon.');
    nextDay();
  }
  expect(titles()).toEqual([]);
  context.store.prepare("DELETE FROM migration WHERE feature = 'topics that common words name'").run();
  followSources(context);
  expect(titles()).toEqual(['Lisbon']);
});

it('gathers stored topics anew, under the names that the user gave them', () => {
  beginLisbon();
  context.topics.rename(only(), 'Launch');
  const { id } = only();
  context.topics.open(only());
  const { store } = context;
  // As it was when each word of a topic brought all that held it.
  tell('I need a new screen.');
  store.prepare("INSERT INTO topic_word SELECT account, stem, ?, form, 0 FROM memory_word WHERE form = 'screen'").run(id);
  store.exec(
    `INSERT INTO topic_moment SELECT ${id}, id, account, kind, ref, 1, made_at, '' FROM memory_source WHERE true ON CONFLICT DO NOTHING`,
  );
  store.exec(
    'ALTER TABLE topic_word DROP COLUMN is_naming; ALTER TABLE topic DROP COLUMN own_title; ALTER TABLE topic DROP COLUMN is_telling',
  );
  store.exec("UPDATE migration SET number = 1 WHERE feature = 'topics'; DELETE FROM migration WHERE feature LIKE 'topics by%'");
  context.close();
  context = new ServiceContext({ directory, secret: '', origin: '' });
  followSources(context);
  expect(context.topics.list(account, 9)).toMatchObject([{ id, title: 'Launch', is_new: 0, sources: 3 }]);
});

it('makes a matter of what a message, a meeting and a list of one week name, and quotes no day that it had before', async () => {
  meet('Call', 'the flower show is on the third of april');
  nextDay();
  meet('Hall', 'the flower show has to be on the tenth of april');
  await upload('plan.txt', '# Flower show\n\nSaturday 3 April, church hall.\n\n- Agnes: biscuits\n- Leopold: tables');
  tell('The flower show is on the 11th of April now.');
  expect(titles()).toEqual(['Flower show']);
  const { summary } = new TopicAnswers(context).detail(only(), 'summary', { limit: 9 });
  const quoted = summary?.progress_recap.items.flatMap((item) => item.summary.match(/“.*”/u) ?? []);
  expect(quoted).toEqual(['“The flower show is on the 11th of April now.”']);
});
