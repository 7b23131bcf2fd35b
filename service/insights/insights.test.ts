import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ChatMessageReference } from '../../common/services/chat/chat.ts';
import { spoken } from '../../tests/support/meeting.ts';
import { createAssistant } from '../assistant/assistant.ts';
import type { BrokerEvent } from '../broker.ts';
import type { Card } from '../chat/reply.ts';
import { ServiceContext } from '../context.ts';
import { DAY_SECONDS } from '../language/wall-clock.ts';
import { capitalized } from '../language/wording.ts';
import { toDetail } from './answers.ts';
import { InsightRenewer } from './renew-insights.ts';
import { insightPage, sharedInsight, shareInsight } from './share.ts';

const NOON = Date.parse('2026-12-31T12:00:00Z') / 1000;

const PRINTING = [
  ['so let us talk about the flyers', 'the printing company needs the final text this week', 'anna writes the text'],
  ['good morning everybody', 'the printing company has sent an offer for the flyers', 'the offer is fine'],
  ['the stand at the fair needs a poster', 'i will ask the printing company about the poster', 'that is all for today'],
];

let directory: string;
let context: ServiceContext;
let looker: InsightRenewer;
let account: number;
let events: BrokerEvent[];

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOON * 1000 });
  directory = mkdtempSync(join(tmpdir(), 'zelu-insights-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
  looker = new InsightRenewer(context);
  events = [];
  context.broker.subscribe(account, (event) => event.module === 'insight' && events.push(event));
});
afterEach(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

/** A session of so many days ago, with its recap. */
async function hold(title: string, daysAgo: number, texts: readonly string[], next_steps: readonly string[] = []) {
  const session = context.listenings.addEnded(account, title, NOON - daysAgo * DAY_SECONDS - 600, 600);
  context.transcripts.add(session, await spoken(texts, context.reader));
  const recap = context.recaps.begin(session, { id: '', kind: 'session_full', started_at: session.started_at, end_at: session.end_at });
  context.recaps.change(recap, { status: 'ready', content_state: 'substantive', title, next_steps });
  return session;
}
const titles = (status: 'active' | 'archived' = 'active') => context.insights.list(account, status).map(({ title }) => title);

const current = () => context.insights.list(account, 'active')[0]!;

it('notices what comes up in three meetings, and quotes each of them', async () => {
  for (const [at, texts] of PRINTING.entries()) {
    await looker.look(account);
    expect(titles()).toEqual([]);
    await hold(`Meeting ${at + 1}`, 3 - at, texts);
  }
  await looker.look(account);
  expect(titles()).toEqual(['“Printing company” came up in three meetings']);
  expect(events).toMatchObject([{ case: 'generated', payload: { count: 1, ids: ['1'] } }]);
  const { sources, thinking, summary } = toDetail(current(), context);
  expect(sources.map(({ label }) => label)).toEqual(['Meeting 1', 'Meeting 2', 'Meeting 3']);
  expect(thinking[0]?.items).toMatchObject([
    { heading: 'On Monday, December 28', content: expect.stringContaining('“The printing company needs the final text this week.”') },
    { heading: 'On Tuesday, December 29' },
    { heading: 'On Wednesday, December 30', content: expect.stringContaining('[Meeting 3](zelu://listening/recap?listening_chat_id=3)') },
  ]);
  expect(summary).toContain('from Monday, December 28 to Wednesday, December 30');

  // Another one is news, and the user's correction stays.
  const original = {
    originalText: 'printing',
    correctedText: 'Prynting',
    occurrenceIndex: 0,
    contextBefore: 'The ',
    contextAfter: ' company',
  };
  const correct = (path: string) => context.insights.correct(account, '1', path, { ...original, everywhere: true }, () => 'term');
  expect(correct('/thinking/0/items/0/content')).toMatchObject({ count: expect.any(Number), also: 'term' });
  expect(correct('/thinking/0/items/0/content')).toBe('conflict');
  expect(current()).toMatchObject({ revision: 1, hero: { content: expect.any(String) } });
  await looker.look(account);
  expect(current().revision).toBe(1);
  context.insights.markRead(current());
  await hold('Meeting 4', 0, ['the printing company is late', 'so we wait for the flyers']);
  await looker.look(account);
  expect(current()).toMatchObject({ id: 1, revision: 2, is_read: 0, title: '“Prynting company” came up in four meetings' });
  expect(current().thinking[0]?.items?.[3]?.content).toContain('The Prynting company is late.');
});

it('shows the text to whoever has its link, and no way into the account', async () => {
  for (const [at, texts] of PRINTING.entries()) await hold(`Meeting ${at + 1}`, 3 - at, texts);
  await looker.look(account);
  const { key = '' } = shareInsight(context, account, '1') ?? {};
  const page = insightPage(sharedInsight(context, key)!, 'UTC');
  expect('html' in page && page.html).toMatch(
    /<h1>“Printing company” came up.*The printing company needs the final text this week.*Meeting 1/s,
  );
  expect('html' in page && page.html).not.toContain('zelu:');
  expect([sharedInsight(context, 'x'), shareInsight(context, account + 1, '1')]).toEqual([undefined, undefined]);
});

it('asks which of two days holds, until a later meeting has confirmed one', async () => {
  await hold('Plan', 5, ['the launch of the website is on the first of june', 'we have a lot to do until then']);
  await hold('Launch of the website', 2, ['okay let us begin', 'the launch of the website moves to the fifteenth of june']);
  await looker.look(account);
  expect(titles()).toEqual(['Launch of the website: the first of June, or the fifteenth of June?']);
  expect(current().thinking[0]?.items).toMatchObject([
    { content: expect.stringContaining('on the first of June') },
    { content: expect.stringContaining('to the fifteenth of June') },
  ]);
  const { id, title, next_actions } = current();
  const said = await ask(next_actions[0]?.message ?? '', id, 'insight_action', `Insight: ${title}`);
  expect(['on the first of June', 'to the fifteenth of June'].filter((text) => !said.includes(text))).toEqual([]);
  await hold('Last call', 1, ['so the launch of the website is on the fifteenth of june']);
  await looker.look(account);
  expect([titles(), titles('archived').length]).toEqual([[], 1]);
});

const FIRST = 'the launch is on the twenty second of march';
it.each([
  [FIRST, 'the launch moves by a week to the twenty ninth of march', 'Launch: the twenty-second of March, or the twenty-ninth of March?'],
  [
    'we launch on march twenty second',
    'We need more time, so we moved the launch to March 29.',
    'Launch: the twenty-second of March, or March 29?',
  ],
  [FIRST, 'The launch party is on March 29.', undefined],
  [FIRST, 'The invitations for the launch go out on March 1.', undefined],
  ['Anna comes back on 3 February.', 'Anna moves on 5 March.', undefined],
  ['The meeting with the bank is on 3 February.', 'The bank is closed on 5 March.', undefined],
  // Of two projects, perhaps.
  ['The deadline is on March 22.', 'The deadline is on April 7.', undefined],
  // Held again, and not put off.
  ['The next rehearsal is on December 29.', 'The next rehearsal is on January 5.', undefined],
  ['The rehearsal is on December 29.', 'The rehearsal is on January 5.', undefined],
])('knows a thing by one word where its day has changed: “%s” “%s”', async (before, after, title) => {
  await hold('Plan', 5, [before, 'that is all for today']);
  await hold('Check', 1, ['so let us begin', after]);
  for (let look = 0; look < 2; look++) await looker.look(account);
  expect(titles()).toEqual(title ? [title] : []);
});

it('answers with the day that was decided last', async () => {
  const { chat } = await hold('Launch', 5, [
    'so let us begin',
    'The launch is on March 22.',
    'Anna writes the press release until Friday.',
  ]);
  context.recaps.change(context.recaps.find(account, { chat })!, { body: '## Launch\n\n- The launch is on March 22.' });
  await hold('Launch', 1, ['We moved the launch by a week, to March 29.', 'Good, then we have more time for the press release.']);
  const answer = await ask('When do we launch?', 0, '');
  expect(answer).toMatch(/^[^>]*> <quote>[^>]*March 29.*March 22/s);
  expect(answer).not.toContain('press release');
});

it('compares no number that answers something else', async () => {
  await hold('Flyers', 5, ['another printing company wants nine hundred dollars']);
  await hold('Budget', 2, ['how much money is left', 'about ten thousand dollars but the printing company sends one more invoice']);
  await looker.look(account);
  expect(titles()).toEqual([]);
});

it('comes back to a question that nobody has answered for a week', async () => {
  const question = 'Who writes the text for the fair?';
  await hold('Plan', 6, ['who writes the text for the fair'], [question]);
  await looker.look(account);
  expect(titles()).toEqual([]);
  const calendar = context.calendar.begin({ account, source: 'googlecalendar', device: '' });
  const none = {
    plannedAt: null,
    isAllDay: false,
    zone: '',
    people: [],
    organiser: null,
    place: '',
    notes: '',
    isCancelled: false,
    changedAt: 0,
  };
  const [startsAt, endsAt] = [NOON + DAY_SECONDS, NOON + DAY_SECONDS + 3600];
  calendar.add(['Team', 'Fair'].map((title) => ({ ...none, uid: title, title, startsAt, endsAt })));
  calendar.finish();
  await hold('Plan', 8, ['who writes the text for the fair'], [question]);
  await looker.look(account);
  expect(titles()).toEqual([`Still open: ${question}`]);
  expect(current().why_now.content).toContain('“Fair” is tomorrow, Friday, January 1');
  await hold('Review', 1, ['anna writes the text for the fair']);
  await looker.look(account);
  expect(titles()).toEqual([]);
});

it.each([
  [
    'Lisbon team',
    3,
    ['The Lisbon team needs the final text.', 'We wait for the Lisbon team.', 'I will ask the Lisbon team about the poster.'],
  ],
  ['launch in Lisbon', 3, ['The launch in Lisbon is on the first of June.', 'The launch in Lisbon moves to the fifteenth of June.']],
  ['Lisbon office', 8, ['Who calls the Lisbon office?']],
])('offers steps about “%s” as it is written', async (name, daysAgo, said) => {
  const questions = said.filter((text) => text.endsWith('?'));
  for (const [at, text] of said.entries()) await hold(`Meeting ${at}`, daysAgo - at, [text, 'that is all for today'], questions);
  await looker.look(account);
  expect(current().next_actions.map(({ label }) => label)).toContain(`Show me what was said about “${name}”`);
});

it('brings two a day at most, and none about what the user doesn’t want', async () => {
  const about = (name: string) =>
    [0, 1, 2].map((at) => hold(`${name} ${at}`, 3 - at, [`the ${name} is here`, `we talk to the ${name} today`]));
  for (const name of ['printing company', 'lisbon team', 'travel agency']) await Promise.all(about(name));
  await looker.look(account);
  expect(titles()).toHaveLength(2);
  const { id, name } = current();
  context.insights.putAside(account, id, ['not_relevant'], () => true);
  vi.setSystemTime((NOON + DAY_SECONDS) * 1000);
  await hold('Again', 0, [`the ${name} is here again`, 'that is all']);
  await looker.look(account);
  expect(titles()).toHaveLength(2);
  expect(titles('archived')).toEqual([expect.stringContaining(capitalized(name))]);
});

it('keeps nothing of a meeting that was deleted', async () => {
  const sessions = await Promise.all(PRINTING.map((texts, at) => hold(`Meeting ${at + 1}`, 3 - at, texts)));
  await looker.look(account);
  context.chats.clearAlso(({ id }) => context.listenings.deleteOfChat(account, id));
  context.chats.delete(context.chats.find(account, sessions[0]!.chat)!);
  await looker.look(account);
  expect(titles()).toEqual([]);
  expect(context.store.prepare("SELECT count(*) FROM named_matter WHERE name = 'printing company'").pluck().get()).toBe(2);
});

/** Asks as pages do that show an insight. */
async function ask(text: string, id: number, page: string, quotedText = ''): Promise<string> {
  const chat = context.chats.create(account, { type: 'main_chat' });
  const refer = ChatMessageReference.create({ quotedText, view: { page, snapshotJson: JSON.stringify({ insight_id: String(id) }) } });
  const message = context.chats.messages.add(chat, { role: 'user', text, refer });
  const parts: string[] = [];
  const add = (card: Card) => void parts.push(`[${card.type}]`);
  const write = async (part: string) => void parts.push(part);
  const reply = { signal: new AbortController().signal, write, show: async () => {}, add: async (card: Card) => add(card), addBelow: add };
  await createAssistant(context).answer({ chat, message, hiddenText: '', timezone: 'UTC' }, reply);
  return parts.join('');
}

it('offers steps that the assistant carries out, and answers what is asked about it', async () => {
  for (const [at, texts] of PRINTING.entries()) await hold(`Meeting ${at + 1}`, 3 - at, texts);
  await looker.look(account);
  const { id, title, next_actions } = current();
  const answers = [];
  for (const { message = '' } of next_actions) answers.push(await ask(message, id, 'insight_action', `Insight: ${title}`));
  expect(answers).toEqual([
    expect.stringMatching(/^\[TaskCard\].*about “printing company”/),
    expect.stringContaining('<quote>The printing company has sent an offer for the flyers.</quote>'),
    expect.stringMatching(/^\[TodoCard\]“Talk about ‘printing company’” is on your/),
  ]);
  const opener = 'In my current situation, what does this look like concretely?';
  expect(await ask(opener, id, 'insight_detail', title)).toContain('“The printing company has sent an offer for the flyers.”');
  expect(await ask('Who needs the final text?', id, 'insight_detail', title)).toContain(
    '<quote>The printing company needs the final text this week.',
  );
  expect(await ask('When is my next meeting?', id, 'insight_detail', title)).toContain('your calendar');
});
