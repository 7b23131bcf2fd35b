import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ask } from '../../tests/support/everyday/ask.ts';
import { prepareModel } from '../../tests/support/model-server.ts';
import { ServiceContext } from '../context.ts';
import { RoutineClock } from './clock.ts';
import { updateGoal } from './instructions.ts';
import type { RoutinePlan } from './plan.ts';

const TEXT = 'Write my team what was new in the garden';
const FRIDAYS = { weekdays: [5], times: [16 * 60] };

const model = prepareModel();
let directory: string;
let context: ServiceContext;
let account: number;
let clock: RoutineClock;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T08:30:00Z') });
  directory = mkdtempSync(join(tmpdir(), 'zelu-text-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
  context.routines.setTimeZone(account, 'UTC');
  clock = new RoutineClock(context);
});
afterEach(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

const create = (plan: RoutinePlan) => {
  const texts = { name: 'Garden', tagline: '', icon: 'bell', goal: plan.words ?? '' };
  return context.routines.create(account, { ...texts, plan }, JSON.stringify(plan), 'active').id;
};
const texts = (id: string) => {
  const chat = context.routines.openChat(account, id);
  return chat ? context.chats.messages.recent(chat, 10).map(({ text }) => text) : [];
};
const setClock = (time: string) => {
  vi.setSystemTime(new Date(time));
  clock.look();
};

it('writes what is new, and keeps no other routine waiting meanwhile', async () => {
  const text = create({ when: FRIDAYS, jobs: ['text'], words: TEXT });
  const reminder = create({ when: FRIDAYS, jobs: ['reminder'], words: 'water the roses' });
  const chat = context.chats.create(account, { type: 'main_chat', title: 'Notes' });
  context.chats.messages.add(chat, { role: 'user', text: 'The garden has two new apple trees.' }, true);
  let finish = (_text: string) => {};
  model.answer = () => new Promise((resolve) => (finish = resolve));
  setClock('2027-01-01T16:00:01Z');
  await vi.waitFor(() => expect([model.server.asked.length, texts(reminder)]).toEqual([1, ['Water the roses']]), 5000);
  expect(texts(text)).toEqual([]);
  expect(model.server.asked[0]?.messages.at(-1)?.content).toContain('two new apple trees');
  finish('Dear team,\n\nwe have **two** new apple trees.');
  await vi.waitFor(() => expect(texts(text)).toEqual(['Dear team,\n\nwe have **two** new apple trees.']), 5000);
});

it('tries again later what has failed', async () => {
  const text = create({ when: FRIDAYS, jobs: ['text'], words: TEXT });
  model.answer = () => ({ fault: 'refuses' });
  setClock('2027-01-01T16:00:01Z');
  await vi.waitFor(() => expect(context.routineRuns.nextRetryTime()).toBe(Date.parse('2027-01-01T16:01:01Z') / 1000), 5000);
  model.answer = () => 'Nothing is new.';
  setClock('2027-01-01T16:01:02Z');
  await vi.waitFor(() => expect(texts(text)).toEqual([expect.stringContaining('Nothing is new.')]), 5000);
});

it('takes on what only a model can do, from a chat and from new instructions', async () => {
  const chat = context.chats.create(account, { type: 'main_chat', title: 'Routines' });
  const { answer: offered } = await ask(context, chat, 'Every Friday at 4 pm, write a friendly summary of my week for my boss');
  expect(offered).toContain('I’ll write as told: “write a friendly summary of my week for my boss”');
  const id = create({ when: FRIDAYS, jobs: ['todos'] });
  updateGoal(context, account, id, 'Draft a short letter to my grandmother with what I did');
  expect(context.routines.instructionsOf(account, id)?.plan).toEqual({
    when: FRIDAYS,
    jobs: ['text'],
    words: 'Draft a short letter to my grandmother with what I did',
  });
});
