/*
 * Runs routines in a service with a directory of its own and a faked date, and reads what they
 * write into their chats and which events the broker passes on. A test creates routines and data,
 * moves the date, lets the clock look, and then waits for the texts, since the work can go on
 * after the look was started. The helpers share the context, the clock, the account, the failures
 * and the events, which are set anew before each test. Only the date is faked, so the waiting
 * itself goes by real timers.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CalendarEntry } from '../../common/calendar/meeting.ts';
import { ChatMessageReference } from '../../common/services/chat/chat.ts';
import type { BrokerEvent } from '../broker.ts';
import { ServiceContext } from '../context.ts';
import { RecapWriter } from '../recaps/writer.ts';
import { RoutinesAtWork } from './at-work.ts';
import { RoutineClock } from './clock.ts';
import type { RoutinePlan } from './plan.ts';

/**
 * In winter Lisbon has the same time as UTC, so 09:00Z in these tests is nine o'clock for the
 * user.
 */
const ZONE = 'Europe/Lisbon';
/**
 * Days count from Sunday as 0 and times are minutes after midnight: Monday to Friday at 540, which
 * is nine.
 */
const WEEKDAYS = { weekdays: [1, 2, 3, 4, 5], times: [9 * 60] };
/**
 * Deadlines, meetings and lastRunAt are in seconds, but nextRunAt is in milliseconds and is
 * compared with Date.parse directly.
 */
const seconds = (time: string) => Date.parse(time) / 1000;

let directory: string;
let context: ServiceContext;
let clock: RoutineClock;
let account: number;
let failures: number;
let events: BrokerEvent[];

/** Begins where the last service has ended. */
function startService(): void {
  // A test that calls this again after closing the context opens the same directory, so its
  // routines and chats are still there. The account is entered with the same address, because the
  // ids from before are looked up under it.
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email'));
  new RoutinesAtWork(context);
  // Each question takes one off the count, whether or not it answers yes. With 0 at the start
  // nothing fails, and the count just goes on below zero.
  clock = new RoutineClock(context, () => failures-- > 0);
  // The subscription belongs to the new context, so every start needs its own. The list isn't
  // emptied here: after a restart it still holds the events from before.
  context.broker.subscribe(account, (event) => events.push(event));
}

// The date is set before the service starts, so that its first look at the time already sees the
// faked one. The time zone has to come after the start, which is where the account is entered.
// Nine o'clock is then half an hour away.
beforeEach(() => {
  // A Wednesday, in the morning in Lisbon.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T08:30:00Z') });
  directory = mkdtempSync(join(tmpdir(), 'zelu-clock-'));
  failures = 0;
  events = [];
  startService();
  context.routines.setTimeZone(account, ZONE);
});
afterEach(() => {
  // The service is closed while its directory still exists, and only then is the directory
  // removed.
  context.close();
  vi.useRealTimers();
  rmSync(directory, { recursive: true });
});

/**
 * Routines are active at once, so a test needs no further step before their time comes. Those
 * without a name of their own are all "My routine", which is also what their banners say.
 */
const create = (plan: RoutinePlan, name = 'My routine') =>
  context.routines.create(account, { name, tagline: '', goal: '', icon: '', plan }, crypto.randomUUID(), 'active').id;
/**
 * The newest message comes first from the store, so the list is turned round: tests add what they
 * expect next at the end.
 */
const texts = (id: string) =>
  context.chats.messages
    .recent(context.chats.findOfRoutine(account, id)!, 99)
    .map(({ text }) => text)
    .reverse();
/**
 * The look isn't awaited, so its effects are checked with a waiting expectation. Where a test
 * expects that nothing happens, it awaits a look of its own, since an empty chat could otherwise
 * just mean that the work isn't done. Setting the system time alone moves the date without any
 * look.
 */
const setClock = (time: string) => {
  vi.setSystemTime(new Date(time));
  clock.look();
};
/** The first one waits until the service can read. */
const expectTexts = (id: string, expected: readonly unknown[]) => vi.waitFor(() => expect(texts(id)).toEqual(expected), 10_000);

it('tells at its time what is due until it works again, and clears its mark when that was read', async () => {
  context.todos.create(account, { content: 'Call the bank', deadline_at: seconds('2026-12-30T22:00Z') });
  // Noon on the 31st is after the next run, at nine that day, so the first run leaves this one
  // out. The second run counts two, because the bank is overdue by then and still open.
  context.todos.create(account, { content: 'Pay the rent', deadline_at: seconds('2026-12-31T12:00Z') });
  const id = create({ when: WEEKDAYS, jobs: ['todos'] });
  const entry = () => context.routines.find(account, id);
  expect(entry()).toMatchObject({ triggerText: 'Weekdays at 9:00 am', nextRunAt: Date.parse('2026-12-30T09:00Z'), unviewed: false });

  // One second after the time the run is due, and the next time moves on to the 31st.
  setClock('2026-12-30T09:00:01Z');
  await expectTexts(id, ['One thing is due.']);
  expect(entry()).toMatchObject({ nextRunAt: Date.parse('2026-12-31T09:00Z'), unviewed: true });
  expect(events.filter(({ module }) => module === 'push')).toMatchObject([{ payload: { title: 'My routine', body: 'Call the bank' } }]);
  context.routines.markRead(account, id);
  expect(entry()?.unviewed).toBe(false);

  setClock('2026-12-31T09:00:01Z');
  await expectTexts(id, ['One thing is due.', '2 things are due.']);
  // The chat gives the number of things, while the banner names the first and counts the rest: two
  // things are one name "and 1 more".
  expect(events.findLast(({ module }) => module === 'push')).toMatchObject({ payload: { body: 'Call the bank, and 1 more' } });
});

it('goes by the clock where the user is', () => {
  const id = create({ when: WEEKDAYS, jobs: ['todos'] });
  const next = () => new Date(context.routines.find(account, id)?.nextRunAt ?? 0).toISOString();
  context.routines.setTimeZone(account, 'America/New_York');
  // Nine in New York is 14:00 UTC in winter.
  expect(next()).toBe('2026-12-30T14:00:00.000Z');
  context.routines.setStatus(account, id, 'paused');
  // The zone changes while the routine is paused, and the next time has to follow it once the
  // routine is active again. Nine in Tokyo is midnight UTC, which has passed on the 30th, so the
  // 31st is the next one.
  context.routines.setTimeZone(account, 'Asia/Tokyo');
  context.routines.setStatus(account, id, 'active');
  expect(next()).toBe('2026-12-31T00:00:00.000Z');
});

it('shows no banner where the user wants none, and tells that it has run', async () => {
  const id = create({ when: WEEKDAYS, jobs: ['reminder'], words: 'water the plants' });
  context.routines.settings.change(account, id, { is_silent: 1 });
  setClock('2026-12-30T09:00Z');
  await expectTexts(id, ['Water the plants']);
  expect(events.filter(({ module }) => module === 'push')).toEqual([]);
  // Being silent keeps back the push event only. The message is written, and the event that tells
  // of the run goes out with the id of the routine.
  expect(events.filter(({ module }) => module === 'proactive')).toMatchObject([{ case: 'executed', payload: { sidekickId: id } }]);
});

it('makes up the last time that a service has missed, says so, and runs once for each time', async () => {
  const id = create({ when: WEEKDAYS, jobs: ['todos', 'reminder'], words: 'water the plants' });
  context.close();
  // The service is away from before nine on the 30th until noon on Tuesday the 5th. That misses
  // five times, on 30 and 31 December and 1, 4 and 5 January, and only the last one is made up.
  vi.setSystemTime(new Date('2027-01-05T12:00Z'));
  startService();
  await expectTexts(id, ['This was meant for today, Tuesday, January 5, at 9:00 am.\n\nWater the plants']);
  // The banner has the same words as the message, with a space where the chat has an empty line.
  // Its title is "Reminder", not the name of the routine.
  const banner = { title: 'Reminder', body: 'This was meant for today, Tuesday, January 5, at 9:00 am. Water the plants' };
  await vi.waitFor(() => expect(events.filter(({ module }) => module === 'push')).toMatchObject([{ payload: banner }]));
  // Somebody sets the clock back.
  setClock('2027-01-05T08:59Z');
  // Nine o'clock on the 5th has been worked off already. Made the next time once more, it comes
  // due again, but must not write a second message.
  context.routines.setNextTime(account, seconds('2027-01-05T09:00Z'));
  setClock('2027-01-05T09:00:30Z');
  // The next time moving on to the 6th is the sign that the look has dealt with the 5th. Counting
  // the texts before that would say nothing.
  await vi.waitFor(() => expect(context.routines.find(account, id)?.nextRunAt).toBe(Date.parse('2027-01-06T09:00Z')));
  expect(texts(id)).toHaveLength(1);
});

it('tells at once what several routines have made up, and only the next time what is due again so soon', async () => {
  const names = ['Plants', 'Rent', 'Stretch'];
  const ids = names.map((name, place) => {
    // The places 0, 1 and 2 give 540, 600 and 660: nine, ten and eleven o'clock.
    const when = { weekdays: [1, 2, 3, 4, 5], times: [(9 + place) * 60] };
    return create({ when, jobs: ['reminder'], words: name.toLowerCase() }, name);
  });
  context.close();
  // A Monday, ten minutes before the first
  vi.setSystemTime(new Date('2027-01-04T08:50Z'));
  startService();
  // All three have missed Friday and write it into their chats, also the one that is due again in
  // ten minutes. They differ only in their banners.
  for (const id of ids) await expectTexts(id, [expect.stringContaining('This was meant for')]);
  const banners = () => events.filter(({ module }) => module === 'push');
  // "Plants" is missing here, because its own run at nine brings a banner anyway. The other two
  // share one, which is marked as missed.
  const news = { title: '2 routines have news', body: 'Rent and Stretch', eventType: 'missed' };
  await vi.waitFor(() => expect(banners()).toMatchObject([{ payload: news }]));
  setClock('2027-01-04T09:00:01Z');
  // The empty object stands for the shared banner from before and fits anything. The length of the
  // list counts too, so there must be exactly two.
  await vi.waitFor(() => expect(banners()).toMatchObject([{}, { payload: { title: 'Reminder', body: 'Plants', eventType: '' } }]));
});

it('leaves what it has missed to the next run where that comes soon', async () => {
  context.todos.create(account, { content: 'Call the bank', deadline_at: seconds('2026-12-30T12:00Z') });
  const id = create({ when: WEEKDAYS, jobs: ['todos'] });
  context.close();
  // Half an hour before the next time, the missed run of the 30th isn't made up. The reminders in
  // the test above were, even ten minutes before theirs, but to-dos are still there at nine, when
  // the overdue one is told without any word about a missed time.
  vi.setSystemTime(new Date('2026-12-31T08:30Z'));
  startService();
  // This look is awaited, so the empty chat below is what it left behind.
  await clock.look();
  expect(texts(id)).toEqual([]);
  setClock('2026-12-31T09:00:01Z');
  await expectTexts(id, ['One thing is due.']);
});

it('works after each meeting, and writes only what it found', async () => {
  const questions = create({ when: 'after-meetings', jobs: ['questions'] });
  const others = create({ when: 'after-meetings', jobs: ['promises', 'decisions'] });
  const paused = create({ when: 'after-meetings', jobs: ['questions'] });
  context.routines.setStatus(account, paused, 'paused');
  // The recaps are written here by the real writer, while other tests put them into the store by
  // hand. The spread takes over the context's own fields, and takeFailure is added so that no
  // recap fails.
  new RecapWriter({ ...context, takeFailure: () => false } as never);
  const hold = (title: string, words: readonly string[]) => {
    const session = context.listenings.addEnded(account, title, Math.floor(Date.now() / 1000), 60);
    // Sentences begin two seconds apart and last one second, so they are apart from each other and
    // in order.
    const speech = words.map((said, place) => ({ words: said, startMs: place * 2000, endMs: place * 2000 + 1000 }));
    context.transcripts.add(
      session,
      speech.map((said) => ({ ...said, source: 'microphone' })),
    );
    // The chat is closed last, when the words are already stored, so that what starts upon its end
    // can find them.
    context.chats.close(context.chats.find(account, session.chat)!, session.end_at);
    return session.chat;
  };
  // One sentence for each kind of job: a question, a promise and a decision. The first routine may
  // write only the question, the second only the other two.
  const chat = hold('Planning', [
    'who books the hall for the party',
    'i will send the report by friday',
    'we decided to take the train to lisbon',
  ]);
  await vi.waitFor(() => expect(context.recaps.find(account, { chat })?.status).toBe('ready'), 20_000);
  const link = expect.stringMatching(
    /^Nobody has answered this in \[Planning\]\(zelu:.+\):\n\n- <quote>Who books the hall for the party\?<\/quote>$/,
  );
  await expectTexts(questions, [link]);
  await expectTexts(others, [expect.stringContaining('I will send the report by Friday.')]);
  expect(texts(others)[0]).toContain('We decided to take the train to lisbon.');
  const news = { title: '2 routines have news', body: 'My routine and My routine', eventType: '' };
  // Both routines have worked after the same meeting, so their news comes in one banner with both
  // names.
  await vi.waitFor(() => expect(events.filter(({ module }) => module === 'push')).toMatchObject([{ payload: news }]));
  hold('Lunch', ['good morning everybody', 'the soup is very good today']);
  // First the second recap must be there, and only then does an empty queue of meetings mean that
  // the routines are through with it. The other way round, the queue could be empty because the
  // meeting hasn't come in yet.
  await vi.waitFor(() => expect(context.recaps.endedSince(account, 0)).toHaveLength(2), 20_000);
  await vi.waitFor(() => expect(context.routineRuns.nextMeeting()).toBeUndefined());
  // The lunch had nothing that the jobs look for, so both chats stay at one message, and the
  // paused routine has none at all.
  expect([questions, others, paused].map((id) => texts(id).length)).toEqual([1, 1, 0]);
});

it('tries what has failed twice more, says so then, and works the next time', async () => {
  const id = create({ when: WEEKDAYS, jobs: ['reminder'], words: 'stretch [neck]' });
  // The questions find 3, 2 and 1, so three runs fail. The fourth finds 0 and works.
  failures = 3;
  // The second look comes 61 seconds after the first, and the third 301 seconds after the second,
  // so that each retry is due by then.
  for (const time of ['09:00:00', '09:01:01', '09:06:02']) {
    setClock(`2026-12-30T${time}Z`);
    await vi.waitFor(() => expect(failures).toBeLessThan(3));
    // Moving the date on too early would mix up the attempts, so this waits until the next retry
    // lies ahead. Where none is planned, Infinity lets the wait end.
    await vi.waitFor(() => expect(context.routineRuns.nextRetryTime() ?? Infinity).toBeGreaterThan(Date.now() / 1000));
  }
  await expectTexts(id, [expect.stringContaining('at 9:00 am: it failed three times')]);
  expect(events).toContainEqual(expect.objectContaining({ case: 'cardUi', objectId: id }));
  setClock('2026-12-31T09:00:01Z');
  // In the chat the square brackets become character references, so they can't be read as the
  // beginning of a link. The banner is plain text and keeps them as they are.
  await expectTexts(id, [expect.anything(), 'Stretch &#91;neck&#93;']);
  expect(events).toContainEqual(expect.objectContaining({ module: 'push', payload: expect.objectContaining({ body: 'Stretch [neck]' }) }));
});

it('tells what is new about something, a long list in a file, and leaves nothing of it when its chat is deleted', async () => {
  context.todos.create(account, { content: 'Book a hotel in Lisbon' });
  const id = create({ when: WEEKDAYS, jobs: ['news'], words: 'Lisbon' }, 'Lisbon');
  setClock('2026-12-30T09:00:01Z');
  await expectTexts(id, [expect.stringContaining('<quote>Book a hotel in Lisbon</quote>')]);
  setClock('2026-12-31T09:00:01Z');
  // The to-do still fits "Lisbon", but it was told the day before, so it isn't news any more.
  await expectTexts(id, [expect.anything(), 'There is nothing new about “Lisbon”.']);

  // These come after the run of the 31st, so all 25 are new on 1 January. That is too many for the
  // message, which only gives their number and the file.
  for (let each = 0; each < 25; each++) context.todos.create(account, { content: `Call hotel ${each} in Lisbon` });
  setClock('2027-01-01T09:00:01Z');
  await expectTexts(id, [
    expect.anything(),
    expect.anything(),
    expect.stringMatching(/^I’ve found 25 things\. They are in \[Lisbon – Fri, Jan 1, 9\.00 am\.md\]/),
  ]);
  const [file] = context.files.recent(account, 9);
  // Counting from 0, number 24 is the last of the 25, so the file holds the end of the list too.
  expect(await context.files.readText(account, file!)).toContain('- Call hotel 24 in Lisbon ');
  // Deleting the chat has to take along both the file and the record of what the routine has put
  // out.
  context.chats.delete(context.chats.findOfRoutine(account, id)!);
  expect(context.files.recent(account, 9)).toEqual([]);
  expect(context.routines.outputs.ofRoutine(account, id, 9)).toEqual([]);
});

it('tells what was new in a pause, but makes up no run', async () => {
  const id = create({ when: WEEKDAYS, jobs: ['news'], words: 'Lisbon' });
  setClock('2026-12-30T09:00:01Z');
  await expectTexts(id, ['There is nothing new about “Lisbon”.']);
  context.routines.setStatus(account, id, 'paused');
  vi.setSystemTime(new Date('2026-12-31T12:00Z'));
  // Created in the pause, after the last run and before the routine is active again.
  context.todos.create(account, { content: 'Book a hotel in Lisbon' });
  vi.setSystemTime(new Date('2027-01-05T12:00Z'));
  context.routines.setStatus(account, id, 'active');
  // Nine o'clock has passed four times in the pause, on 31 December and on 1, 4 and 5 January. A
  // run made up for any of them would show in this look, a minute before the regular one.
  setClock('2027-01-06T08:59Z');
  await clock.look();
  expect(texts(id)).toHaveLength(1);
  setClock('2027-01-06T09:00:01Z');
  await expectTexts(id, [expect.anything(), expect.stringContaining('Book a hotel in Lisbon')]);
});

it('tells at its new time what it hasn’t told yet', async () => {
  const plan = { when: { weekdays: [3], times: [9 * 60] }, jobs: ['news'], words: 'Lisbon' } as const;
  const id = create(plan);
  setClock('2026-12-30T09:00:01Z');
  await expectTexts(id, ['There is nothing new about “Lisbon”.']);
  vi.setSystemTime(new Date('2026-12-31T08:00Z'));
  context.todos.create(account, { content: 'Book a hotel in Lisbon' });
  vi.setSystemTime(new Date('2027-01-04T12:00Z'));
  // The old plan would have come next on Wednesday the 6th, the new one comes on Tuesday the 5th.
  // The to-do is older than the change, so the new plan must go on from the last run and not from
  // the moment it was given.
  context.routines.instruct(account, id, { name: 'Lisbon', tagline: '', goal: '', icon: '', plan: { ...plan, when: WEEKDAYS } });
  setClock('2027-01-05T09:00:01Z');
  await expectTexts(id, [expect.anything(), expect.stringContaining('Book a hotel in Lisbon')]);
});

/** Times are the beginnings of meetings of one hour. */
function planMeetings(...meetings: readonly (readonly [title: string, time: string, fields?: Partial<CalendarEntry>])[]): void {
  const calendar = context.calendar.begin({ account, source: 'googlecalendar', device: '' });
  // The fields of a test come last and replace the defaults, such as the end of an all-day entry.
  // The title is also the uid, so entries with the same title share it and differ in when they
  // were planned.
  calendar.add(
    meetings.map(([title, time, fields]) => ({
      ...{ uid: title, plannedAt: seconds(time), title, startsAt: seconds(time), endsAt: seconds(time) + 3600, isAllDay: false, zone: '' },
      ...{ people: [], organiser: null, place: '', notes: '', isCancelled: false, changedAt: 0, ...fields },
    })),
  );
  calendar.finish();
}

it('tells today’s meetings first, and names the day of those that come before it works again', async () => {
  planMeetings(
    ['Standup', '2027-01-01T10:00Z'],
    ['Fair', '2027-01-02T00:00Z', { isAllDay: true, endsAt: seconds('2027-01-03T00:00Z') }],
    ['', '2027-01-03T11:00Z'],
    ['Flight', '2027-01-04T06:00Z'],
    ['Standup', '2027-01-04T10:00Z'],
  );
  const id = create({ when: WEEKDAYS, jobs: ['agenda'] });
  const evening = create({ when: { weekdays: [0, 1, 2, 3, 4, 5, 6], times: [20 * 60] }, jobs: ['agenda'] });
  // A Friday
  context.routines.setNextTime(account, seconds('2027-01-01T09:00Z'), id);
  // The next run after this Friday is on Monday at nine. The flight at six that day comes before
  // it and is told now, but the standup at ten is left to Monday's run.
  setClock('2027-01-01T09:00:01Z');
  // An entry without a title is called "Untitled". The all-day fair ends at midnight on the 3rd,
  // yet only Saturday is named, as the end isn't part of it.
  const later = ['Fair</quote>  \n> Saturday, January 2, all day.', 'Untitled</quote>  \n> Sunday, January 3, at 11:00 am.'];
  const early = 'Flight</quote>  \n> Monday, January 4, at 6:00 am.';
  const told = [
    'This is in your calendar today:',
    '> <quote>Standup</quote>  \n> At 10:00 am.',
    'This comes later:',
    ...[...later, early].map((line) => `> <quote>${line}`),
  ];
  await expectTexts(id, [told.join('\n\n')]);
  // With an id, only this routine gets the new time; without one, as in an earlier test, no
  // routine is singled out.
  context.routines.setNextTime(account, seconds('2027-01-03T20:00Z'), evening);
  setClock('2027-01-03T20:00:01Z');
  // Only the last text counts here, since the first evening time, on 30 December, had already
  // passed at Friday's look and may have left a message.
  await vi.waitFor(() => expect(texts(evening).at(-1)).toContain('Tomorrow, Monday, January 4, at 10:00 am.'));
});

it('says what it has looked for in vain only where it has found nothing else', async () => {
  const id = create({ when: WEEKDAYS, jobs: ['agenda', 'todos'] });
  // Nobody has connected a calendar.
  setClock('2026-12-30T09:00:01Z');
  await expectTexts(id, ['Nothing is due.']);
  // From here on the calendar has something to tell, so the message must not add that nothing is
  // due.
  planMeetings(['Standup', '2026-12-31T10:00Z']);
  setClock('2026-12-31T09:00:01Z');
  await expectTexts(id, [expect.anything(), expect.not.stringContaining('Nothing')]);
  context.todos.create(account, { content: 'Call Anna', deadline_at: seconds('2027-01-01T08:00Z') });
  setClock('2027-01-01T09:00:01Z');
  // The whole text is compared, so a sentence about the empty calendar would make this fail.
  await expectTexts(id, [expect.anything(), expect.anything(), 'One thing is due.']);
});

it('says beside what it has found that it has listened to nobody only where the user has met somebody', async () => {
  context.todos.create(account, { content: 'Call Anna', deadline_at: seconds('2026-12-30T08:00Z') });
  // Lunch has nobody else in it, so the first run has no reason to mention that nothing was heard.
  // The offer with Ben lies between the first run and the second, and only the second one says so.
  planMeetings(['Lunch', '2026-12-29T12:00Z'], ['Offer', '2026-12-30T12:00Z', { people: [{ name: 'Ben', email: 'ben@example.com' }] }]);
  const id = create({ when: WEEKDAYS, jobs: ['todos', 'questions'] });
  setClock('2026-12-30T09:00:01Z');
  await expectTexts(id, ['One thing is due.']);
  setClock('2026-12-31T09:00:01Z');
  await expectTexts(id, [expect.anything(), 'One thing is due.\n\nI’ve listened to no meetings since yesterday.']);
});

it('shows the first to-dos and the calendar in its message, however much else there is', async () => {
  planMeetings(['Standup', '2026-12-30T10:00Z']);
  // All of them are due before the next run. Those of the loop below have no deadline, so they are
  // found as news about Lisbon but not counted as due.
  for (let each = 0; each < 14; each++)
    context.todos.create(account, { content: `Call ${each}`, deadline_at: seconds('2026-12-30T12:00Z') });
  for (let each = 0; each < 25; each++) context.todos.create(account, { content: `Book hotel ${each} in Lisbon` });
  const id = create({ when: WEEKDAYS, jobs: ['todos', 'agenda', 'news'], words: 'Lisbon' }, 'Brief');
  setClock('2026-12-30T09:00:01Z');
  await vi.waitFor(() => expect(texts(id)).toHaveLength(1));
  const parts = texts(id)[0]?.split('\n\n');
  const todos = context.routines.forTodos(account).id;
  // Ten of the 14 to-dos are shown as cards, which leaves 4 for the link. The 25 other things go
  // into a file, so they can't push the calendar out of the message.
  expect(parts).toEqual([
    '14 things are due.',
    `You’ll find the 4 others in [To-dos](zelu://sidekick?id=${todos}).`,
    'This is in your calendar today:',
    expect.stringContaining('Standup'),
    expect.stringMatching(/^I’ve also found 25 things\. They are in \[Brief/),
  ]);
  const [message] = context.chats.messages.recent(context.chats.findOfRoutine(account, id)!, 1);
  // One card holds the ids of all ten, and not one card for each to-do.
  expect(message?.cardsJson.map((card) => JSON.parse(card).dataSource.todo_id_strs.length)).toEqual([10]);
});

it('prepares a meeting with what was said before, and the next ones of its series only when there is more', async () => {
  const days = ['2026-12-30', '2026-12-31', '2027-01-01'].map((day) => `${day}T12:00Z`);
  planMeetings(['Lunch', '2026-12-30T11:00Z'], ...days.map((day) => ['Standup', day] as const));
  const id = create({ when: 'before-meetings', jobs: ['preparation'] });
  // A run may rightly write nothing, so the time of the last run is the sign that it is done, and
  // not a new text.
  const work = async (time: string) => {
    setClock(time);
    await vi.waitFor(() => expect(context.routines.find(account, id)?.lastRunAt).toBe(seconds(time)));
  };
  // Half an hour before the lunch and before the first standup. Nothing was said about either yet,
  // so there is neither a message nor a file.
  for (const time of ['2026-12-30T10:30Z', '2026-12-30T11:30Z']) await work(time);
  expect([texts(id), context.files.recent(account, 9)]).toEqual([[], []]);

  const session = context.listenings.addEnded(account, 'Standup', seconds('2026-12-30T12:00Z'), 600);
  const recap = context.recaps.begin(session, { id: '', kind: 'session_full', started_at: session.started_at, end_at: session.end_at });
  context.recaps.change(recap, { status: 'ready', content_state: 'substantive', summary: 'The hall is booked.' });
  // The recap of the 30th is told before the standup on the 31st. By 1 January nothing has been
  // added, so that run stays quiet and one text is all there is.
  for (const time of ['2026-12-31T11:30Z', '2027-01-01T11:30Z']) await work(time);
  expect(texts(id)).toEqual([expect.stringMatching(/^“Standup” begins at 12:00 pm:\n\n> <quote>The hall is booked\.</)]);
});

it('works only beside the meetings that are meant', async () => {
  planMeetings(...[['Back class', '2026-12-30T10:00Z'] as const, ['Standup', '2026-12-30T10:00Z'] as const], [
    'Lunch',
    '2026-12-30T12:00Z',
    { people: [{ name: 'Anna', email: 'anna@example.com' }] },
  ]);
  // The back class and the standup both end at eleven, but only the first is meant. Capital
  // letters make no difference.
  const after = create({ when: { side: 'after', about: 'back class' }, jobs: ['reminder'], words: 'wipe the mats' });
  // Here a person in the meeting fits, and not its title. A lead of 10 before the lunch at twelve
  // means 11:50, so there is nothing at 11:01 and one text at 11:51.
  const before = create({ when: { side: 'before', about: 'Anna', lead: 10 }, jobs: ['reminder'], words: 'smile' });
  setClock('2026-12-30T11:01Z');
  await expectTexts(after, ['Wipe the mats']);
  expect(texts(before)).toEqual([]);
  setClock('2026-12-30T11:51Z');
  await expectTexts(before, ['Smile']);
  expect(texts(after)).toHaveLength(1);

  const questions = create({ when: { side: 'after', about: 'budget' }, jobs: ['questions'] });
  for (const title of ['Standup', 'Budget round']) {
    const session = context.listenings.addEnded(account, title, seconds('2026-12-30T11:49Z'), 600);
    const recap = context.recaps.begin(session, { id: '', kind: 'session_full', started_at: session.started_at, end_at: session.end_at });
    context.recaps.change(recap, { status: 'ready', content_state: 'substantive', title });
  }
  await vi.waitFor(() => expect(context.routines.find(account, questions)?.lastRunAt).toBe(seconds('2026-12-30T11:51Z')));
  const causes = context.store.prepare('SELECT count(*) FROM routine_run WHERE routine = ?').pluck();
  // Both meetings leave a row for the routine, also the standup that isn't about the budget.
  // Neither has a transcript with a question in it, so the chat stays empty.
  expect([causes.get(Number(questions)), texts(questions)]).toEqual([2, []]);
});

it('first tells, once, what stands in a file that was sent in its chat', async () => {
  const guide = {
    name: 'Guide.md',
    type: 'md',
    source: 'uploads',
    source_id: '',
    tag: '',
    content: Buffer.from('Lisbon has seven hills.'),
  };
  const file = await context.files.add(account, guide);
  const id = create({ when: WEEKDAYS, jobs: ['news'], words: 'Lisbon' });
  vi.setSystemTime(new Date('2027-01-05T08:00Z'));
  context.todos.create(account, { content: 'Book a hotel in Lisbon' });
  const refer = ChatMessageReference.create({ resourceIds: [file] });
  // The message of the user has a file but no text, which is why the expected texts below begin
  // with an empty one.
  context.chats.messages.ask(context.routines.openChat(account, id)!, 'ada', { text: '', refer }, '');
  setClock('2027-01-05T09:00:01Z');
  // What stands in the file comes before the to-do, although both are new to the routine.
  await expectTexts(id, ['', expect.stringMatching(/^This is new .*\n\n> <quote>Lisbon has seven hills\.<.*\n.*\n\n> <quote>Book/)]);
  setClock('2027-01-06T09:00:01Z');
  // The file stays in the chat, but it was told once and doesn't come again.
  await expectTexts(id, ['', expect.anything(), 'There is nothing new about “Lisbon”.']);
});

it('quotes what is new from a meeting in one place, and leaves out what only its title fits', async () => {
  const id = create({ when: WEEKDAYS, jobs: ['news'], words: 'budget' });
  const session = context.listenings.addEnded(account, 'Budget', seconds('2026-12-30T08:50Z'), 600);
  // The middle sentence lacks the word "budget" and would fit only through the title of the
  // meeting, so it must not be quoted.
  const said = ['the budget is final', 'we spent the money in spring', 'the bank wants to see the budget'];
  context.transcripts.add(
    session,
    said.map((words, place) => ({ words, startMs: place * 60_000, endMs: place * 60_000 + 900, source: 'microphone' })),
  );
  setClock('2026-12-30T09:00:01Z');
  // Both quotes stand directly under each other, and the link to the meeting follows once, after
  // the last of them.
  const quotes = ['The budget is final.', 'The bank wants to see the budget.'].map((text) => `> <quote>${text}</quote>  \n`).join('');
  await expectTexts(id, [expect.stringContaining(`:\n\n${quotes}> [Budget](`)]);
});

it('tells all that was promised where nobody knows who of them is the user', async () => {
  const id = create({ when: WEEKDAYS, jobs: ['own-promises'] });
  const session = context.listenings.addEnded(account, 'Planning', seconds('2026-12-30T08:30Z'), 600);
  // The words come without a speaker, so the promise can't be tied to the user. It is told all the
  // same, in a wording that leaves open who made it.
  context.transcripts.add(session, [{ words: 'i will send the report tomorrow', startMs: 0, endMs: 900, source: 'microphone' }]);
  const recap = context.recaps.begin(session, { id: '', kind: 'session_full', started_at: session.started_at, end_at: session.end_at });
  context.recaps.change(recap, { status: 'ready', content_state: 'substantive' });
  setClock('2026-12-30T09:00:01Z');
  await expectTexts(id, [expect.stringMatching(/^This was promised or asked for in .*I will send the report tomorrow\./s)]);
});

it('tells nothing twice in one message, and makes no sound for what another routine has told that day', async () => {
  const review = create({ when: WEEKDAYS, jobs: ['meetings', 'decisions'] }, 'Review');
  const later = create({ when: { ...WEEKDAYS, times: [10 * 60] }, jobs: ['decisions'] }, 'Decisions');
  const news = create({ when: { ...WEEKDAYS, times: [10 * 60] }, jobs: ['news'], words: 'the police' }, 'Police');
  const session = context.listenings.addEnded(account, 'Planning', seconds('2026-12-30T08:30Z'), 600);
  const said = ['we have decided to close the street and i will tell the police', 'the market begins at nine'];
  context.transcripts.add(
    session,
    said.map((words, place) => ({ words, startMs: place * 5000, endMs: place * 5000 + 900, source: 'microphone' })),
  );
  const recap = context.recaps.begin(session, { id: '', kind: 'session_full', started_at: session.started_at, end_at: session.end_at });
  // The same sentence stands in the summary and comes out of the transcript as a decision, so it
  // could be told twice in one message.
  const decided = 'We have decided to close the street and I will tell the police.';
  const summary = `${decided} The market begins at nine.`;
  context.recaps.change(recap, { status: 'ready', content_state: 'substantive', summary });
  setClock('2026-12-30T09:00:01Z');
  // The summary is quoted with only the sentence about the market, and the decision follows in its
  // own part.
  await expectTexts(review, [expect.stringMatching(/<quote>The market begins at nine\.<.*decided in .*<quote>We have decided to close/s)]);
  setClock('2026-12-30T10:00:01Z');
  await expectTexts(later, [expect.stringContaining(decided)]);
  await expectTexts(news, [expect.stringContaining(decided)]);
  // The two routines at ten do write their messages, but the decision was told at nine, so the
  // only banner is the one of the review.
  expect(events.filter(({ module }) => module === 'push')).toMatchObject([{ payload: { title: 'Review' } }]);
  expect(context.routines.find(account, later)?.unviewed).toBe(false);
  // Who hears what comes is told nothing else again.
  context.todos.create(account, { content: 'Call Anna', deadline_at: seconds('2026-12-30T12:00Z') });
  const brief = create({ when: { ...WEEKDAYS, times: [11 * 60] }, jobs: ['todos', 'decisions'] }, 'Brief');
  setClock('2026-12-30T11:00:01Z');
  // The decision was told earlier that day and something else is due now, so the message has
  // nothing but the to-do.
  await expectTexts(brief, ['One thing is due.']);
});

it('tells of a meeting whose recap came late, once', async () => {
  const id = create({ when: WEEKDAYS, jobs: ['meetings', 'promises'] });
  // 3590 seconds after eight is 8:59:50, so the meeting is over ten seconds before the run, while
  // its recap isn't ready.
  const session = context.listenings.addEnded(account, 'Planning', seconds('2026-12-30T08:00Z'), 3590);
  const recap = context.recaps.begin(session, { id: '', kind: 'session_full', started_at: session.started_at, end_at: session.end_at });
  setClock('2026-12-30T09:00:01Z');
  await expectTexts(id, ['I’ve listened to no meetings since yesterday.']);
  vi.setSystemTime(new Date('2026-12-30T09:00:20Z'));
  // The recap is ready 19 seconds after the run. The meeting ended before that run, so going by
  // its end alone would lose it the next day. Its summary is told even with little in it.
  context.recaps.change(recap, { status: 'ready', content_state: 'low_signal', summary: 'The hall is booked.' });
  setClock('2026-12-31T09:00:01Z');
  await expectTexts(id, [expect.anything(), expect.stringContaining('<quote>The hall is booked.</quote>')]);
  setClock('2027-01-01T09:00:01Z');
  await expectTexts(id, [expect.anything(), expect.anything(), 'I’ve listened to no meetings since yesterday.']);
});
