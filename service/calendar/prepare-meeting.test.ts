import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CalendarEntry } from '../../common/calendar/meeting.ts';
import { spoken } from '../../tests/support/meeting.ts';
import { ServiceContext } from '../context.ts';
import type { Session } from '../listening/sessions.ts';
import { findEarlier, prepareMeeting } from './prepare-meeting.ts';
import { renewPreparations } from './renew-preparations.ts';

const HOUR = 3600;
const DAY = 24 * HOUR;
const timeZone = 'UTC';

let directory: string;
let context: ServiceContext;
let account: number;
let now: number;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-05-06T10:00:00Z') });
  now = Date.now() / 1000;
  directory = mkdtempSync(join(tmpdir(), 'zelu-preparing-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email'));
});
afterEach(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

const meet = (title: string, days: number, ...people: readonly string[]): CalendarEntry => ({
  ...{ uid: `${title} ${days}`, plannedAt: null, title, startsAt: now + days * DAY, endsAt: now + days * DAY + HOUR, isAllDay: false },
  ...{
    zone: '',
    people: people.map((name) => ({ name, email: '' })),
    organiser: null,
    place: '',
    notes: '',
    isCancelled: false,
    changedAt: 0,
  },
});

/** Has a calendar with these meetings, and holds the past ones. Each is there once its recap is written. */
async function plan(...meetings: readonly CalendarEntry[]): Promise<void> {
  const calendar = context.calendar.begin({ account, source: 'googlecalendar', device: '' });
  calendar.add(meetings);
  calendar.finish();
  for (const { title, startsAt } of meetings) if (startsAt < now) await hold(startsAt, { summary: `About ${title}.` });
}

async function hold(startedAt: number, told: { summary: string; next_steps?: readonly string[] }, ...said: string[]): Promise<Session> {
  const session = context.listenings.addEnded(account, 'Session', startedAt, HOUR);
  context.transcripts.add(session, await spoken(said, context.reader));
  const recap = context.recaps.begin(session, { id: '', kind: 'session_full', started_at: startedAt, end_at: startedAt + HOUR });
  context.recaps.change(recap, { status: 'ready', ...told });
  return session;
}

const coming = () => context.calendar.between(account, now, now + DAY)[0]!;
const prepare = () => prepareMeeting(account, coming(), { now, timeZone }, context);
const before = async () => (await findEarlier(account, coming(), context)).map(({ summary }) => summary);

it('goes by the earlier meetings of the same name before others with somebody from there', async () => {
  const guests = ['Ben', 'Cleo', 'Dina'];
  await plan(
    ...[meet('Contoso call', -9, ...guests), meet('Contoso call', -6), meet('Launch check', -1, 'Ben', 'Emil')],
    meet('Contoso call', 0.5, ...guests),
  );
  expect(await before()).toEqual(['About Contoso call.', 'About Contoso call.']);
});

it('goes by the sessions that share most people where a meeting is the first of its name', async () => {
  await plan(
    ...[meet('Both', -8, 'Ben', 'Cleo'), meet('All hands', -2, 'Ben', 'Emil', 'Fay'), meet('One', -5, 'Ben'), meet('Others', -1, 'Emil')],
    meet('Offer', 0.5, 'Ben', 'Cleo'),
  );
  expect(await before()).toEqual(['About Both.', 'About One.', 'About All hands.']);
});

it('leaves out what others have to do who aren’t invited, and what was settled with them about something else', async () => {
  await plan(meet('Launch', -1, 'Ben', 'Emil'), meet('Offer', 0.5, 'Ben'));
  const [recap] = context.recaps.latest(account, 1);
  context.recaps.change(recap!, { next_steps: ['Emil: call the bank', 'Ben: count the chairs'] });
  expect((await prepare()).gist).toEqual(['Ben: count the chairs']);
});

it('begins with what the user still has to do', async () => {
  await plan(meet('Launch', 0.5, 'Ben'));
  const session = await hold(now - DAY, { summary: 'We began.' });
  context.chats.rename(context.chats.find(account, session.chat)!, 'Launch');
  const tasks = ['Ben: count the chairs', 'Send Ben the drawing'].map((task, place) => ({
    ...{ task, kind: 'promise' as const, said: { startMs: place * 1000, source: 'microphone' as const } },
  }));
  await context.recapTodos.suggestNew(session, tasks);
  expect((await prepare()).gist).toEqual(['Send Ben the drawing', 'Ben: count the chairs', 'We began.']);
});

it('tells only what concerns the meeting: what names who comes or its thing, and not what any meeting is called', async () => {
  await plan(
    ...[meet('Budget review', -2, 'Emil', 'Fay', 'Ben Voss'), meet('Harbour museum: offer', -3, 'Emil')],
    meet('Harbour museum: review', 0.5, 'Ben Voss'),
  );
  const next_steps = ['Who tells Ben about the fair?', 'Who orders the review copies?'];
  context.recaps.change(context.recaps.latest(account, 1)[0]!, { next_steps });
  for (const content of ['Ask Ben about the lift', 'Write the review', 'Call Ben Lind']) context.todos.create(account, { content });
  expect((await prepare()).gist).toEqual(['Ask Ben about the lift', 'About Harbour museum: offer.', 'Who tells Ben about the fair?']);
});

it('prepares a first meeting from what others have said of it, and what the user has told', async () => {
  await plan(meet('Weekly', -1, 'Emil'), meet('Tanner’s Yard', 0.5, 'Jonny Tanner'));
  const body = '## Who does what\n\n- Emil: I’ll ask Jonny for the price.\n- Emil: I’ll count the chairs.';
  context.recaps.change(context.recaps.latest(account, 1)[0]!, { body });
  const chat = context.chats.create(account, { type: 'main_chat' });
  context.chats.messages.add(chat, { role: 'user', text: 'The hall costs 400. Tanner’s beer is fine in the foyer only.' }, true);
  expect((await prepare()).gist).toEqual(['Emil: I’ll ask Jonny for the price.', 'Tanner’s beer is fine in the foyer only.']);
});

it('writes nothing where nothing was said before', async () => {
  await plan(meet('Others', -1, 'Emil'), meet('Offer', 0.5, 'Ben'));
  expect(await prepare()).toEqual({ earlier: [], gist: [] });
  expect(context.files.recent(account, 1)).toEqual([]);
});

it('leaves nothing of a deleted session in what was prepared, but for what the user has written', async () => {
  await plan(meet('Offer', 0.5, 'Ben'), meet('Offer', 0.7, 'Ben'));
  const { chats, files, listenings, preparations } = context;
  chats.clearAlso(({ id }) => listenings.deleteOfChat(account, id));
  const talk = async (days: number, summary: string) => {
    const session = await hold(now - days * DAY, { summary });
    return chats.rename(chats.find(account, session.chat)!, 'Offer');
  };
  const [one, other] = [await talk(3, 'Ben is ill.'), await talk(2, 'We go on.')];
  const [own, edited] = context.calendar.between(account, now, now + DAY);
  const write = async (meeting = own!) => (await prepareMeeting(account, meeting, { now, timeZone }, context)).file!;
  const [file, page] = [await write(), await write(edited)];
  await write();
  await files.publish(account, page.id, Buffer.from('Ben is ill. I know.'), { cause: 'user_edit', turns: 0, chat: null }, () => {});
  const textOf = async (id: string) => files.readText(account, files.find(account, id)!);
  expect(await textOf(file.id)).toContain('Ben is ill.');

  renewPreparations(context);
  chats.delete(one);
  const gists = () => [own, edited].map((meeting) => preparations.find(account, meeting!.occurrenceId)?.gist);
  await expect.poll(gists).toEqual(['We go on.', 'We go on.']);
  expect([await textOf(file.id), await textOf(page.id)]).toEqual([expect.not.stringContaining('Ben is ill'), 'Ben is ill. I know.']);
  expect(files.versions(file.id)).toHaveLength(1);
  await expect
    .poll(() => readdirSync(join(directory, 'files', String(account))).filter((name) => name.startsWith(file.id)))
    .toHaveLength(1);

  chats.delete(other);
  await expect.poll(() => files.find(account, file.id)).toBeUndefined();
  await expect.poll(gists).toEqual([undefined, '']);
});

it.each([
  ['Who writes the offer for Contoso?', 'ben writes the offer for contoso', true],
  ['Who writes the offer for Contoso?', 'we still do not know who writes the offer for contoso', false],
  ['Who writes the offer for Contoso?', 'the weather in lisbon was lovely', false],
  ['When do we launch?', 'we launch on the second of june', true],
  ['When do we launch?', 'the launch is important', false],
])('asks “%s” again unless it was answered since: “%s”', async (question, said, isAnswered) => {
  await plan(meet('Offer', 0.5, 'Ben'));
  const told = { summary: 'We began.', next_steps: [question] };
  context.chats.rename(context.chats.find(account, (await hold(now - 5 * DAY, told)).chat)!, 'Offer');
  expect((await prepare()).gist).toEqual([question, 'We began.']);
  await hold(now - DAY, { summary: 'Another talk.' }, said);
  expect((await prepare()).gist).toEqual(isAnswered ? ['We began.'] : [question, 'We began.']);
});
