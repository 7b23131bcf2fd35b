import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ChatMessageReference } from '../../common/services/chat/chat.ts';
import { RoutineActivityMode, RoutineError } from '../../common/services/routine/routine.ts';
import { ServiceContext } from '../context.ts';
import { sectionsOf } from './sections.ts';

let directory: string;
let context: ServiceContext;
let account: number;
let id: string;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T08:30:00Z') });
  directory = mkdtempSync(join(tmpdir(), 'zelu-sections-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
  context.routines.setTimeZone(account, 'Asia/Tokyo');
  const plan = { when: { weekdays: [1], times: [480] }, jobs: ['news'], words: 'Lisbon' } as const;
  const texts = { name: 'Lisbon', tagline: '', icon: '', goal: 'Look in gmail and Slack for the outlook of Lisbon' };
  ({ id } = context.routines.create(account, { ...texts, plan }, 'a', 'active'));
});
afterEach(() => {
  context.close();
  vi.useRealTimers();
  rmSync(directory, { recursive: true });
});

/** Has the routine work, and answers the name of that run. */
function run(time: string, text?: string): string {
  vi.setSystemTime(new Date(time));
  const run = context.routineRuns.end({ account, routine: Number(id), cause: time, planned_at: 0, attempts: 0 });
  const message = text && context.chats.messages.say(context.routines.openChat(account, id)!, { text });
  if (message) context.routines.outputs.addOfRun(run, text, Number(message.id));
  return `run-${run.id}`;
}
const itemsOn = (date: string) =>
  sectionsOf(account, id, date, context).activity?.items.map(({ kind }) =>
    kind?.$case === 'normal' ? [kind.normal.runId, ...kind.normal.outputs.map(({ markdown }) => markdown)] : [],
  );

it('tells what a routine did on one day of its user, and on which others it did something', () => {
  expect(sectionsOf(account, id, '', context)).toMatchObject({
    ...{ info: { name: 'Lisbon' }, header: {}, settings: { notifications: 'important_updates' } },
    activity: { mode: RoutineActivityMode.ROUTINE_ACTIVITY_MODE_DAILY, dates: [], items: [] },
  });
  const first = run('2026-12-30T10:00Z', 'One');
  const late = run('2026-12-30T16:00Z', 'Two');
  const idle = run('2026-12-30T17:00Z');
  expect(sectionsOf(account, id, '', context).activity).toMatchObject({ dates: ['2026-12-31', '2026-12-30'], date: '2026-12-31' });
  expect(itemsOn('')).toEqual([[idle], [late, 'Two']]);
  expect(itemsOn('2026-12-30')).toEqual([[first, 'One']]);
  expect(itemsOn('2026-12-29')).toEqual([]);
  expect(sectionsOf(account, id, '2026-13-40', context).error).toBe(RoutineError.ROUTINE_ERROR_INVALID_INPUT);
});

it('lists the files that were sent in its chat, and the apps that its instructions name', async () => {
  const file = { name: 'Hotels.md', type: 'md', source: 'uploads', source_id: '', tag: '', content: Buffer.from('-') };
  const [kept, deleted] = [await context.files.add(account, file), await context.files.add(account, { ...file, name: 'Old.md' })];
  const chat = context.routines.openChat(account, id)!;
  for (const resourceIds of [[kept], [deleted, kept]]) {
    context.chats.messages.ask(chat, 'ada', { text: 'Look here', refer: ChatMessageReference.create({ resourceIds }) }, '');
  }
  context.files.delete(account, deleted);
  expect(sectionsOf(account, id, '', context).instructions).toMatchObject({
    goalFull: 'Look in gmail and Slack for the outlook of Lisbon',
    references: [{ type: 'file', title: 'Hotels.md', ref: `zelu://resource?id=${kept}&title=Hotels.md` }],
    connectors: [
      { connector: 'gmail', auth: 'needed' },
      { connector: 'slack', auth: 'needed' },
    ],
  });
});
