import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { HomeFeedItem, HomeRecommendationsItem } from '../../common/home-feed.ts';
import { ServiceContext } from '../context.ts';
import { sectionsOf } from '../routines/sections.ts';
import { findDelivery } from './content.ts';
import { readDelivery } from './delivery.ts';
import { HomeDismissals } from './dismissals.ts';
import { HomeFeed } from './home-feed.ts';
import { HomeSnapshots } from './snapshots.ts';
import { turnOn } from './suggestions.ts';

let directory: string;
let context: ServiceContext;
let account: number;
let feed: HomeFeed;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-suggestions-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
  feed = new HomeFeed(context, new HomeSnapshots(context.store), new HomeDismissals(context.store));
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

const isSuggestions = (item: HomeFeedItem): item is HomeRecommendationsItem => item.kind === 'recommendations';
const suggested = () => feed.read({ account }).items.find(isSuggestions)?.children ?? [];
const names = () => suggested().map(({ title }) => title);
const idOf = (name: string) => suggested().find(({ title }) => title === name)?.confirm_target?.suggestion_id ?? expect.fail();

it('suggests what suits the user and they don’t have, and turns it on once', () => {
  expect(names()).toEqual([]);
  context.store.prepare("INSERT INTO onboarding (account, chat, session, role) VALUES (?, 0, '', 'Product manager')").run(account);
  expect(names()).toEqual(['Morning brief', 'Decisions', 'Before you meet']);
  const { snapshot_id, items } = feed.read({ account });
  expect(items.find(isSuggestions)?.children[0]?.confirm_target?.presentation_snapshot_id).toBe(snapshot_id);

  const decisions = idOf('Decisions');
  const turnedOn = turnOn(account, decisions, context);
  expect(turnedOn).toMatchObject({ status: 'applied', routine_id: decisions });
  expect(turnOn(account, decisions, context)).toEqual({ ...turnedOn, status: 'already_applied' });
  expect(context.chats.findOfRoutine(account, decisions)).toMatchObject({ id: turnedOn?.chat_id, title: 'Decisions' });

  context.routines.setStatus(account, idOf('Morning brief'), 'closed');
  expect(names()).toEqual(['Before you meet']);
  const before = idOf('Before you meet');
  const refusal = { data: { reason: 'needs_connector', toolkits: ['googlecalendar'] } };
  expect(() => turnOn(account, before, context)).toThrow(expect.objectContaining(refusal));
  expect(sectionsOf(account, before, '', context).instructions?.connectors).toEqual([{ connector: 'googlecalendar', auth: 'needed' }]);
  context.connectors.connect(account, context.connectors.find(account, 'googlecalendar') ?? expect.fail());
  expect(turnOn(account, before, context)).toMatchObject({ status: 'applied' });
  expect(context.routines.list(account).filter(({ name }) => name === 'Before you meet')).toHaveLength(1);
});

it('has what routines found in a session below it, and an item for each session of one routine', async () => {
  const { listenings, recaps, routines, timelines } = context;
  const session = listenings.addEnded(account, 'Kick-off', 1_800_000_000, 600);
  recaps.change(recaps.begin(session, { id: '', kind: 'session_full', started_at: 1, end_at: 1_800_000_600 }), { status: 'ready' });
  const plan = { when: 'while-listening', jobs: [] } as const;
  const { id } = routines.create(account, { name: 'Questions', tagline: '', goal: '', icon: '', plan }, 'a', 'active');
  const hear = (words: string, startMs: number) => {
    const speech = { words, startMs, endMs: startMs + 900, source: 'microphone' } as const;
    const output = routines.outputs.add(session, id, 'question', speech);
    return routines.outputs.change(output, { state: 'told', created_at: 1_800_000_000 + startMs / 1000 });
  };
  const [first, last] = [hear('who has the key', 1000), hear('when do we meet', 2000)];
  const row = timelines.put(session, { id: `question-${first.id}`, objectType: 'listening_message', objectId: String(first.id) });

  const [item] = feed.read({ account }).items;
  const output = item && 'routine_outputs' in item ? item.routine_outputs[0] : undefined;
  expect(output).toMatchObject({ routine_id: id, title: 'Who has the key? (+1)', target: { chat_id: null } });
  expect(feed.read({ account }).routine_filter_options).toMatchObject([{ routine_id: id }]);
  const [found, ...others] = feed.read({ account, routine: id }).items;
  const place = { listening_id: session.id, listening_chat_id: session.chat };
  expect([found, others]).toMatchObject([
    { title: 'Kick-off', listening_navigation: place, delivery: { delivery_id: String(last.id) } },
    [],
  ]);
  expect(found).toHaveProperty('summary', 'Who has the key? · When do we meet?');

  const delivery = output?.target.delivery ?? expect.fail();
  const content = findDelivery(account, delivery, context) ?? expect.fail();
  expect(await readDelivery(account, content, undefined, context)).toMatchObject({
    listening_navigation: { ...place, timeline_seq: row.seq },
  });
});

it('says whose a promise is that was heard in a session, by the name that they have now, and the user’s own first', () => {
  const { listenings, people, recaps, routines, speakers, spokenTodos, transcripts } = context;
  const session = listenings.addEnded(account, 'Garden', 1_800_000_000, 600);
  recaps.change(recaps.begin(session, { id: '', kind: 'session_full', started_at: 1, end_at: 1_800_000_600 }), { status: 'ready' });
  const plan = { when: 'while-listening', jobs: [] } as const;
  const { id } = routines.create(account, { name: 'Promises', tagline: '', goal: '', icon: '', plan }, 'a', 'active');
  const said = { words: 'i will order the food', startMs: 1000, endMs: 1900, source: 'systemAudio', speaker: 2 } as const;
  const promise = { task: 'order the food', kind: 'promise' } as const;
  transcripts.add(session, [said]);
  const { id_str: object_id } = spokenTodos.suggest(session, { ...promise, ...said });
  routines.outputs.change(routines.outputs.add(session, id, 'todo', said, promise), { state: 'told', object_id });
  expect(feed.read({ account }).items).toMatchObject([{ routine_outputs: [{ title: 'Speaker 2: order the food' }] }]);
  const own = { words: 'i will call the bank', startMs: 3000, endMs: 3900, source: 'microphone', speaker: 1 } as const;
  const call = { task: 'call the bank', kind: 'promise' } as const;
  transcripts.add(session, [own]);
  const { id_str } = spokenTodos.suggest(session, { ...call, ...own });
  routines.outputs.change(routines.outputs.add(session, id, 'todo', own, call), { state: 'told', object_id: id_str });
  expect(feed.read({ account }).items).toMatchObject([{ routine_outputs: [{ title: 'Call the bank (+1)' }] }]);
  const anna = people.add(account, 'Anna');
  speakers.assign({ session, speaker: { label: 'speaker_2' }, key: 'a' }, () => anna);
  expect(feed.read({ account, routine: id }).items).toMatchObject([{ summary: 'Call the bank · Anna: order the food' }]);
});
