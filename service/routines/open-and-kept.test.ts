import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { meet } from '../../tests/support/everyday/load-world.ts';
import { ServiceContext } from '../context.ts';
import { followSources } from '../memory/follow-sources.ts';
import { RecapWriter } from '../recaps/writer.ts';
import { Chapters } from '../timeline/chapters.ts';
import { type Assignment, JOBS } from './jobs.ts';
import { promisedIn } from './promised.ts';

/** What is told of promises stops as soon as the user has typed that they were kept, in however few words. */

let directory: string;
let context: ServiceContext;
let account: number;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.setSystemTime('2027-02-02T09:00:00Z');
  directory = mkdtempSync(join(tmpdir(), 'zelu-kept-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  account = context.identity.accounts.enter({ email: 'me@example.com', name: 'Ada' } as never, 'email').account;
  new Chapters(context);
  followSources(context);
  new RecapWriter({ ...context, takeFailure: () => false } as never);
});

afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
  vi.useRealTimers();
});

const type = (text: string) => context.chats.messages.add(context.chats.create(account, { type: 'main_chat' }), { role: 'user', text });

it('tells before a meeting what each owes the other, until it is done', async () => {
  const lines = [
    { speaker: 2, text: 'I’ll send you the ceiling plan on Thursday.' },
    { speaker: 1, text: 'I’ll measure the old window and send it tomorrow.' },
    { speaker: 2, text: 'Who decides about the handrail?' },
    { speaker: 1, text: 'I have no idea.' },
  ];
  const { chat } = await meet(context, account, { title: 'Drawings', startedAt: '2027-02-02T13:00:00Z', lines }, { 2: 'Mette' });
  const meeting = {
    title: 'Drawings',
    people: [
      { name: 'Mette Holm', email: '' },
      { name: 'Kerstin Falk', email: '' },
    ],
    organiser: null,
  };
  const open = async () => {
    const recaps = [context.recaps.find(account, { chat })];
    const found = await JOBS.open.find({ account, recaps, meeting, about: 'Mette' } as unknown as Assignment, context);
    return found.flatMap(({ lines }) => lines.map(({ text }) => text));
  };
  expect(await open()).toEqual([
    'Mette: I’ll send you the ceiling plan on Thursday.',
    'I’ll measure the old window and send it tomorrow.',
    'Who decides about the handrail?',
  ]);
  vi.setSystemTime('2027-02-05T09:00:00Z');
  type('asked mette for the ceiling plan again');
  expect(await open()).toHaveLength(3);
  type('ceiling plan from mette came last night');
  expect(await open()).toHaveLength(2);
  type('window measurements sent to mette');
  expect(await open()).toEqual(['Who decides about the handrail?']);
});

it('tells whose promises are whose only where it knows who the user is', async () => {
  const lines = [
    { speaker: 2, text: 'I’ll send you the ceiling plan on Thursday.' },
    { speaker: 3, text: 'I’ll measure the old window and send it tomorrow.' },
  ];
  const { chat } = await meet(context, account, { title: 'Drawings', startedAt: '2027-02-02T13:00:00Z', lines }, { 2: 'Mette' });
  const meeting = { title: 'Drawings', people: [{ name: 'Mette Holm', email: '' }], organiser: null };
  const recaps = [context.recaps.find(account, { chat })];
  const found = await JOBS.open.find({ account, recaps, meeting } as unknown as Assignment, context);
  expect(found.map(({ lead, lines }) => [lead, lines.length])).toEqual([['This was promised or asked for:', 2]]);
});

it('takes nothing else that came from somebody for what they promised', async () => {
  const lines = [
    { speaker: 2, text: 'I’ll send you a quote, Wednesday you have it.' },
    { speaker: 2, text: 'I’ll take photos of the pipes and send them to you tomorrow.' },
  ];
  const session = await meet(context, account, { title: 'Kitchen', startedAt: '2027-02-02T13:00:00Z', lines }, { 2: 'Ruud' });
  const open = () => promisedIn(session, context.transcripts.of(account, session.id), context);
  type('ruud sent the photos of the pipes, thats ok');
  expect(await open()).toEqual(['Ruud: I’ll send you a quote, Wednesday you have it.']);
  type('finally got ruuds quote');
  expect(await open()).toEqual([]);
});

it('leaves out of what is due what the user has typed to be done', async () => {
  context.todos.create(account, { content: 'Buy a card for Samira', deadline_at: Date.now() / 1000 });
  vi.setSystemTime('2027-02-02T10:00:00Z');
  const assignment = { account, until: Date.now() / 1000 + 3600, now: Date.now() / 1000, timeZone: 'UTC' } as unknown as Assignment;
  expect(await JOBS.todos.find(assignment, context)).toHaveLength(1);
  type('grease trap can be paid. card for samira is bought too');
  expect(await JOBS.todos.find(assignment, context)).toEqual([]);
  context.todos.create(account, { content: 'Water the plants', deadline_at: Date.now() / 1000, recurrence: 'daily' });
  vi.setSystemTime('2027-02-02T11:00:00Z');
  type('plants are watered');
  expect(await JOBS.todos.find(assignment, context)).toEqual([]);
  const now = Date.parse('2027-02-03T11:00:00Z') / 1000;
  expect(await JOBS.todos.find({ ...assignment, now, until: now }, context)).toHaveLength(1);
});

it('pokes once after so many days without a word, and again after as many more', async () => {
  const chat = context.chats.create(account, { type: 'main_chat' });
  const told = async (day: number, lastRun = day - 1) => {
    const [now, since] = [day, lastRun].map((each) => Date.UTC(2027, 1, each, 9) / 1000);
    const assignment = { account, chat, now, since, words: 'no contact with Henrik for 5 days', timeZone: 'UTC' };
    return (await JOBS.touch.find(assignment as unknown as Assignment, context)).map(({ lead }) => lead);
  };
  expect([await told(6), await told(7), await told(8)]).toEqual([[], ['You haven’t been in touch with Henrik for 5 days.'], []]);
  vi.setSystemTime('2027-02-08T10:00:00Z');
  type('report to henrik sent, w pictures');
  expect([await told(12), await told(13)]).toEqual([[], ['You haven’t been in touch with Henrik for 5 days.']]);
  // Nothing runs on the weekend.
  expect([await told(15, 12), await told(16)]).toEqual([['You haven’t been in touch with Henrik for 7 days.'], []]);
});

it('writes how things stand, from what was typed and ticked, and without what was only ordered', async () => {
  const { id_str } = context.todos.create(account, { content: 'Book a skip' });
  context.todos.update(account, id_str, { completed: 1 });
  type('ahmed all done and signed. todo ring the bank');
  type('the pump isn’t here yet');
  type('write to ben that the order has arrived');
  type('has the paint arrived');
  type('Hi Ada,\nthe tiles have arrived.\nRegards, Tom');
  context.chats.messages.forget(account, type('the ring for Mia has arrived').id);
  type('every friday write me what got done, what is stuck and what has to be decided');
  type('done');
  const assignment = { account, recaps: [], since: 0, now: Date.now() / 1000, timeZone: 'UTC' } as unknown as Assignment;
  const told = async () => (await JOBS.status.find(assignment, context)).map(({ lead, lines }) => [lead, ...lines.map(({ text }) => text)]);
  expect(await told()).toEqual([['Done:', 'Book a skip', 'Ahmed all done and signed.']]);
  // What no meeting has heard of is nobody else's business.
  const lines = [{ speaker: 2, text: 'Is the boiler at Ahmed signed for?' }];
  await meet(context, account, { title: 'Planning', startedAt: '2027-02-02T09:00:00Z', lines }, { 2: 'Dean' });
  expect(await told()).toEqual([['Done:', 'Ahmed all done and signed.']]);
});
