import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { meet, ZONE } from '../../tests/support/everyday/load-world.ts';
import type { SpokenLine } from '../../tests/support/everyday/world.ts';
import { ServiceContext } from '../context.ts';
import { asDrawn } from '../language/write-markdown.ts';
import { RecapWriter } from '../recaps/writer.ts';
import { RoutineClock } from './clock.ts';
import type { RoutinePlan } from './plan.ts';
import { ROUTINE_TEMPLATES } from './templates.ts';

/** Two weeks of somebody who leads a project and has Zelu tell them what matters. */

const MINUTES = 60_000;
const at = (day: number, clock = '00:00') => Date.parse(`2027-02-${String(day).padStart(2, '0')}T${clock}:00+01:00`);

let directory: string;
let context: ServiceContext;
let clock: RoutineClock;
let account: number;
/** What came by itself: when, from which routine, and how it began. What made no sound stands in brackets. */
let told: string[];
let seen: number;

function startComputer(): void {
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email'));
  new RecapWriter({ ...context, takeFailure: () => false } as never);
  clock = new RoutineClock(context);
}

beforeEach(() => {
  // A Sunday
  vi.useFakeTimers({ toFake: ['Date'], now: at(1) - 6 * 60 * MINUTES });
  directory = mkdtempSync(join(tmpdir(), 'zelu-two-weeks-'));
  told = [];
  seen = 0;
  startComputer();
  context.routines.setTimeZone(account, ZONE);
});
afterEach(() => {
  context.close();
  vi.useRealTimers();
  rmSync(directory, { recursive: true });
});

interface Row {
  readonly id: number;
  readonly text: string;
  readonly name: string;
  readonly isNews: number;
}

function readNews(): void {
  const find = context.store.prepare<[number], Row>(
    `SELECT chat_message.id, text, name, routine_output.id IS NOT NULL AS isNews
     FROM chat_message JOIN chat ON chat.id = chat JOIN routine ON routine.id = routine_id
       LEFT JOIN routine_output ON message = chat_message.id WHERE chat_message.id > ? ORDER BY chat_message.id`,
  );
  const time = new Intl.DateTimeFormat('en-GB', { timeZone: ZONE, weekday: 'short', hour: 'numeric', minute: '2-digit' }).format(
    Date.now(),
  );
  for (const { id, text, name, isNews } of find.all(seen)) {
    seen = id;
    const line = `${name}: ${asDrawn(text.split('\n\n')[0] ?? '')}`;
    told.push(`${time} ${isNews ? line : `(${line})`}`);
  }
}

async function liveUntil(day: number, time: string): Promise<void> {
  while (Date.now() < at(day, time)) {
    vi.setSystemTime(Math.min(at(day, time), Math.floor(Date.now() / (30 * MINUTES) + 1) * 30 * MINUTES));
    await clock.look();
    readNews();
  }
}

async function hold(day: number, time: string, title: string, lines: readonly SpokenLine[], names: Readonly<Record<number, string>>) {
  await liveUntil(day, time);
  await meet(context, account, { title, startedAt: new Date(at(day, time)).toISOString(), lines }, names);
  await clock.look();
  readNews();
}

function planMeetings(...meetings: readonly (readonly [day: number, time: string, title: string, ...people: string[]])[]): void {
  const calendar = context.calendar.begin({ account, source: 'googlecalendar', device: '' });
  calendar.add(
    meetings.map(([day, time, title, ...people]) => {
      const startsAt = at(day, time) / 1000;
      const guests = people.map((name) => ({ name, email: `${name.toLowerCase()}@example.com` }));
      return {
        ...{ uid: title, plannedAt: startsAt, title, startsAt, endsAt: startsAt + 1800, isAllDay: false, zone: '' },
        ...{ people: guests, organiser: null, place: '', notes: '', isCancelled: false, changedAt: 0 },
      };
    }),
  );
  calendar.finish();
}

const create = (name: string, plan: RoutinePlan) =>
  context.routines.create(account, { name, tagline: '', goal: '', icon: '', plan }, name, 'active').id;
const enable = (id: string) => {
  const template = ROUTINE_TEMPLATES.find(({ templateId }) => templateId === id)!;
  context.routines.setStatus(account, context.routines.draft(account, template, id).id, 'active');
};

it('tells a project lead what matters, each thing when it helps', async () => {
  planMeetings(
    [1, '10:00', 'Playground', 'Petra', 'Sanjay'],
    [2, '09:30', 'Stand-up', 'Petra', 'Sanjay'],
    [2, '14:00', 'Pipes', 'Lucas'],
    [4, '11:00', 'Drawings', 'Petra', 'Sanjay'],
    [6, '11:00', 'Climbing'],
    [8, '10:00', 'Playground', 'Petra', 'Sanjay'],
    [9, '13:00', 'Budget', 'Ruth'],
    [11, '09:30', 'Stand-up', 'Petra', 'Sanjay'],
    [11, '13:00', 'Site visit', 'Petra', 'Sanjay'],
  );
  enable('morning-brief');
  enable('before-you-meet');
  const onFridays = (hour: number) => ({ weekdays: [5], times: [hour * 60] });
  const workdays = [1, 2, 3, 4, 5];
  const promises = create('My promises', { when: onFridays(16), jobs: ['own-promises'] });
  create('Decisions', { when: onFridays(15), jobs: ['decisions'] });
  create('Time sheet', { when: onFridays(14), jobs: ['reminder'], words: 'fill in my time sheet' });
  create('Open questions', { when: { weekdays: workdays, times: [17 * 60] }, jobs: ['questions'] });
  create('Promises', { when: 'after-meetings', jobs: ['promises'] });
  const news = create('Playground', { when: { weekdays: workdays, times: [8.5 * 60] }, jobs: ['news'], words: 'the playground' });
  context.todos.create(account, { content: 'Book the train', deadline_at: at(3, '18:00') / 1000 });

  await hold(
    1,
    '10:00',
    'Playground',
    [
      { speaker: 2, text: 'The ground near the slope is very wet.' },
      { speaker: 1, text: 'Then we move the tower six metres to the north.' },
      { speaker: 2, text: 'Good. I will send you the new drawing by Wednesday.' },
      { speaker: 1, text: 'And I will tell the council about the costs.' },
    ],
    { 2: 'Petra' },
  );
  await hold(
    2,
    '14:00',
    'Pipes',
    [
      { speaker: 2, text: 'Could you send me the measurements of the pipes?' },
      { speaker: 1, text: 'Yes, I will send them to you on Thursday.' },
      { speaker: 1, text: 'How long do the pipes last in wet ground?' },
      { speaker: 2, text: 'I have no idea.' },
    ],
    { 2: 'Lucas' },
  );
  await liveUntil(4, '09:00');
  context.routines.setStatus(account, news, 'paused');
  await liveUntil(8, '18:00');

  // The computer stays off for a day.
  context.close();
  vi.setSystemTime(at(10, '08:40'));
  startComputer();
  await clock.look();
  readNews();
  context.routines.setStatus(account, news, 'active');
  await liveUntil(12, '18:00');
  expect(told).toEqual([
    'Mon 08:00 Morning brief: This is in your calendar today:',
    'Mon 08:30 (Playground: There is nothing new about “the playground”.)',
    'Mon 10:00 Promises: This was promised or asked for in Playground:',
    'Mon 17:00 (Open questions: No question stayed open.)',
    'Tue 08:00 Morning brief: This is in your calendar today:',
    'Tue 08:30 Playground: This is new about “the playground”:',
    'Tue 09:00 Before you meet: “Stand-up” begins at 9:30 am:',
    'Tue 14:00 Promises: This was promised or asked for in Pipes:',
    'Tue 17:00 Open questions: Nobody has answered this in Pipes:',
    'Wed 08:00 Morning brief: One thing is due.',
    'Wed 08:30 (Playground: There is nothing new about “the playground”.)',
    'Wed 17:00 (Open questions: I’ve listened to no meetings since yesterday.)',
    'Thu 08:00 Morning brief: One thing is due.',
    'Thu 08:30 (Playground: There is nothing new about “the playground”.)',
    'Thu 10:30 Before you meet: “Drawings” begins at 11:00 am:',
    'Thu 17:00 (Open questions: I’ve listened to no meetings since yesterday.)',
    'Fri 08:00 Morning brief: One thing is due.',
    'Fri 14:00 Time sheet: Fill in my time sheet',
    'Fri 15:00 Decisions: This was decided in Playground:',
    'Fri 16:00 My promises: You promised this, or were asked for it, in Playground:',
    'Fri 17:00 (Open questions: I’ve listened to no meetings since yesterday.)',
    'Mon 08:00 Morning brief: One thing is due.',
    'Mon 09:30 Before you meet: “Playground” begins at 10:00 am:',
    'Mon 17:00 (Open questions: I’ve listened to no meetings since Friday, February 5.)',
    // Tuesday’s questions would come a day late, and there are none.
    'Wed 08:40 Morning brief: This was meant for today, Wednesday, February 10, at 8:00 am.',
    'Wed 17:00 (Open questions: I’ve listened to no meetings since 8:40 am.)',
    'Thu 08:00 Morning brief: One thing is due.',
    'Thu 08:30 (Playground: There is nothing new about “the playground”.)',
    // Two hours later, the site visit would bring the same.
    'Thu 09:00 Before you meet: “Stand-up” begins at 9:30 am:',
    'Thu 17:00 (Open questions: I’ve listened to no meetings since yesterday.)',
    'Fri 08:00 Morning brief: One thing is due.',
    'Fri 08:30 (Playground: There is nothing new about “the playground”.)',
    'Fri 14:00 Time sheet: Fill in my time sheet',
    'Fri 15:00 (Decisions: I’ve listened to no meetings since Friday, February 5.)',
    'Fri 16:00 (My promises: I’ve listened to no meetings since Friday, February 5.)',
    'Fri 17:00 (Open questions: I’ve listened to no meetings since yesterday.)',
  ]);
  const textsOf = (id: string) => context.chats.messages.recent(context.chats.findOfRoutine(account, id)!, 99).map(({ text }) => text);
  // Of all the days without news, the last is left. What came of the meeting about it is news, whoever has named it.
  expect(textsOf(news)).toEqual([
    'There is nothing new about “the playground”.',
    expect.stringContaining('move the tower'),
    'There is nothing new about “the playground”.',
  ]);
  expect(textsOf(promises)[1]).toMatch(
    /I will tell the council .*Lucas: Could you send me .* – You: Yes, I will send them to you on Thursday\./s,
  );
  expect(textsOf(promises)[1]).not.toContain('drawing');
});
