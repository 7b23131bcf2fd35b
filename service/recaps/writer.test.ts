/*
 * Checks the recap writer end to end, with a real service context in a temporary directory. Speech
 * goes in through the transcripts, and closing the session or a long silence sets the writer off
 * by the listeners it has registered. Tests then move a faked clock forward and read the stored
 * recaps back. The variables below are filled anew before each test, so no test depends on what
 * another has stored.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { BUDGET, HIRING, spoken, TRAVEL } from '../../tests/support/meeting.ts';
import type { Chats } from '../chat/chats.ts';
import { ServiceContext } from '../context.ts';
import type { ListeningSessions, Session } from '../listening/sessions.ts';
import type { Transcripts } from '../listening/transcripts.ts';
import type { Recaps } from './recaps.ts';
import { RecapWriter } from './writer.ts';

let directory: string;
let context: ServiceContext;
let listenings: ListeningSessions;
let transcripts: Transcripts;
let recaps: Recaps;
let session: Session;
let chats: Chats;

beforeEach(() => {
  // setImmediate stays real, because the writer awaits it between its steps and would stand still
  // if it were faked. Advancing the clock is therefore not enough to finish a recap, and the tests
  // also wait with vi.waitFor.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date('2026-12-30T11:00:00Z') });
  directory = mkdtempSync(join(tmpdir(), 'zelu-recaps-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ chats, listenings, transcripts, recaps } = context);
  const { account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email');
  // Nobody keeps the instance: its constructor registers it with the chats, transcripts and
  // speakers of the context, and that is how it hears of what the tests do.
  new RecapWriter({ ...context, takeFailure: () => false });
  const device = { id: 'd', type: 'desktop', name: 'd' };
  session = listenings.begin({ account, run: 'a', device, title: 'Today', proactiveVariant: '', meetingOccurrenceId: '' });
});
afterEach(() => {
  vi.useRealTimers();
  // Closed before its directory is removed, as the store has its files there.
  context.close();
  rmSync(directory, { recursive: true });
});

/** Somebody speaks every second, from that second on. */
const say = async (texts: readonly string[], second: number) => transcripts.add(session, await spoken(texts, context.reader, second));
/**
 * The status is part of each line, so waiting for "ready" also waits for the writing to end.
 */
const all = () => recaps.list(session.account, session.chat).map(({ kind, status, title }) => `${kind} ${status}: ${title}`);
/**
 * Without an id, the name means the recap of the whole session, never that of a part.
 */
const own = () => recaps.find(session.account, { chat: session.chat })!;
/** As long as a busy machine may take. */
const WRITING_MS = 15_000;
/** Words arrive a little after they were said. */
const expectRecaps = async (expected: readonly string[]) => {
  await vi.advanceTimersByTimeAsync(5000);
  await vi.waitFor(() => expect(all()).toEqual(expected), WRITING_MS);
};

it.each([
  ['leaves nothing to read where nobody spoke', [], 0],
  ['is news where somebody did', BUDGET, 1],
])('%s', async (_, texts, is_unread) => {
  await say(texts, 0);
  await vi.advanceTimersByTimeAsync(20_000);
  listenings.close(listenings.open(session.account)!);
  // Closing puts a message with the recap's card into the chat, which is unread in both cases at
  // first. Only a text of "no_signal" marks it read again, in the same step that stores the recap
  // as ready.
  expect(chats.find(session.account, session.chat)).toMatchObject({ is_unread: 1 });
  await vi.advanceTimersByTimeAsync(5000);
  await vi.waitFor(() => expect(own().status).toBe('ready'), WRITING_MS);
  expect(chats.find(session.account, session.chat)).toMatchObject({ is_unread });
});

it('writes of a part when nobody has spoken for ten minutes, while the session goes on', async () => {
  await vi.advanceTimersByTimeAsync(20_000);
  await say(BUDGET, 0);
  // The silence counts from when the words were added, not from when they were said: nine minutes
  // are too few, and the one after them makes ten.
  await vi.advanceTimersByTimeAsync(9 * 60_000);
  expect(all()).toEqual([]);
  await vi.advanceTimersByTimeAsync(60_000);
  await expectRecaps(['episode ready: Budget, money and invoice']);
  // Second 700 is more than ten minutes after the first talk, so this becomes a second stretch.
  // The first episode exists already; closing begins only the missing one, and having episodes
  // turns the whole recap into a "session_rollup".
  await say(TRAVEL, 700);
  listenings.close(listenings.open(session.account)!);
  const parts = ['episode ready: Budget, money and invoice', 'episode ready: Hotel, flight and airport'];
  await expectRecaps([...parts, 'session_rollup ready: Budget, hotel and money']);
});

it('writes of no part once the session has ended', async () => {
  await vi.advanceTimersByTimeAsync(20_000);
  await say(BUDGET, 0);
  listenings.close(session);
  await expectRecaps(['session_full ready: Budget, money and invoice']);
  // Longer than the silence timer that the speech has started. When that fires, the writer sees
  // that the session has an end and begins no episode.
  await vi.advanceTimersByTimeAsync(11 * 60_000);
  await expectRecaps(['session_full ready: Budget, money and invoice']);
});

it('takes up what a device delivers after the end, but leaves alone what the user has written', async () => {
  await say(BUDGET, 0);
  listenings.close(session);
  await expectRecaps(['session_full ready: Budget, money and invoice']);
  const { content_version, updated_at } = own();
  await say(HIRING, 20);
  await expectRecaps(['session_full ready: Candidate, budget and money']);
  // One more, not several: a recap already waiting for its turn isn't queued twice, and an equal
  // text isn't stored again.
  expect(own().content_version).toBe(content_version + 1);
  expect(own().updated_at).toBeGreaterThan(updated_at);

  recaps.edit(session.account, { chat: session.chat }, own().updated_at, { title: 'Mine', summary: '', body: 'My words' });
  await say(TRAVEL, 40);
  // Nothing is to change, so there is nothing to wait for but time in which a wrong rewrite would
  // show.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(own()).toMatchObject({ title: 'Mine', body: 'My words' });
});

it('begins anew where a session goes on after all, and shows itself once in its chat', async () => {
  await say(BUDGET, 0);
  listenings.close(session, true);
  await expectRecaps(['session_full ready: Budget, money and invoice']);
  // Reopening sets the end back to 0, which puts the recap back to "processing" and drops its
  // notes. The next close finds this recap and its card, and adds no second message.
  listenings.reopen(listenings.ofRun(session.account, 'a')!);
  // Until the session ends, it has none.
  expect(all()).toEqual([]);
  await say(HIRING, 20);
  listenings.close(listenings.open(session.account)!);
  await expectRecaps(['session_full ready: Candidate, budget and money']);
  expect(chats.messages.recent(chats.find(session.account, session.chat)!, 9)).toHaveLength(1);
});

it('writes once there is room where a full disk could not even take its failure', async () => {
  const full = () => {
    throw new Error('database or disk is full');
  };
  // The second refusal hits the attempt to store the failure itself. Later calls reach the real
  // method again.
  const change = vi.spyOn(recaps, 'change').mockImplementationOnce(full).mockImplementationOnce(full);
  await say(BUDGET, 0);
  listenings.close(session);
  await vi.advanceTimersByTimeAsync(5000);
  await vi.waitFor(() => expect(change).toHaveBeenCalledTimes(2));
  // As long as the writer pauses before it tries again.
  await vi.advanceTimersByTimeAsync(10_000);
  await expectRecaps(['session_full ready: Budget, money and invoice']);
});

it('gives a session one name: its own, until the user chooses another', async () => {
  const name = { chat: session.chat };
  const chat = () => chats.find(session.account, session.chat)!;
  await say(BUDGET, 0);
  listenings.close(session);
  await expectRecaps(['session_full ready: Budget, money and invoice']);
  expect(chat().title).toBe(own().title);
  // The user begins to edit the recap, and names the session meanwhile.
  const { updated_at, title, summary } = own();
  chats.rename(chat(), 'Board meeting');
  expect(own().title).toBe('Board meeting');
  // The old updated_at is still accepted, so a rename doesn't count as a competing edit, and the
  // outdated title sent along doesn't undo it. The edit itself does count: the same updated_at is
  // a conflict below.
  expect(recaps.edit(session.account, name, updated_at, { title, summary, body: 'My words' })).toMatchObject({
    title: 'Board meeting',
    body: 'My words',
  });
  expect(recaps.edit(session.account, name, updated_at, { title, summary, body: 'Too late' })).toBe('conflict');
});

it('keeps the name that the user gave while the recap was being written', async () => {
  await say(BUDGET, 0);
  listenings.close(session);
  // The recap is still "processing", so the rename can't be passed on to it now. The writer looks
  // up the chat's name when it stores the text.
  chats.rename(chats.find(session.account, session.chat)!, 'Board meeting');
  await expectRecaps(['session_full ready: Board meeting']);
  await say(HIRING, 20);
  await vi.advanceTimersByTimeAsync(10_000);
  expect([own().title, chats.find(session.account, session.chat)?.title]).toEqual(['Board meeting', 'Board meeting']);
});

it.each(['since it was written', 'while it was being written'])('names in the recap who was named %s', async (when) => {
  const { people, reader, speakers, recapTodos } = context;
  // Turns alternate between two sources, to have two speakers of whom the second can be named.
  const turns = (await spoken(BUDGET, reader)).map((said, turn) => ({ ...said, source: turn % 2 ? 'microphone' : 'systemAudio' }) as const);
  transcripts.add(session, turns);
  const nameThem = async () =>
    void speakers.assign({ session, speaker: { label: 'speaker_2' }, key: 'a' }, () => people.add(session.account, 'Anna'));
  // Otherwise the naming happens inside suggestNew, after the text was made with "Speaker 2" and
  // before it is stored. The recap has left the waiting set by then, so it can be queued once more
  // and is written again with the name.
  const isWritten = when.startsWith('since');
  // The text stands by then.
  if (!isWritten) vi.spyOn(recapTodos, 'suggestNew').mockImplementationOnce(nameThem);
  listenings.close(session);
  await expectRecaps(['session_full ready: Budget, money and invoice']);
  if (isWritten) {
    expect(own().body).toContain('Speaker 2: ');
    await nameThem();
  }
  await vi.advanceTimersByTimeAsync(5000);
  // The title is the same before and after the naming, so only the body shows that the second
  // writing is done.
  await vi.waitFor(() => expect(own().body).toContain('Anna: '));
  expect(own().body).not.toContain('Speaker 2');
});
