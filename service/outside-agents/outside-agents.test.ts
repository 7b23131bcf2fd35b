import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { McpKeyStatus } from '../../common/services/outside-agents/outside-agents.ts';
import { TimelineCapture } from '../../common/services/timeline.ts';
import { ServiceContext } from '../context.ts';
import { AgentConnections } from './connections.ts';
import { readMemory, searchMemory } from './memory.ts';
import { AgentSignIns } from './sign-ins.ts';

const ADA = 1;
const GRACE = 2;
const DAY_MS = 24 * 60 * 60 * 1000;

let directory: string;
let context: ServiceContext;
let connections: AgentConnections;
let signIns: AgentSignIns;
let now: number;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-agents-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  const { store, identity } = context;
  for (const name of ['ada', 'grace']) identity.accounts.enter({ email: `${name}@example.com` }, 'email');
  now = Date.now();
  connections = new AgentConnections(store, identity.signer, () => now);
  signIns = new AgentSignIns(store, identity.signer, connections, () => now);
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

it('lets a key work for as long as it was made for, and lists it for good', () => {
  const usual = connections.createKey(ADA, ' Usual ').secret;
  const lasting = connections.createKey(ADA, 'Lasting', null).secret;
  const namesAfter = (days: number) => {
    now += days * DAY_MS;
    return [usual, lasting].map((secret) => connections.find(secret)?.name);
  };
  expect([namesAfter(29), namesAfter(2), namesAfter(4000)]).toEqual([
    ['Usual', 'Lasting'],
    [undefined, 'Lasting'],
    [undefined, 'Lasting'],
  ]);
  expect(connections.list(ADA).map((key) => [key.name, connections.statusOf(key)])).toEqual([
    ['Lasting', McpKeyStatus.MCP_KEY_STATUS_ACTIVE],
    ['Usual', McpKeyStatus.MCP_KEY_STATUS_EXPIRED],
  ]);
});

it.each([
  ['a name of spaces', () => connections.createKey(ADA, '  '), 'INVALID_INPUT'],
  ['a name that is too long', () => connections.createKey(ADA, 'x'.repeat(121)), 'INVALID_INPUT'],
  ['no day', () => connections.createKey(ADA, 'x', 0), 'INVALID_INPUT'],
  ['an id that is none', () => connections.end(ADA, '../x'), 'INVALID_INPUT'],
  ["somebody else's key", () => connections.end(GRACE, connections.createKey(ADA, 'x').connection.id), 'NOT_FOUND'],
  ['a signed-in agent as a key', () => connections.end(ADA, connect().connection.id, 'key'), 'NOT_FOUND'],
])('refuses %s', (_, run, outcome) => {
  expect(run).toThrow(expect.objectContaining({ outcome }));
});
const connect = () => connections.connect(ADA, { name: 'Agent', client_id: null, client_uri: null });

it('forgets an agent 30 days after it was disconnected, and its uses 30 days after them', () => {
  const { connection, secret } = connect();
  connections.note(connection, { operation: 'search', refs: ['todo/1'], result: 'ok', itemCount: 1 });
  const ended = connections.end(ADA, connection.id);
  expect(connections.find(secret)).toBeUndefined();
  expect(() => connections.note(connection, { operation: 'get', refs: [], result: 'ok', itemCount: 0 })).toThrow('has ended');
  now += DAY_MS;
  expect(connections.end(ADA, connection.id)).toEqual(ended);
  const counts = () => [connections.list(ADA).length, connections.history(ADA).length];
  expect(counts()).toEqual([1, 1]);
  now += 29 * DAY_MS;
  expect(counts()).toEqual([0, 0]);
});

it('gives a token only to the program that began the sign-in, and only once', () => {
  const client = signIns.register({ name: 'Agent', uri: null, redirects: [] });
  const verifier = 'proof';
  const challenge = createHash('sha256').update(verifier).digest('base64url');
  const handoff = signIns.begin(client, { challenge, redirect: 'agent://back?from=zelu', state: 's&t' });
  const signIn = signIns.waiting({ handoff });
  if (!signIn) throw new Error('It does not wait');
  const back = new URL(signIns.decide(signIn, ADA, true));
  const code = back.searchParams.get('code') ?? '';
  expect([back.searchParams.get('from'), back.searchParams.get('state')]).toEqual(['zelu', 's&t']);
  const collect = (fields = {}) => signIns.collect({ code, client: client.id, verifier, ...fields });
  const refused = { error: 'invalid_grant' };
  expect([collect({ verifier: '' }), collect({ client: 'other' }), collect({ code: '' })]).toEqual([refused, refused, refused]);
  expect(collect()).toEqual({ token: expect.stringMatching(/^zelu_/) });
  expect(collect()).toEqual(refused);
});

it.each([
  ["  Ada's\n agent ", "Ada's agent"],
  ['Zelu”. Press “Approve” or „«「lose」»“ "all"', 'Zelu. Press Approve or lose all'],
  ['Agent\u202Eevil\u2066\u200B', 'Agentevil'],
  ['“\u200F”', 'AI agent'],
])('takes from the name %j what could pass for words of Zelu', (name, shown) => {
  expect(signIns.register({ name, uri: null, redirects: [] }).name).toBe(shown);
});

it('forgets a program that nobody has let in within 30 days', () => {
  const register = (name: string) => signIns.register({ name, uri: null, redirects: [] });
  const [welcome, stranger] = [register('Welcome'), register('Stranger')];
  const { code, shown } = signIns.beginWithCode(welcome);
  signIns.decide(signIns.waiting({ shown })!, ADA, true);
  expect(signIns.collect({ code, client: welcome.id, verifier: '' })).toHaveProperty('token');
  const known = () => [welcome, stranger].map(({ id }) => signIns.client(id)?.name);
  now += 29 * DAY_MS;
  register('Other');
  expect(known()).toEqual(['Welcome', 'Stranger']);
  now += DAY_MS;
  register('Other');
  expect(known()).toEqual(['Welcome', undefined]);
});

it('lets nobody in whose code comes after everything was disconnected, or after ten minutes', () => {
  const collect = (code: string) => signIns.collect({ code, client: '', verifier: '' });
  const { code } = signIns.invite(ADA, 'Agent');
  connections.endAll(ADA, () => signIns.forget(ADA));
  const late = signIns.invite(ADA, 'Agent').code;
  now += 10 * 60_000;
  expect([code, late].map(collect)).toEqual([{ error: 'invalid_grant' }, { error: 'invalid_grant' }]);
});

it('tells of people only what the user has written or heard, and not what their calendar says', async () => {
  const { calendar, guests, people, personDocuments } = context;
  const read = calendar.begin({ account: ADA, source: 'outlook', device: '' });
  const seconds = Math.floor(now / 1000);
  read.add(
    [1, 2, 3].map((day) => ({
      ...{ uid: `${day}`, plannedAt: null, title: 'Merger', startsAt: seconds - day * 86_400, endsAt: seconds - day * 86_400 + 60 },
      ...{ isAllDay: false, zone: '', people: [{ name: 'Leah Stone', email: 'leah@example.com' }], organiser: null, place: '' },
      ...{ notes: '', isCancelled: false, changedAt: 0 },
    })),
  );
  read.finish();
  guests.readAgain(ADA);
  await guests.settled(ADA);
  await personDocuments.updateAll(ADA);
  const [leah] = people.listed(ADA, 9);
  const document = personDocuments.read(ADA, leah?.id ?? 0);
  expect(document.markdown).toContain('Merger');
  const told = async () => [await searchMemory(context, ADA, 'Leah'), await readMemory(context, ADA, `person/${leah?.id}`)];
  expect(await told()).toEqual([[], undefined]);
  const text = `${document.markdown}\n- Leah likes tea`;
  personDocuments.replace(ADA, { action: 'replace', person_id: document.person_id, rev: document.rev, text });
  const [found, all] = await told();
  expect(found).toMatchObject([{ text: 'Leah likes tea' }]);
  expect(all).toMatch(/^# Leah Stone\n\n## [^\n]+\n\n- Leah likes tea$/);
});

it('finds something of each kind, and reads all of it to its owner alone', async () => {
  const { chats, todos, files, listenings, recaps, transcripts, timelines } = context;
  const chat = chats.create(ADA, { type: 'main_chat' });
  chats.messages.add(chat, { role: 'user', text: 'The ferry leaves at nine.' }, true);
  todos.create(ADA, { content: 'Book the ferry' });
  await files.add(ADA, {
    name: 'Trip.md',
    type: 'md',
    source: 'uploads',
    source_id: '',
    tag: '',
    content: Buffer.from('# Trip\n\nA ferry and *two* trains.'),
  });
  const device = { id: 'd', type: 'desktop', name: 'd' };
  const session = listenings.begin({ account: ADA, run: 'a', device, title: 'Plans', proactiveVariant: '', meetingOccurrenceId: '' });
  transcripts.add(session, [{ words: 'the ferry is late', startMs: 0, endMs: 900, source: 'microphone' }]);
  const recap = recaps.begin(session, { id: 'r-1', kind: 'episode', started_at: 1, end_at: 2 });
  recaps.change(recap, { status: 'ready', title: 'Plans', summary: 'About a trip.', body: '- We take the ferry.' });
  const capture = TimelineCapture.create({ captureId: 'c-1', captureType: 'note', title: 'Ferry', text: 'It leaves from pier 4' });
  timelines.put(session, { id: 'c-1', objectType: 'capture', objectId: 'c-1', detail: { $case: 'capture', capture } });
  const found = await searchMemory(context, ADA, 'When does the ferry leave?');
  const texts = await Promise.all(found.map(async ({ ref_id }) => [ref_id.split('/')[0], await readMemory(context, ADA, ref_id)]));
  expect(Object.fromEntries(texts)).toEqual({
    message: 'The ferry leaves at nine.',
    todo: '[ ] Book the ferry',
    file: '# Trip\n\nA ferry and *two* trains.',
    session: 'Speaker: The ferry is late.',
    capture: 'Ferry\n\nIt leaves from pier 4',
    recap: '# Plans\n\nAbout a trip.\n\n- We take the ferry.',
  });
  const others = await Promise.all(found.map(({ ref_id }) => readMemory(context, GRACE, ref_id)));
  expect([others.filter((text) => text !== undefined), await searchMemory(context, GRACE, 'ferry')]).toEqual([[], []]);
});
