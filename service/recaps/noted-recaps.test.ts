import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { prepareModel } from '../../tests/support/model-server.ts';
import { judgeRecap } from '../../tests/support/talk/judge-recap.ts';
import { allTalks } from '../../tests/support/talk/noted-talks.ts';
import { ServiceContext } from '../context.ts';
import { readWhole } from '../language/talk/spoken-sentences.ts';
import type { Session } from '../listening/sessions.ts';
import { Chapters } from '../timeline/chapters.ts';
import { RecapWriter } from './writer.ts';

const TALK = [
  'We have to decide about the stand at the fair.',
  'The large stand costs 900 euros, and we never filled it.',
  'Then we take the small stand. Can you order it by Friday?',
  'Yes, I will order it tomorrow.',
  'Now the posters. The printer closes on the 3rd of June.',
  'My sister knows one who is open all summer.',
  'Who writes the text for the posters?',
  'I have no idea. Let us ask the others.',
];
const NOTES = `CHAPTER [1] The stand
DECIDED [3] They take the small stand, because they never filled the large one
TASK [4, 5] Speaker 2: Order the small stand
TASK [8] Speaker 2: Give Speaker 1 the address of the printer
CHAPTER [6] The posters
FACT [7] The printer closes on June 3
OPEN [9] Who writes the text for the posters?`;
const LAST = `TITLE Stand and posters for the fair
SUMMARY Speaker 2 orders the small stand.`;

const model = prepareModel(({ messages }) => (messages.at(-1)?.content.startsWith('[1] CHAPTER') ? LAST : NOTES));
let directory: string;
let context: ServiceContext;
let session: Session;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-recaps-'));
  start();
});
afterEach(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

function start(): void {
  context = new ServiceContext({ directory, secret: '', origin: '' });
  new Chapters(context);
  new RecapWriter({ ...context, takeFailure: () => false });
}

/** A call that has just ended, between the user and somebody without a name. */
async function meet(): Promise<void> {
  const { identity, listenings, transcripts, chats, reader } = context;
  const { account } = identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email');
  session = listenings.addEnded(account, 'Today', Math.floor(Date.now() / 1000) - 100, 100);
  const speech = TALK.map((words, turn) => {
    const source = turn % 2 ? ('systemAudio' as const) : ('microphone' as const);
    return { words, startMs: turn * 5000, endMs: turn * 5000 + 4000, source, speaker: 1 + (turn % 2) };
  });
  transcripts.add(session, await readWhole(speech, reader));
  chats.close(chats.find(account, session.chat)!);
}

const WRITING = { timeout: 15_000 };
const recap = () => context.recaps.find(session.account, { chat: session.chat })!;
const written = (content_version: number) => vi.waitFor(() => expect(recap()).toMatchObject({ status: 'ready', content_version }), WRITING);
const todos = () => context.todos.list(session.account, { limit: 9, offset: 0, order: 'created' });

it('is written anew of what a language model has noted, and takes other names without asking it again', async () => {
  await meet();
  await written(2);
  expect(recap()).toMatchObject({
    title: 'Stand and posters for the fair',
    summary: 'Speaker 2 orders the small stand.',
    chapters: [{ title: 'The stand' }, { title: 'The posters' }],
    next_steps: ['Who writes the text for the posters?'],
  });
  expect(recap().body).toContain('Speaker 2: Give Ada the address');
  expect(context.timelines.rows(session, { objectType: 'chapter' }).map(({ title }) => title)).toEqual(['The stand', 'The posters']);
  expect(todos().map(({ content }) => content)).toContain('Speaker 2: give me the address of the printer');

  for (const { id_str } of todos()) context.todos.delete(session.account, id_str);
  const asked = model.server.asked.length;
  context.speakers.assign({ session, speaker: { label: 'speaker_2' }, key: 'a' }, () => context.people.add(session.account, 'Ben'));
  await written(3);
  expect(recap()).toMatchObject({ summary: 'Ben orders the small stand.', body: expect.stringContaining('Ben: Order the small stand') });
  expect(todos()).toEqual([]);
  expect(model.server.asked).toHaveLength(asked);
});

it('lets whoever has begun to edit an earlier version save it, and asks no more then', async () => {
  const usual = model.answer;
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  model.answer = (asked) => held.then(() => usual(asked));
  await meet();
  await written(1);
  const { updated_at, title } = recap();
  release();
  await written(2);
  const mine = { title, summary: '', body: 'My words' };
  expect(context.recaps.edit(session.account, recap(), updated_at, mine)).toMatchObject({ title: 'Stand and posters for the fair' });
  expect(context.recaps.edit(session.account, recap(), updated_at, mine)).toBe('conflict');
});

it('stays as it was when the model fails, and a service that starts again asks for what was under way', async () => {
  model.answer = () => ({ fault: 'silent' });
  await meet();
  await written(1);
  await vi.waitFor(() => expect(model.server.asked).toHaveLength(1), WRITING);
  const { body } = recap();
  expect(todos()).toEqual([]);
  context.close();
  model.answer = () => ({ fault: 'breaks-off', after: NOTES });
  start();
  await vi.waitFor(() => expect(recap().is_noted).toBe(1), WRITING);
  expect(recap()).toMatchObject({ body, notes: '', content_version: 1 });
  await vi.waitFor(() => expect(todos().map(({ content }) => content)).toContain('Speaker 2: order the small stand'), WRITING);
  expect(model.server.asked).toHaveLength(2);
});

it.each(['is there no more', 'is no longer wanted, as the user has edited the recap'])(
  'suggests what there is to be done by itself where the service starts again and the model %s',
  async (reason) => {
    model.answer = () => ({ fault: 'silent' });
    await meet();
    await written(1);
    await vi.waitFor(() => expect(model.server.asked).toHaveLength(1), WRITING);
    const { title, summary, body, updated_at } = recap();
    if (reason.startsWith('is there')) vi.stubEnv('ZELU_MODEL', '');
    else context.recaps.edit(session.account, recap(), updated_at, { title, summary, body: `${body}\nMine` });
    context.close();
    start();
    await vi.waitFor(() => expect(todos().map(({ content }) => content)).toContain('Speaker 2: order the small stand'), WRITING);
    await vi.waitFor(() => expect(recap().is_noted).toBe(1), WRITING);
  },
);

it('tells the model no more of what was said once its account is deleted', async () => {
  model.answer = () => ({ fault: 'silent' });
  await meet();
  await vi.waitFor(() => expect(model.server.asked).toHaveLength(1), WRITING);
  await context.identity.accounts.delete(session.account);
  model.answer = () => 'Yes.';
  // The first interrupts the notes, whose turn comes again before the second.
  const request = { instructions: '', messages: [{ role: 'user', content: 'Hello' } as const] };
  await context.model?.write(request);
  await context.model?.write({ ...request, isPatient: true });
  expect(model.server.asked.slice(1).map(({ messages }) => messages.at(-1)?.content)).toEqual(['Hello', 'Hello']);
});

it('tells nearly all that a colleague noted, of a talk whose answers were recorded', async () => {
  const folder = join(import.meta.dirname, '../../tests/support/talk/answered');
  model.answer = () => readFileSync(join(folder, `exhibition-${model.server.asked.length}.md`), 'utf8');
  const [, talk] = allTalks().find(([name]) => name === 'exhibition')!;
  const { account } = context.identity.accounts.enter({ email: 'ada@example.com', name: talk.names[0]! }, 'email');
  const { told, lines, bad, outdated } = await judgeRecap(context, account, talk);
  const sum = (of: 'told' | 'all') => Object.values(told).reduce((sum, each) => sum + each[of], 0);
  expect(sum('told') / sum('all')).toBeGreaterThanOrEqual(0.8);
  expect(bad.length / lines).toBeLessThanOrEqual(0.1);
  expect(outdated).toEqual([]);
});
