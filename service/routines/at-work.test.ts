import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CaptureChannel } from '../../common/capture.ts';
import { ServiceContext } from '../context.ts';
import type { Session } from '../listening/sessions.ts';
import { RoutinesAtWork } from './at-work.ts';

let directory: string;
let context: ServiceContext;
let account: number;
let session: Session;
let patience: number;

/** Begins where the last service has ended. */
function startService(): void {
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
  const { chats, listenings, efforts, contributions } = context;
  new RoutinesAtWork(context, () => patience);
  efforts.onChange((changed) => contributions.review(changed));
  chats.clearAlso((chat) => listenings.deleteOfChat(chat.account, chat.id));
}

beforeEach(() => {
  patience = 20;
  directory = mkdtempSync(join(tmpdir(), 'zelu-at-work-'));
  startService();
  context.routines.enableForListening(account);
  const device = { id: 'd', type: 'desktop', name: 'd' };
  session = context.listenings.begin({
    account,
    run: 'a',
    device,
    title: 'Today',
    proactiveVariant: '',
    meetingOccurrenceId: '',
    timeZone: 'Europe/Lisbon',
  });
  context.efforts.begin(session);
});
afterEach(async () => {
  // Each routine that has told something writes it down.
  await vi.waitFor(() => {
    const outputs = context.routines.outputs.ofListening(session);
    const authors = (isFile: boolean) =>
      new Set(outputs.filter((each) => each.state === 'told' && (each.type === 'file') === isFile).map(({ routine }) => routine));
    expect(authors(true)).toEqual(authors(false));
  });
  context.close();
  rmSync(directory, { recursive: true });
});

const say = (words: string, startMs = 0, source: CaptureChannel = 'microphone') =>
  context.transcripts.add(session, [{ words, startMs, endMs: startMs + 1000, source }]);
const suggested = () => context.todos.list(account, { limit: 9, offset: 0, stage: 'suggestion' });
/** Words are read beside the service, which loads what that takes when it is first needed. */
const READING_MS = 10_000;
const expectTasks = (tasks: readonly string[]) =>
  vi.waitFor(() => {
    const outputs = context.routines.outputs.ofListening(session).filter(({ type, state }) => type === 'todo' && state !== 'withdrawn');
    expect(outputs.map(({ task }) => task)).toEqual(tasks);
  }, READING_MS);
/** What the timeline tells of each question. */
const questions = () =>
  context.timelines.rows(session).flatMap(({ detail }) => {
    return detail?.$case === 'listeningMessage' ? [[detail.listeningMessage.status, detail.listeningMessage.text]] : [];
  });
const chatOf = (templateId: string) => {
  const { id = '' } = context.routines.atWork(account).find((routine) => routine.templateId === templateId) ?? {};
  return context.chats.messages.recent(context.chats.findOfRoutine(account, id)!, 9);
};

it('makes a promise a suggested to-do, with all that belongs to it', async () => {
  say('i will send the report by friday');
  say('as i said i will send that report to you', 5000);
  say('i will call the bank', 9000);
  await expectTasks(['send the report by Friday', 'call the bank']);
  const [todo, ...others] = suggested();
  expect(others).toEqual([]);
  expect(todo).toMatchObject({ content: 'Send the report' });
  expect(new Date(todo!.deadline_at! * 1000).getUTCDay()).toBe(5);
  const row = { objectType: 'todo', objectId: todo!.id_str, actorType: 'sidekick', title: 'Send the report' };
  expect(context.timelines.rows(session)).toMatchObject([row]);
  expect(chatOf('meeting-follow-up')).toMatchObject([
    { listening: { startedAt: expect.any(Number) }, cardsJson: [expect.stringContaining('TodoCard')] },
  ]);

  const [file] = await vi.waitFor(() => {
    const files = context.files.recent(account, 9);
    expect(files).toHaveLength(1);
    return files;
  });
  expect(file?.name).toBe('Meeting follow-up – Today.md');
  expect(await context.files.readText(account, file!)).toBe('# Meeting follow-up\n\nToday\n\n- I will send the report by Friday.\n');

  context.todos.delete(account, todo!.id_str);
  expect(context.timelines.rows(session)).toEqual([]);
  context.chats.delete(context.chats.find(account, session.chat)!);
  expect(context.files.recent(account, 9)).toEqual([]);
});

it('changes what it found with what is said later, and comes back to what somebody takes on', async () => {
  say('i will call the bank on monday');
  say('can you print the tickets', 3000);
  await expectTasks(['call the bank on Monday']);
  await vi.waitFor(() => expect(suggested()).toMatchObject([{ content: 'Call the bank' }]), READING_MS);
  const [before] = suggested();
  say('sure i will do that tonight', 6000, 'systemAudio');
  await expectTasks(['call the bank on Monday', 'print the tickets tonight']);
  say('i will order new chairs', 9000);
  await expectTasks(['call the bank on Monday', 'print the tickets tonight', 'order new chairs']);
  say('no wait make it three new chairs', 12_000);
  say('we don’t need those chairs', 15_000);
  await vi.waitFor(() => expect(suggested().map(({ content }) => content)).not.toContain('Order new chairs'), READING_MS);
  expect(suggested().find(({ id_str }) => id_str === before?.id_str)).toEqual(before);
});

it('suggests as it stands what was corrected before its turn came', async () => {
  say('i will call the bank');
  await vi.waitFor(() => expect(suggested()).toHaveLength(1), READING_MS);
  say('i will order new chairs on tuesday', 5000);
  await expectTasks(['call the bank', 'order new chairs on Tuesday']);
  say('no wait on thursday', 7000);
  await expectTasks(['call the bank', 'order new chairs on Thursday']);
  context.listenings.close(session);
  context.contributions.review(account);
  const todo = suggested().find(({ content }) => content === 'Order new chairs');
  expect(new Date((todo?.deadline_at ?? 0) * 1000).getUTCDay()).toBe(4);
  const quote = 'I will order new chairs on Thursday.';
  expect(chatOf('meeting-follow-up').some(({ text }) => text.includes(quote))).toBe(true);
  await vi.waitFor(async () => expect(await context.files.readText(account, context.files.recent(account, 1)[0]!)).toContain(quote));
});

it('keeps the questions that nobody answers', async () => {
  say('what time does the train leave');
  say('who has the tickets', 20_000);
  expect(questions()).toEqual([
    ['writing', ''],
    ['writing', ''],
  ]);
  say('i think anna has them', 22_000, 'systemAudio');
  await vi.waitFor(() =>
    expect(questions()).toEqual([
      ['', 'What time does the train leave?'],
      ['withdrawn', ''],
    ]),
  );
  expect(chatOf('question-keeper')).toHaveLength(1);
});

const hideOutputs = () => {
  for (const { id } of context.routines.atWork(account)) context.routines.settings.change(account, id, { is_on_timeline: 0 });
};

it.each([
  ['meeting-follow-up', 'i will call the bank'],
  ['question-keeper', 'what time does the train leave'],
])('tells only in the chat of the %s what the user has hidden from the timeline', async (templateId, words) => {
  hideOutputs();
  say(words);
  await vi.waitFor(() => expect(chatOf(templateId)).toHaveLength(1), READING_MS);
  expect(context.timelines.rows(session)).toEqual([]);
});

it('takes back from the timeline what it was at when the user has hidden it', async () => {
  say('what time does the train leave');
  expect(questions()).toEqual([['writing', '']]);
  hideOutputs();
  await vi.waitFor(() => expect(chatOf('question-keeper')).toHaveLength(1));
  expect(questions()).toEqual([['withdrawn', '']]);
});

it('keeps what is said about something that the user wants to know of', async () => {
  const plan = { when: 'while-listening', jobs: ['news'], words: 'the budget' } as const;
  const own = { name: 'Budget', tagline: '', goal: '', icon: '', plan };
  const { id } = context.routines.create(account, own, 'a', 'active');
  say('the budget has to grow');
  say('lunch is ready', 5000);
  await vi.waitFor(() => expect(questions()).toEqual([['', 'The budget has to grow.']]));
  expect(context.timelines.rows(session)).toMatchObject([{ actorId: id, detail: { listeningMessage: { title: 'About the budget' } } }]);
  expect(context.chats.messages.recent(context.chats.findOfRoutine(account, id)!, 9)).toHaveLength(1);
});

it('tells after a restart what was found before', async () => {
  patience = 60_000;
  say('what time does the train leave');
  context.close();
  patience = 20;
  startService();
  await vi.waitFor(() => expect(questions()).toEqual([['', 'What time does the train leave?']]));
});

it('writes nothing for a routine that is paused, nor while it is to be silent', async () => {
  say('what time does the train leave');
  for (const { id } of context.routines.atWork(account)) context.routines.setStatus(account, id, 'paused');
  expect(questions()).toEqual([['withdrawn', '']]);
  say('i will send the report by friday', 5000);
  for (const { id } of context.routines.list(account)) context.routines.setStatus(account, id, 'active');
  say('who has the tickets', 20_000);
  context.efforts.change(account, { level: 'silent' }, session);
  say('i will send the slides by friday', 25_000);
  await vi.waitFor(() =>
    expect(questions()).toEqual([
      ['withdrawn', ''],
      ['withdrawn', ''],
    ]),
  );
  expect(suggested()).toEqual([]);
});

it('suggests what was dropped when it is said again', async () => {
  say('i will send the report by friday');
  say('i will call the bank', 5000);
  await expectTasks(['send the report by Friday', 'call the bank']);
  const [followUp] = context.routines.atWork(account);
  for (const status of ['paused', 'active']) context.routines.setStatus(account, followUp!.id, status);
  expect(context.routines.outputs.found()).toEqual([]);
  say('i will call the bank', 10_000);
  await expectTasks(['send the report by Friday', 'call the bank']);
  expect(context.routines.outputs.found()).toMatchObject([{ task: 'call the bank' }]);
});

it.each([
  ['no more what the user has deleted', () => context.todos.delete(account, suggested()[0]!.id_str), []],
  ['anew what people had dropped', () => say('we don’t need those chairs', 3000), ['order new chairs']],
])('suggests %s when it is said again', async (_, drop, again) => {
  say('i will order new chairs');
  // The routine has also written it down.
  await vi.waitFor(() => expect(context.files.recent(account, 9)).toHaveLength(1), READING_MS);
  drop();
  await vi.waitFor(() => expect(suggested()).toEqual([]), READING_MS);
  say('as i said i will order new chairs', 5000);
  say('i will call the bank', 9000);
  await expectTasks([...again, 'call the bank']);
  context.chats.delete(context.chats.find(account, session.chat)!);
});

it('turns on what works while the user listens once, and nothing that they have deleted', () => {
  const [first] = context.routines.atWork(account);
  context.routines.setStatus(account, first!.id, 'closed');
  context.routines.enableForListening(account);
  expect(context.routines.atWork(account)).toHaveLength(1);
});
