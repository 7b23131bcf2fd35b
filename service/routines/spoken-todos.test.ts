/*
 * Checks how tasks heard in a talk become to-dos, using a ServiceContext on a temporary directory,
 * so that naming a speaker, hearing an answer or deleting a chat reaches the to-dos through the
 * registered callbacks. Tests about people add speech first and then suggest a task at the same
 * moment and channel, because speaker and partner are looked up in the transcript around it.
 * Account and session are shared variables, filled anew before each test. Tests about deadlines
 * set the clock to the start of the session, since only a time still to come is kept.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CaptureChannel } from '../../common/capture.ts';
import { ServiceContext } from '../context.ts';
import type { SpokenTask } from '../language/talk/spoken-requests.ts';
import type { Session } from '../listening/sessions.ts';

let directory: string;
let context: ServiceContext;
let account: number;
let session: Session;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-spoken-todos-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada Byron' }, 'email'));
  // Starts at 1,800,000,000 seconds, a Friday at 08:00 UTC. Weekdays in the tasks are counted from
  // there.
  session = context.listenings.addEnded(account, 'Planning', 1_800_000_000, 60);
});
// Some tests pin the date, which would otherwise carry over into the next one. The context is
// closed before the directory under it is removed.
afterEach(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

/**
 * Gives no name, so the speakers are told apart by channel and show up as "Speaker 1" at the
 * microphone and "Speaker 2" behind the system audio.
 */
const say = (startMs: number, source: CaptureChannel) =>
  context.transcripts.add(session, [{ words: 'something', startMs, endMs: startMs + 500, source }]);
const suggest = (task: string, kind: SpokenTask['kind'], startMs: number, source: CaptureChannel) =>
  context.spokenTodos.suggest(session, { task, kind, startMs, source }).id_str;
/**
 * The list comes newest first, so it is turned round to match the order in which the tasks were
 * suggested.
 */
const contents = () =>
  context.todos
    .list(account, { limit: 9, offset: 0, order: 'created' })
    .map(({ content }) => content)
    .toReversed();
const name = (label: string, findPerson: () => ReturnType<typeof context.people.add>) =>
  context.speakers.assign({ session, speaker: { label }, key: crypto.randomUUID() }, findPerson);

// A promise belongs to whoever spoke, a request to their partner. The user counts as Speaker 1
// here, so "read my draft", asked by Speaker 2, becomes the user's own task without a prefix, and
// "my" becomes "Speaker 2’s".
it('says whose a to-do is, by name once the speaker has one', () => {
  say(0, 'microphone');
  say(1000, 'systemAudio');
  suggest('send you the report', 'promise', 0, 'microphone');
  suggest('send me the first draft on friday', 'request', 0, 'microphone');
  suggest('read my draft', 'request', 1000, 'systemAudio');
  suggest('call the bank', 'promise', 1000, 'systemAudio');
  suggest('send you the design of your page when you are back', 'promise', 1000, 'systemAudio');
  const changed = suggest('pay the rent', 'promise', 1000, 'systemAudio');
  // The text now differs from the one stored with the suggestion, which is how renaming knows to
  // leave it alone in all three checks below.
  context.todos.update(account, changed, { content: 'Ask who pays the rent' });
  const all = (anna: string) => [
    `Send ${anna} the report`,
    `${anna}: send me the first draft`,
    `Read ${anna}’s draft`,
    `${anna}: call the bank`,
    `${anna}: send me the design of my page when you are back`,
    'Ask who pays the rent',
  ];
  expect(contents()).toEqual(all('Speaker 2'));
  name('speaker_2', () => context.people.add(account, 'Anna'));
  expect(contents()).toEqual(all('Anna'));
  context.speakers.unassign({ session, speaker: { label: 'speaker_2' }, key: 'back' });
  expect(contents()).toEqual(all('Speaker 2'));
});

// Ben's request goes to Anna, the first other voice after him. In his own promise "my" turns into
// "their", as he is already named in front, and "you all" becomes "everybody" whoever the partner
// is.
it('says whose things they are where others talk', () => {
  const speak = (startMs: number, source: CaptureChannel, name: string) =>
    context.transcripts.add(session, [{ words: 'something', startMs, endMs: startMs + 500, source, name }]);
  speak(0, 'microphone', 'Ada');
  speak(1000, 'systemAudio', 'Ben');
  speak(2000, 'systemAudio', 'Anna');
  suggest('walk the dog in my week', 'request', 1000, 'systemAudio');
  suggest('ask my brother and tell you', 'promise', 1000, 'systemAudio');
  suggest('send you all a reminder', 'promise', 0, 'microphone');
  expect(contents()).toEqual(['Anna: walk the dog in Ben’s week', 'Ben: ask their brother and tell Anna', 'Send everybody a reminder']);
});

// The quoted part is split off before the pronouns are replaced, so "My sister" stays while "to
// you" becomes "to me".
it('leaves the words that explain a to-do as they were said', () => {
  say(0, 'microphone');
  say(1000, 'systemAudio');
  suggest('send them to you on friday (“My sister wants the photos by Monday”)', 'promise', 1000, 'systemAudio');
  expect(contents()).toEqual(['Speaker 2: send them to me (“My sister wants the photos by Monday”)']);
});

// A speaker marked as the user overrides the rule that the first speaker is the user, so the
// prefix moves from one to-do to the other.
it('takes for the user whom they call themselves', () => {
  say(0, 'microphone');
  say(1000, 'systemAudio');
  suggest('call the bank', 'promise', 0, 'microphone');
  suggest('pay the rent', 'promise', 1000, 'systemAudio');
  name('speaker_2', () => context.people.self(account));
  expect(contents()).toEqual(['Speaker 1: call the bank', 'Pay the rent']);
});

it('gives what somebody asked for to whom they call by name or who answers, not to the one who spoke before', () => {
  const speak = (startMs: number, source: CaptureChannel, name: string, words = 'something') =>
    context.transcripts.add(session, [{ words, startMs, endMs: startMs + 500, source, name }]);
  speak(0, 'systemAudio', 'Ben');
  speak(1000, 'microphone', 'Ada');
  // Nobody has answered yet, so Ben is only a guess from what came before, and the to-do stays
  // open for an answer.
  suggest('write the contract', 'request', 1000, 'microphone');
  expect(contents()).toEqual(['Ben: write the contract']);
  // Ada's own next words are no answer. Anna's at 3000 settle it, and Ben's at 4000 come too late
  // to change the partner again.
  speak(2000, 'microphone', 'Ada');
  speak(3000, 'systemAudio', 'Anna');
  speak(4000, 'systemAudio', 'Ben');
  expect(contents()).toEqual(['Anna: write the contract']);
  // The name right before "can you" outweighs the next voice, so Anna gets this although Ben
  // speaks at 6000.
  speak(5000, 'microphone', 'Ada', 'okay anna can you call the bank');
  speak(6000, 'systemAudio', 'Ben');
  suggest('call the bank', 'request', 5000, 'microphone');
  expect(contents().at(-1)).toBe('Anna: call the bank');
});

// With no second voice there is no partner to put in for "you", so the word stays.
it('names nobody where voices are not told apart', () => {
  say(0, 'microphone');
  suggest('call you on monday', 'promise', 0, 'microphone');
  expect(contents()).toEqual(['Call you']);
});

it('leaves with the meeting, unless the user has taken it over', () => {
  suggest('call the bank', 'promise', 0, 'microphone');
  // Promoting ends the suggestion stage, and only suggestions are deleted along with the chat.
  context.todos.promote(account, suggest('pay the rent', 'promise', 0, 'microphone'));
  const chat = context.chats.find(account, session.chat);
  if (chat) context.chats.delete(chat);
  expect(contents()).toEqual(['Pay the rent']);
});

it('follows what is corrected later, but not where the user has changed it', () => {
  vi.setSystemTime(new Date(1_800_000_000_000));
  const said = { task: 'call the bank on Monday', kind: 'promise', startMs: 0, source: 'microphone' } as const;
  const [open, changed, dropped, taken] = ['a', 'b', 'c', 'd'].map(() => context.spokenTodos.suggest(session, said));
  context.todos.update(account, changed!.id_str, { content: 'Call the bank, or write' });
  context.todos.promote(account, taken!.id_str);
  // The edited to-do no longer has its stored text, so the correction skips it entirely and its
  // deadline stays on Monday too.
  for (const { id_str } of [open!, changed!]) context.spokenTodos.correct(session, id_str, said.startMs, 'call the bank on Tuesday');
  for (const { id_str } of [dropped!, taken!]) context.spokenTodos.correct(session, id_str, said.startMs, undefined);
  const left = context.todos.some(
    account,
    [open!, changed!, dropped!, taken!].map(({ id_str }) => id_str),
  );
  // A missing deadline would read as 1970-01-01, a Thursday (4), and so can't pass for Monday (1)
  // or Tuesday (2).
  const dayOf = ({ deadline_at }: { deadline_at: number | null }) => new Date((deadline_at ?? 0) * 1000).getUTCDay();
  expect(left.map((todo) => [todo.content, dayOf(todo)])).toEqual([
    ['Call the bank', 2],
    ['Call the bank, or write', 1],
    ['Call the bank', 1],
  ]);
});

// Each row touches one field that alone must save the to-do from being dropped; its untouched twin
// has to go.
it.each<[changed: string, changes: Parameters<typeof context.todos.update>[2]]>([
  ['text', { content: 'Call the bank, or write' }],
  ['time', { deadline_at: 1_800_500_000 }],
  ['repetition', { recurrence: 'weekly' }],
  ['flag', { flagged: 1 }],
])('keeps what the talk drops where the user has changed its %s', (_, changes) => {
  vi.setSystemTime(new Date(1_800_000_000_000));
  const said = { task: 'call the bank on Monday', kind: 'promise', startMs: 0, source: 'microphone' } as const;
  const [changed, left] = [1, 2].map(() => context.spokenTodos.suggest(session, said).id_str) as [string, string];
  context.todos.update(account, changed, changes);
  for (const id of [changed, left]) context.spokenTodos.correct(session, id, said.startMs, undefined);
  expect(context.todos.some(account, [changed, left]).map(({ id_str }) => id_str)).toEqual([changed]);
});

it('takes a time for the deadline only where it says when to do it', () => {
  vi.setSystemTime(new Date(1_800_000_000_000));
  const tasks = [
    'move the meeting to Friday',
    'reserve a room from Monday to Wednesday',
    'book the van for Saturday at nine',
    'tell Anna that the train leaves at six',
    'water the plants every Monday',
    'hold the rooms till Wednesday, then let them',
    'ring the neighbours to say that we come at four',
    'ask Ben if he can take the van on Wednesday',
  ];
  for (const task of tasks) suggest(task, 'promise', 0, 'microphone');
  suggest('book the train on Friday, because of the price', 'promise', 0, 'microphone');
  // What follows "that" is set aside before the time is read, so "today" becomes the deadline
  // while "by Friday" stays in the text.
  suggest('write to them today that they have to sign by Friday', 'promise', 0, 'microphone');
  // Newest first: the letter, then the train, then the eight tasks in reverse.
  const [letter, last, ...others] = context.todos.list(account, { limit: 99, offset: 0, order: 'created' });
  expect([letter?.content, new Date((letter?.deadline_at ?? 0) * 1000).getUTCDay()]).toEqual([
    'Write to them that they have to sign by Friday',
    new Date().getUTCDay(),
  ]);
  // Here the time is part of the task, so the whole wording stays and the deadline is null. Case
  // is ignored because suggestions get capitals.
  expect(others.toReversed().map(({ content, deadline_at }) => [content.toLowerCase(), deadline_at])).toEqual(
    tasks.map((task) => [task.toLowerCase(), null]),
  );
  expect([last?.content, new Date((last?.deadline_at ?? 0) * 1000).getUTCDay()]).toEqual(['Book the train, because of the price', 5]);
});
