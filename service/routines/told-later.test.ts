import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { meet } from '../../tests/support/everyday/load-world.ts';
import { ServiceContext } from '../context.ts';
import { RecapWriter } from '../recaps/writer.ts';
import { type Assignment, JOBS } from './jobs.ts';
import { promisedIn } from './promised.ts';

let directory: string;
let context: ServiceContext;
let account: number;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-02-02T12:00:00Z') });
  directory = mkdtempSync(join(tmpdir(), 'zelu-told-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email'));
  new RecapWriter({ ...context, takeFailure: () => false });
});
afterEach(() => {
  context.close();
  vi.useRealTimers();
  rmSync(directory, { recursive: true });
});

it('tells each promise once, so that it is understood days later', async () => {
  const lines = [
    { speaker: 1, text: 'Hamish wants everybody in the new jackets for the pilot.' },
    { speaker: 2, text: 'But fine, they’re warm. I need the sizes by the end of the month, though.' },
    { speaker: 1, text: 'Can you order them by Friday?' },
    { speaker: 2, text: 'Yes, I’ll order them tomorrow.' },
    { speaker: 2, text: 'And Moira wants to see the handout.' },
    { speaker: 1, text: 'I’ll send her the draft on Friday.' },
  ];
  const session = await meet(context, account, { title: 'Jackets', startedAt: '2027-02-02T13:00:00Z', lines }, { 2: 'Ingrid' });
  expect(await promisedIn(session, context.transcripts.of(account, session.id), context)).toEqual([
    'You: Can you order them by Friday (the new jackets)? – Ingrid: Yes, I’ll order them tomorrow.',
    'You: I’ll send her the draft on Friday (Moira).',
  ]);
});

it('adds nothing to a promise that names its thing itself', async () => {
  const lines = [
    { speaker: 1, text: 'Benches, then. What colour?' },
    { speaker: 2, text: 'I’ve got samples, I’ll bring them on Thursday.' },
  ];
  const session = await meet(context, account, { title: 'Seats', startedAt: '2027-02-02T13:00:00Z', lines }, { 2: 'Greta' });
  expect(await promisedIn(session, context.transcripts.of(account, session.id), context)).toEqual([
    'Greta: I’ve got samples, I’ll bring them on Thursday.',
  ]);
});

it('tells what others have promised on its day, and what the user has while there is time', async () => {
  const lines = [
    { speaker: 2, text: 'I’ll send you the samples of the cloth on Thursday.' },
    { speaker: 1, text: 'Good, and I’ll write to the printer. By Friday.' },
    { speaker: 2, text: 'I’ll ask Moira about the buttons.' },
  ];
  // A Tuesday
  const { chat } = await meet(context, account, { title: 'Cloth', startedAt: '2027-02-02T13:00:00Z', lines }, { 2: 'Greta' });
  const at = (day: number, hour = 16) => Date.UTC(2027, 1, day, hour) / 1000;
  const told = async (job: 'own-promises' | 'promises-of-others', day: number, hour = 16) => {
    const recaps = day === 2 ? [context.recaps.find(account, { chat })!] : [];
    const times = { since: at(day - 1, hour), now: at(day, hour), next: at(day + 1, hour), timeZone: 'UTC' };
    const found = await JOBS[job].find({ account, recaps, ...times } as unknown as Assignment, context);
    return found.flatMap(({ lines }) => lines.map(({ text }) => text.replace(/^Greta: /, '').slice(0, 12)));
  };
  const days = [2, 3, 4, 5];
  expect(await Promise.all(days.map((day) => told('promises-of-others', day)))).toEqual([[], [], ['I’ll send yo'], ['I’ll ask Moi']]);
  // In the morning, it can still come that day.
  expect([await told('promises-of-others', 4, 8), await told('promises-of-others', 5, 8)]).toEqual([[], ['I’ll send yo']]);
  // Who hasn't kept it by then is late.
  expect(await Promise.all(days.map((day) => told('own-promises', day)))).toEqual([[], [], ['Good, and I’'], ['Good, and I’']]);
  expect([await told('own-promises', 2, 18), await told('own-promises', 4, 18)]).toEqual([['Good, and I’'], ['Good, and I’']]);
  const todo = context.todos.create(account, { content: 'Printer: write today', deadline_at: at(5) });
  expect(await told('own-promises', 4)).toEqual([]);
  context.todos.update(account, todo.id_str, { content: 'Write to the printer', deadline_at: null });
  context.todos.update(account, todo.id_str, { completed: 1 });
  expect(await told('own-promises', 4)).toEqual([]);
});

it('tells before a meeting only what those have promised who come', async () => {
  const lines = [
    { speaker: 2, text: 'I’ll send you the samples of the cloth on Thursday.' },
    { speaker: 3, text: 'And I’ll write to the printer by Friday.' },
  ];
  const session = await meet(context, account, { title: 'Cloth', startedAt: '2027-02-02T13:00:00Z', lines }, { 2: 'Greta', 3: 'Hamish' });
  const speech = context.transcripts.of(account, session.id);
  const told = await promisedIn(session, speech, context, { whose: 'others', met: ['Greta Lind', 'Moira'] });
  expect(told).toEqual(['Greta: I’ll send you the samples of the cloth on Thursday.']);
});

it('tells of no question that was answered in a later meeting', async () => {
  const asked = 'Is the stand at the fair inside or outside this year?';
  const held = async (title: string, startedAt: string, answer: string) => {
    const lines = [
      { speaker: 1, text: asked },
      { speaker: 2, text: answer },
    ];
    return meet(context, account, { title, startedAt, lines }, { 2: 'Hamish' });
  };
  const { chat } = await held('Planning', '2027-02-02T13:00:00Z', 'I have no idea.');
  const recap = context.recaps.find(account, { chat })!;
  const open = async () => {
    const found = await JOBS.questions.find({ account, recaps: [recap] } as unknown as Assignment, context);
    return found.flatMap(({ lines }) => lines.map(({ text }) => text));
  };
  expect(await open()).toEqual([asked]);
  await held('Budget', '2027-02-04T13:00:00Z', 'It’s inside, I insisted.');
  expect(await open()).toEqual([]);
});

it('tells what was replied about a subject, and not also what is to be done for it', async () => {
  const lines = [
    { speaker: 1, text: 'What about the bikes from Velocraft, Priya?' },
    { speaker: 2, text: 'They come in March.' },
    { speaker: 1, text: 'Good. I will ask Velocraft about the brakes tomorrow.' },
  ];
  const { chat } = await meet(context, account, { title: 'Weekly', startedAt: '2027-02-02T13:00:00Z', lines }, { 2: 'Priya' });
  const [todo] = context.todos.list(account, { limit: 9, offset: 0, stage: 'suggestion' });
  expect(todo?.content).toContain('Velocraft');
  const assignment = { account, chat: context.chats.find(account, chat), words: 'Velocraft', since: 0, now: Date.now() / 1000, recaps: [] };
  const [section] = await JOBS.news.find({ ...assignment, timeZone: 'UTC' } as unknown as Assignment, context);
  expect(section?.lines.map(({ text }) => text)).toEqual([
    'You: What about the bikes from Velocraft, Priya? – Priya: They come in March.',
    'You: Good. I will ask Velocraft about the brakes tomorrow.',
  ]);
});
