import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { CalendarEntry, MeetingPerson } from '../../common/calendar/meeting.ts';
import type { PersonDocumentAnswer } from '../../common/server/api/people.ts';
import { ERROR_NOT_FOUND, ERROR_STALE_REVISION } from '../../common/server/errors.ts';
import { findApp } from '../connectors/apps.ts';
import { ServiceContext } from '../context.ts';
import { speakAsAsked } from '../i18n/spoken-language.ts';
import { readWhole } from '../language/talk/spoken-sentences.ts';
import type { Session } from '../listening/sessions.ts';
import { followSources } from '../memory/follow-sources.ts';
import { now } from '../store.ts';
import { PeopleDiscovery } from './discovery.ts';
import { MergeQuestions } from './merge-questions.ts';
import type { Person } from './people.ts';

const DAY = 24 * 60 * 60;

let context: ServiceContext;
let account: number;
let discovery: PeopleDiscovery;
let questions: MergeQuestions;

beforeEach(() => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-person-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  account = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email').account;
  discovery = new PeopleDiscovery(context);
  questions = new MergeQuestions(context);
  context.guests.begin();
  context.promises.begin();
  context.chats.clearAlso(({ account, id }) => context.listenings.deleteOfChat(account, id));
  onTestFinished(async () => {
    await context.promises.settled();
    await context.guests.settled(account);
    context.close();
    rmSync(directory, { recursive: true });
  });
});

/** A session that has ended, in which the user speaks first and the others after that. */
async function meet(title: string, daysAgo: number, ...said: readonly string[]): Promise<Session> {
  const session = context.listenings.addEnded(account, title, now() - daysAgo * DAY, 600);
  const speech = ['hello there', ...said].map((words, at) => {
    return { words, startMs: at * 5000, endMs: at * 5000 + 4000, source: 'microphone' as const, speaker: at + 1 };
  });
  context.transcripts.add(session, await readWhole(speech, context.reader));
  return session;
}

/** Calls the second speaker, or another one, by a new name or the name of somebody known. */
const name = (session: Session, person: string | Person, speaker = 2): Person =>
  context.speakers.assign({ session, speaker: { label: `speaker_${speaker}` }, key: crypto.randomUUID() }, () =>
    typeof person === 'string' ? context.people.add(account, person) : person,
  );
const unname = (session: Session) => context.speakers.unassign({ session, speaker: { label: 'speaker_2' }, key: crypto.randomUUID() });

const invited = (title: string, daysAgo: number, ...people: readonly string[]): CalendarEntry => ({
  ...{ uid: `${title}-${daysAgo}`, plannedAt: null, title, isAllDay: false, zone: '', organiser: null, place: '', notes: '' },
  ...{ isCancelled: false, changedAt: 1, startsAt: now() - daysAgo * DAY, endsAt: now() - daysAgo * DAY + 1800 },
  people: people.map((person) => {
    const [name = '', email = ''] = person.split(/ ?<|>/);
    return { name, email };
  }),
});

async function connectCalendar(...entries: readonly CalendarEntry[]): Promise<void> {
  context.connectors.connect(account, findApp('googlecalendar')!);
  const calendar = context.calendar.begin({ account, source: 'googlecalendar', device: '' });
  calendar.add(entries);
  calendar.finish();
  expect(discovery.of(account)).toEqual({ state: 'searching', apps: ['googlecalendar'] });
  await expect.poll(() => discovery.of(account).state).toBe('done');
}

const { documents, listed, read } = {
  documents: () => context.personDocuments,
  listed: () => {
    context.personDocuments.update(account);
    return context.people.listed(account, 99).map(({ name }) => name);
  },
  read: ({ id }: Pick<Person, 'id'>) => context.personDocuments.read(account, id),
};
const linesOf = ({ entries }: PersonDocumentAnswer) => entries.map(({ section, text }) => `${section}: ${text}`);
const save = (
  person: Person,
  change: (markdown: string) => string,
  { from = read(person), ...more }: { from?: PersonDocumentAnswer; headline?: string; title?: string } = {},
) => documents().replace(account, { action: 'replace', person_id: String(person.id), text: change(from.markdown), rev: from.rev, ...more });

it('gives somebody a document with the second meeting, and quotes what they have promised', async () => {
  const first = await meet('Budget', 3, 'i will send you the budget on friday', 'the weather is fine');
  const anna = name(first, 'Anna');
  expect(listed()).toEqual([]);
  name(await meet('Launch', 1, 'good morning'), anna);
  await context.promises.settled();
  expect([listed(), linesOf(read(anna))]).toEqual([
    ['Anna'],
    ['meetings: Launch', 'meetings: Budget', 'promises: “I will send you the budget on Friday.”'],
  ]);
  expect(read(anna).summary).toMatchObject({
    state: 'ready',
    text: expect.stringMatching(/^You met in 2 meetings that Zelu knows of, the last on \w+ \d+/),
    highlights: ['2 meetings'],
  });

  // What holds no longer goes, and the document with it.
  unname(first);
  expect(listed()).toEqual([]);
});

it('tells what the meetings with somebody were about, unless that only came up there', async () => {
  followSources(context);
  const talk = async (daysAgo: number, person: string | Person, ...said: readonly string[]) => {
    const session = await meet('Talk', daysAgo, ...said);
    const span = { started_at: session.started_at, end_at: session.end_at };
    context.recaps.change(context.recaps.begin(session, { ...span, id: '', kind: 'session_full' }), { status: 'ready' });
    return name(session, person);
  };
  const anna = await talk(4, 'Anna', 'the budget is too small', 'then we need another budget');
  await talk(3, anna, 'the budget is better now', 'i like that budget');
  const tom = await talk(2, 'Tom', 'the weather is nice', 'anna has the budget');
  await talk(1, tom, 'my car is new', 'is there any budget for that');
  const highlights = (person: Person) => read(person).summary.highlights;
  expect([highlights(anna), highlights(tom)]).toEqual([['2 meetings', 'the budget'], ['2 meetings']]);
});

it('keeps what the user has changed, whatever comes after it', async () => {
  const [first, second] = [await meet('Budget', 3, 'hi'), await meet('Launch', 2, 'hi')];
  const anna = name(first, 'Anna');
  name(second, anna);
  const before = read(anna);
  const after = save(anna, (text) => text.replace('- Budget\n', '').replace('## About\n', '## About\n\n- Likes tea'), {
    headline: 'Leads design',
    title: 'Anna Weber',
  });
  expect(after).toMatchObject({ display_name: 'Anna Weber', headline: 'Leads design', ambiguous_lines: [] });
  expect(context.speakers.names(first).bySpeaker.get('speaker_2')?.name).toBe('Anna Weber');
  // An answer that got lost is asked for again; an older text is refused along with the latest one.
  const repeated = save(anna, () => after.markdown, { from: before, headline: 'Leads design', title: 'Anna Weber' });
  expect(repeated.rev).toBe(after.rev);
  name(await meet('Review', 1, 'hi'), anna);
  expect(linesOf(read(anna))).toEqual(['about: Likes tea', 'meetings: Review', 'meetings: Launch']);
  expect(() => save(anna, (text) => `${text}- Tall\n`, { from: before })).toThrow(
    expect.objectContaining({ code: ERROR_STALE_REVISION, data: { page: expect.objectContaining({ display_name: 'Anna Weber' }) } }),
  );
  expect(save(anna, String, { title: '\u200b' }).display_name).toBe('Anna Weber');
  const ambiguous = save(anna, (text) => `Somewhere\n${text}`);
  expect([ambiguous.ambiguous_lines, ambiguous.rev]).toEqual([['Somewhere'], read(anna).rev]);
});

it('takes no line of the user’s own for what somebody is to them', async () => {
  const anna = name(await meet('Budget', 3, 'hi'), 'Anna');
  name(await meet('Your turn to host', 1, 'hi'), anna);
  listed();
  save(anna, (text) => text.replace('## About\n', '## About\n\n- Your turn to cook\n'));
  expect(read(anna).summary?.text).toMatch(/^You met/);
});

it('writes a name with all its signs, so that who edits the lines renames nobody', async () => {
  const session = await meet('Budget', 3, 'hi');
  const headings = ['Anna [Acme]', '*Anna* <b>', 'Anna #'].map((called) => read(name(session, called)).markdown.split('\n', 1)[0]);
  expect(headings).toEqual(['# Anna [Acme]', '# *Anna* <b>', '# Anna # #']);
});

it('forgets a meeting whose chat was deleted, and calls it by its newest name', async () => {
  const sessions = [await meet('Budget', 3, 'hi'), await meet('Launch', 2, 'hi'), await meet('Review', 1, 'hi')];
  const anna = name(sessions[0]!, 'Anna');
  for (const session of sessions.slice(1)) name(session, anna);
  read(anna);
  const [first, second] = sessions.map(({ chat }) => context.chats.find(account, chat)!);
  context.chats.delete(first!);
  context.chats.change(second!, { title: 'Grand launch' });
  context.speakers.touch(sessions[1]!.id);
  expect(linesOf(read(anna))).toEqual(['meetings: Review', 'meetings: Grand launch']);
});

it('makes one person of several, with all that each of them has', async () => {
  const [first, second] = [await meet('Budget', 3, 'i will book the room on friday'), await meet('Launch', 1, 'hi')];
  const [anna, annie] = [name(first, 'Anna'), name(second, 'Annie')];
  await context.promises.settled();
  documents().want(account, context.people.details(account, annie.id)!);
  save(annie, (text) => `${text}- Lives in Porto\n`);
  const photos = [anna, annie].map(({ id }, at) => {
    const path = context.identity.pictures.add(account, Uint8Array.of(at));
    documents().setAvatar(account, id, path);
    return path.split('/').at(-1) as string;
  });
  expect(documents().merge(account, [anna.id, annie.id], anna.id)).toEqual({ person_id: String(anna.id), display_name: 'Anna' });
  expect(photos.map((photo) => context.identity.pictures.find(photo)?.length)).toEqual([1, undefined]);
  expect([listed(), linesOf(read(annie))]).toEqual([
    ['Anna'],
    ['meetings: Launch', 'meetings: Budget', 'promises: “I will book the room on Friday.”', 'names: Lives in Porto', 'names: Annie'],
  ]);
  // A window that still lists her as somebody else deletes nobody.
  expect(() => documents().delete(account, [annie.id])).toThrow(expect.objectContaining({ code: ERROR_NOT_FOUND }));
  expect(context.speakers.names(second).bySpeaker.get('speaker_2')).toMatchObject({ id: anna.id, name: 'Anna' });
  expect([context.people.namesakes(account, 'annie')[0]?.id, context.people.called(account, ['Annie'])?.name]).toEqual([anna.id, 'Anna']);
});

it('gives somebody a document after one meeting whom the user talks about, with what the user told of them', async () => {
  const [anna, will] = [name(await meet('Call', 2, 'hi'), 'Anna Weber'), name(await meet('Lunch', 1, 'hi'), 'Will Hart')];
  expect(listed()).toEqual([]);
  const chat = context.chats.create(account, { type: 'main_chat', title: 'Notes' });
  for (const text of ['I will be late', 'Tea with anna was nice']) context.chats.messages.add(chat, { role: 'user', text }, true);
  context.aboutYou.learn(account, 'My boss is called Anna.', 'people', { date: now(), source: 'chat', source_label: '', message: '' });
  context.aboutYou.learn(account, 'Anna is allergic to nuts.', 'notes', { date: now(), source: 'chat', source_label: '', message: '' });
  expect(listed()).toEqual(['Anna Weber']);
  expect(linesOf(read(anna)).toSorted()).toEqual(['about: Anna is allergic to nuts.', 'about: Your boss', 'meetings: Call']);
  context.chats.messages.add(chat, { role: 'user', text: 'Will Hart has the keys' }, true);
  expect(listed()).toEqual([will.name, anna.name]);
});

it('gives somebody a document after one meeting in which they promised something that can be understood later', async () => {
  name(await meet('Call', 2, 'count me in for six', 'hi'), 'Vera Holt');
  name(await meet('Lunch', 1, 'i will bring the seeds on friday'), 'Tara Bell');
  await context.promises.settled();
  expect(listed()).toEqual(['Tara Bell']);
});

it('knows by a first name that hardly anybody has whom the user calls theirs', async () => {
  const zoltan = name(await meet('Call', 1, 'hi'), 'Zoltan Varga');
  const chat = context.chats.create(account, { type: 'main_chat', title: 'Notes' });
  context.chats.messages.add(chat, { role: 'user', text: 'so zoltan may get a part in a film. my husband' }, true);
  expect(listed()).toEqual(['Zoltan Varga']);
  expect([linesOf(read(zoltan)), documents().card(context.people.details(account, zoltan.id)!).headline]).toEqual([
    ['about: Your husband', 'meetings: Call'],
    'Husband',
  ]);
});

it('knows by the whole name whom the user has only called by the first one, once that is known', async () => {
  const chat = context.chats.create(account, { type: 'main_chat', title: 'Notes' });
  for (const text of ['Marlene’s birthday is on 28 May', 'Marlene is allergic to cats'])
    context.chats.messages.add(chat, { role: 'user', text }, true);
  expect(listed()).toEqual(['Marlene']);
  const marlene = name(await meet('Call', 1, 'hi'), 'Marlene Voss');
  expect(listed()).toEqual(['Marlene Voss']);
  expect(linesOf(read(marlene)).toSorted()).toEqual(['about: Birthday: May 28', 'about: “Marlene is allergic to cats”', 'meetings: Call']);

  context.chats.messages.add(chat, { role: 'user', text: 'My husband Zoltan is allergic to cats' }, true);
  expect(listed().toSorted()).toEqual(['Marlene Voss', 'Zoltan']);
  const zoltan = name(await meet('Lunch', 1, 'hi'), 'Zoltan Varga');
  expect(listed().toSorted()).toEqual(['Marlene Voss', 'Zoltan Varga']);
  expect(linesOf(read(zoltan))).toContain('about: Your husband');
});

it('gives family a document as soon as the user names them, with who they are and what was said outright of them', async () => {
  const colleague = name(await meet('Call', 2, 'hi'), 'Tom Reed');
  name(await meet('Lunch', 1, 'hi'), colleague);
  const chat = context.chats.create(account, { type: 'main_chat', title: 'Notes' });
  const tell = (text: string) => context.chats.messages.add(chat, { role: 'user', text }, true);
  const know = (text: string) =>
    context.aboutYou.learn(account, text, 'people', { date: now(), source: 'chat', source_label: '', message: '1' });
  for (const text of ['My brother is called Tom.', 'My dog is called Rex.', 'My boss is called Vera.']) know(text);
  tell('Vera rang');
  tell('My sister Ida is a vet in Porto, she comes on Friday.');
  expect(listed().toSorted()).toEqual(['Ida', 'Tom', 'Tom Reed']);
  for (const text of ['Ida has the keys', 'Ida is late again', 'Rex needs a bath', 'Rex is ill', 'Tom loves chess', 'Tom rang']) tell(text);
  expect(listed().toSorted()).toEqual(['Ida', 'Tom', 'Tom Reed']);
  const pageOf = (name: string) => read(context.people.namesakes(account, name)[0]!);
  expect(linesOf(pageOf('Ida')).toSorted()).toEqual(['about: Your sister', 'about: “My sister Ida is a vet in Porto”']);
  expect(linesOf(pageOf('Tom')).toSorted()).toEqual(['about: Your brother', 'about: “Tom loves chess”']);
  // A colleague of the same name is nobody's brother.
  expect(linesOf(read(colleague))).toEqual(['meetings: Lunch', 'meetings: Call']);

  // Whoever is deleted stays away, and so does who was named only in what is forgotten.
  documents().delete(account, [context.people.namesakes(account, 'Ida')[0]!.id]);
  context.aboutYou.forgetMessages(account, () => true);
  expect(listed()).toEqual(['Tom Reed']);
});

it('gives whomever the user names again a document, once something is told of them', () => {
  const chat = context.chats.create(account, { type: 'main_chat', title: 'Notes' });
  const tell = (text: string) => context.chats.messages.add(chat, { role: 'user', text }, true);
  for (const text of ['Mia passed her exam. She’s studying medicine in Ghent.', 'Ben’s mum Greta is coming', 'Greta has the keys'])
    tell(text);
  for (const text of [
    'Paula is late',
    'Paula is late again',
    'Paula wants the soup',
    'Rufus loves the beach',
    'The vet says Rufus is too fat',
  ])
    tell(text);
  for (const text of ['Olaf is moving to Ghent, or maybe to Bruges', 'Olaf wants a divorce, not a word to his mum']) tell(text);
  expect(listed()).toEqual(['Greta']);
  tell('Mia comes home on the 12th');
  expect(listed().toSorted()).toEqual(['Greta', 'Mia']);
  const about = ['Greta', 'Mia'].flatMap((name) => linesOf(read(context.people.namesakes(account, name)[0]!)));
  expect(about).toEqual(['about: Ben’s mum', 'about: “She is studying medicine in Ghent”']);
});

it('takes a guest for whoever spoke there under a short name', async () => {
  const lisa = name(await meet('Oven repair', 2, 'the oven needs a new door'), 'Lisa Krug');
  const carla = name(await meet('Garden', 5, 'the hedge is too high'), 'Carla Krug');
  await connectCalendar(invited('Oven repair', 2, 'Elisabeth Krug <l.krug@example.com>', 'Ada <ada@example.com>'));
  expect(context.people.namesakes(account, 'Elisabeth Krug').map(({ id }) => id)).toEqual([lisa.id]);
  expect(context.people.aliases(carla)).toEqual([]);
});

it('takes a guest for whoever spoke there under their first name, unless two guests have it', async () => {
  const mia = name(await meet('Oven repair', 2, 'the oven needs a new door'), 'Mia');
  const tom = name(await meet('Garden', 5, 'the hedge is too high'), 'Tom');
  await connectCalendar(
    invited('Oven repair', 2, 'Mia Lund <mia.l@example.com>'),
    invited('Garden', 5, 'Tom Reed <reed@example.com>', 'Tom Berg <berg@example.com>'),
  );
  expect(context.people.aliases(mia)).toEqual(['Mia Lund']);
  expect(context.people.aliases(tom)).toEqual([]);
});

it('finds whom the user meets in a calendar, by address and else by name', async () => {
  const tom = name(await meet('Call', 9, 'hi'), 'Tom Reed');
  const crowd = Array.from({ length: 16 }, (_, at) => `Guest ${at} <guest${at}@example.com>`);
  await connectCalendar(
    invited('Weekly', 8, 'Ada <ada@example.com>', 'Tom Reed <tom@example.com>', 'Mia <mia@example.com>'),
    invited('Weekly', 1, 'T. Reed <tom@example.com>', 'Somebody'),
    invited('Tom', 4, 'Tom Reed <tom@example.com>'),
    invited('Next', -1, 'Mia <mia@example.com>'),
    invited('Everybody', 3, ...crowd),
    invited('Everybody', 2, ...crowd),
  );
  expect([listed(), linesOf(read(tom))]).toEqual([
    ['Tom Reed'],
    // One line for what comes again and again, and none for a meeting that is only called like him.
    ['meetings: Invited: Weekly', 'meetings: Call'],
  ]);
  expect(discovery.of(account)).toMatchObject({ state: 'done', apps: ['googlecalendar'], found_count: 1 });
  // Somebody else has the same name.
  expect(context.people.met(account, { name: 'Tom Reed', email: 'tom@elsewhere.org' })?.id).not.toBe(tom.id);
});

it('counts whoever has invited, and no meeting that the user or they have declined', async () => {
  const [ada, tom, olga] = [
    { name: 'Ada', email: 'ada@example.com' },
    { name: 'Tom', email: 'tom@example.com' },
    { name: 'Olga', email: 'olga@example.com' },
  ];
  const by = (organiser: MeetingPerson, daysAgo: number, fields: Partial<CalendarEntry> = {}) => ({
    ...invited('Review', daysAgo, 'Ada <ada@example.com>'),
    ...{ organiser, ...fields },
  });
  const team = { name: 'Team', email: 'abc@group.calendar.example.com' };
  await connectCalendar(
    ...[5, 4, 3].map((days) => by(olga, days)),
    ...[9, 8].map((days) => by(tom, days, { people: [tom], declined: [ada] })),
    ...[7, 6].map((days) => by(team, days, { people: [ada], declined: [tom] })),
    by(olga, 2, { declined: [olga] }),
    ...[15, 14].map((days) => by({ name: '', email: 'info@example.com' }, days)),
  );
  expect(listed()).toEqual(['Olga']);
  expect(read(context.people.namesakes(account, 'Olga')[0]!).summary.highlights).toEqual(['3 meetings']);
});

it('writes of whom it finds in the language that the user’s pages speak', async () => {
  speakAsAsked('ja', () => context.languages.note(account));
  await connectCalendar(...[8, 1].map((daysAgo) => invited('Weekly', daysAgo, 'Tom <tom@example.com>')));
  expect(read(context.people.namesakes(account, 'Tom')[0]!).markdown).toContain('## 会議');
});

it('knows whom the user has answered, as long as the app is connected', async () => {
  const [gmail, lastAt] = [findApp('gmail')!, now() - DAY];
  const answered = (name: string, times: number) => ({ name, address: `${name}@Example.com`, times, lastAt, app: 'gmail' });
  vi.spyOn(context.correspondence, 'sources').mockReturnValue(['gmail']);
  vi.spyOn(context.correspondence, 'answered').mockReturnValue([answered('Marta', 3), answered('Once', 1), answered('Tom', 1)]);
  const tom = name(await meet('Call', 9, 'hi'), 'Tom');
  context.connectors.connect(account, gmail);
  const bring = () => context.broker.emit(account, 'connector', 'scheduleRun', 'gmail', { schedule: 'messages', outcome: 'updated' });
  bring();
  await expect.poll(() => discovery.of(account)).toMatchObject({ state: 'done', apps: ['gmail'], found_count: 2 });
  expect(listed()).toEqual(['Marta', 'Tom']);
  expect(read(tom).summary.text).toMatch(/^You met in one meeting that Zelu knows of, on .*\. You answered their messages once, on .*\.$/);
  // The same archive again counts once, and nobody becomes somebody else.
  const ids = () => context.people.listed(account, 9).map(({ id }) => id);
  const before = ids();
  bring();
  await context.guests.settled(account);
  expect([read(tom).summary.text, ids()]).toEqual([expect.stringContaining('messages once'), before]);

  context.connectors.disconnect(account, gmail);
  expect([listed(), context.people.search(account, '', 9, null).people.map(({ name }) => name)]).toEqual([[], ['Ada', 'Tom']]);
});

it('brings nobody back who was deleted, until the user names them or asks for them', async () => {
  const session = await meet('Call', 9, 'hi');
  const tom = name(session, 'Tom');
  const weekly = [1, 2, 3].map((days) => invited('Weekly', days, 'Tom <tom@example.com>'));
  await connectCalendar(...weekly);
  documents().delete(account, [tom.id]);
  expect([listed(), context.speakers.names(session).bySpeaker.size]).toEqual([[], 0]);
  expect(() => documents().delete(account, [tom.id])).toThrow(expect.objectContaining({ code: ERROR_NOT_FOUND }));
  context.guests.readAgain(account);
  await context.guests.settled(account);
  expect(listed()).toEqual([]);
  expect(context.people.recall(account, 'Tom')).toBe(true);
  context.guests.readAgain(account);
  await context.guests.settled(account);
  expect(listed()).toEqual(['Tom']);
});

it('asks who may be the same, says what they share, and never asks again about two who differ', async () => {
  const asked = async () => (await questions.list(account)).items;
  const anna = name(await meet('Monday', 3, 'we need the budget today'), 'Anna');
  const weber = name(await meet('Tuesday', 2, 'the budget is too small'), 'Anna Weber');
  const together = await meet('Wednesday', 1, 'hi', 'hello');
  name(together, 'Bo');
  name(together, 'Bo Lind', 3);
  const [question, ...others] = await asked();
  expect(others).toEqual([]);
  expect(question).toMatchObject({
    summary: 'Both talked about the budget.',
    target_person_ids: [String(weber.id), String(anna.id)],
    display_name: 'Anna Weber',
  });
  questions.reject(account, question!.candidate_id);
  expect(await asked()).toEqual([]);

  const webber = name(await meet('Friday', 1, 'hi'), 'Anna Webber');
  const [next] = await asked();
  expect(questions.confirm(account, next!.candidate_id, 'Anna W.').display_name).toBe('Anna W.');
  expect(context.people.find(account, webber.id)?.name).toBe('Anna W.');
  // The one of them who differed from Anna still does.
  expect(await asked()).toEqual([]);

  const [tom, reed] = [name(await meet('Thursday', 1, 'hi'), 'Tom'), name(await meet('Friday', 1, 'hi'), 'Tom Reed')];
  expect((await asked()).length).toBe(1);
  const both = await meet('Saturday', 1, 'hi', 'hello');
  name(both, tom);
  name(both, reed, 3);
  expect(await asked()).toEqual([]);
});
