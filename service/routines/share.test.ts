import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { RoutineShareLink, RoutineSharePreview, SharedRoutine, SharedRoutineRecipient } from '../../common/server/api/share.ts';
import { SendChatMessageRequest } from '../../common/services/chat/chat.ts';
import { ServiceContext } from '../context.ts';
import { sharing } from '../sharing/api.ts';
import { updateGoal } from './instructions.ts';
import type { RoutinePlan } from './plan.ts';
import { nameOf } from './read-work.ts';
import { routineSharing } from './share.ts';

const [ADA, GRACE] = [1, 2];
const MONDAYS = { weekdays: [1], times: [8 * 60] };
const GONE = 'this routine is no longer shared';
const CHANGED = 'the routine has changed since';
const MISSING = 'there is no such routine';

type Handler = (request: object) => unknown;
let directory: string;
let context: ServiceContext;
let routes: Map<string, Handler>;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-routine-sharing-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  for (const name of ['Ada', 'Grace']) context.identity.accounts.enter({ email: `${name}@example.com`, name }, 'email');
  routes = new Map();
  const api = {
    http: { address: () => ({ port: 80 }) },
    on: (route: string, ...rest: Handler[]) => routes.set(route, rest.at(-1)!) && api,
    onPrivate: () => api,
  };
  const frame = { ...context, api } as unknown as ServiceContext;
  sharing(frame);
  routineSharing(frame);
});
afterEach(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

const ask = async <T>(account: number, route: string, body: object, params = {}) =>
  (await routes.get(route)?.({ account, body, params })) as T;
const preview = (id: string, account = ADA) => ask<RoutineSharePreview>(account, 'POST /share/routine/preview', { routine_id: id });
const share = (snapshot_id: string, account = ADA) =>
  ask<RoutineShareLink>(account, 'POST /share/create', { type: 'routine', snapshot_id });
const tokenOf = ({ share_url }: RoutineShareLink) => new URL(share_url).searchParams.get('k') ?? '';
const open = (token: string, account = GRACE) => ask<SharedRoutine>(account, 'GET /share/:token', {}, { token });
const enable = (token: string, account = GRACE) => ask<SharedRoutineRecipient>(account, 'POST /share/routine/chat', { token });
const stop = (id: string, account = ADA) => ask(account, 'DELETE /share/routine/:id', {}, { id });

function create(words: string): string {
  const plan: RoutinePlan = { when: MONDAYS, jobs: ['news'], words };
  return context.routines.create(
    ADA,
    { ...nameOf(plan), goal: `Every Monday, look for ${words}. My boss must not know.`, plan },
    words,
    'active',
  ).id;
}

it('gives away what the sheet shows, once to each, until the owner stops it', async () => {
  const id = create('Lisbon');
  const { snapshot_id, snapshot, shared, existing_link } = await preview(id);
  expect([snapshot.reads, shared, existing_link]).toEqual(['News about “Lisbon”', false, null]);
  const link = await share(snapshot_id);
  expect(await share(snapshot_id)).toEqual(link);
  expect(context.routines.list(ADA)).toMatchObject([{ shared: true }]);

  const token = tokenOf(link);
  expect(await open(token)).toEqual({ type: 'routine', snapshot, recipient: { routine_status: '' } });
  const added = await enable(token);
  const [own] = context.routines.list(GRACE);
  expect(own).toMatchObject({ name: 'Lisbon', status: 'active', goal: 'On Mondays at 8:00 am, look for what is new about “Lisbon”.' });
  expect(added).toEqual({ routine_status: 'added', added_routine_id: own?.id });
  expect(await enable(token)).toEqual(added);
  expect((await open(token)).recipient).toEqual(added);
  expect((await open(token, ADA)).recipient).toEqual({ routine_status: 'added', added_routine_id: id });

  // Whoever has deleted it can have it again.
  context.routines.setStatus(GRACE, own!.id, 'closed');
  expect((await enable(token)).added_routine_id).not.toBe(own?.id);

  await stop(id, GRACE);
  context.routines.setStatus(ADA, id, 'closed');
  // So can the owner, whose routine it was.
  expect((await open(token, ADA)).recipient).toEqual({ routine_status: '' });
  expect(await enable(token, ADA)).toEqual(await enable(token, ADA));
  expect(context.routines.list(ADA)).toHaveLength(1);
  await stop(id);
  for (const answer of [open(token), enable(token), open('never')]) await expect(answer).rejects.toThrow(GONE);
  expect(context.routines.list(GRACE)).toHaveLength(1);
});

it('shows the owner what others see while there is a link, and shares nothing that has changed since it was shown', async () => {
  const id = create('Lisbon');
  const old = await preview(id);
  updateGoal(context, ADA, id, 'Every Monday, look for news about Porto');
  await expect(share(old.snapshot_id)).rejects.toThrow(CHANGED);
  const { snapshot_id, snapshot } = await preview(id);
  expect(snapshot.name).toBe('Porto');
  const link = await share(snapshot_id);
  updateGoal(context, ADA, id, 'Every Monday, look for news about Faro');
  expect(await preview(id)).toEqual({ snapshot_id, snapshot, shared: true, existing_link: link });
  await stop(id);
  expect(await preview(id)).toMatchObject({ snapshot: { name: 'Faro' }, shared: false, existing_link: null });
});

it('gives a link its full time again when the owner gets to see it again', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const id = create('Lisbon');
  const token = tokenOf(await share((await preview(id)).snapshot_id));
  const passDays = (days: number) => vi.setSystemTime(Date.now() + days * 24 * 60 * 60 * 1000);
  passDays(5);
  expect(tokenOf((await preview(id)).existing_link!)).toBe(token);
  passDays(5);
  expect((await open(token)).type).toBe('routine');
  passDays(5);
  await expect(open(token)).rejects.toThrow(GONE);
});

it('lets only the owner prepare and share a copy', async () => {
  const { snapshot_id } = await preview(create('Lisbon'));
  await expect(preview('1', GRACE)).rejects.toThrow(MISSING);
  await expect(share(snapshot_id, GRACE)).rejects.toThrow(CHANGED);
});

it.each(['the budget with Anna Schmidt', 'a gift for Anna-Lena', 'Mr Hansen', 'laura'])(
  'gives away nobody in “%s”, known or not',
  async (words) => {
    const { snapshot } = await preview(create(words));
    expect(snapshot).toMatchObject({ name: 'News', reads: 'News' });
    expect(JSON.stringify(snapshot)).not.toMatch(/Anna|Schmidt|Hansen|laura/i);
  },
);

it('takes no word for a name because it begins the name of a routine', async () => {
  expect((await preview(create('hunter jackets'))).snapshot.name).toBe('Hunter jackets');
});

it('asks for new words where the old ones were personal, and then turns the routine on', async () => {
  context.people.add(ADA, 'Nora Lind');
  const { snapshot_id, snapshot } = await preview(create('Noras new flat'));
  expect(JSON.stringify(snapshot)).not.toMatch(/Nora(?!:)|flat/);
  const token = tokenOf(await share(snapshot_id));
  const { chat_id = 0, ...rest } = await enable(token);
  expect(rest).toEqual({ routine_status: '' });
  expect(await enable(token)).toEqual({ routine_status: '', chat_id });
  expect(context.routines.list(GRACE)).toMatchObject([{ status: 'draft' }]);

  const chat = context.chats.find(GRACE, chat_id)!;
  const said = () => context.chats.messages.recent(chat, 1)[0]?.text;
  expect(said()).toBe('What shall I keep an eye on for you?');
  let isAnswered: boolean | undefined;
  context.conversations.open(chat, 'phone', 0, ({ composer }) => {
    isAnswered = composer?.canSend ?? isAnswered;
  });
  context.conversations.send(chat, { id: 'phone', timezone: 'Europe/Lisbon' }, SendChatMessageRequest.create({ text: 'Porto, please.' }));
  await vi.waitFor(() => expect(said()).toContain('It’s on: on Mondays at 8:00 am, I’ll look for what is new about “Porto”.'), 9000);
  await vi.waitFor(() => expect(isAnswered).toBe(true));
  const [own] = context.routines.list(GRACE);
  expect(own).toMatchObject({ name: 'Porto', status: 'active', goal: 'On Mondays at 8:00 am, look for what is new about “Porto”.' });
  expect(await enable(token)).toEqual({ routine_status: 'added', added_routine_id: own?.id });
});
