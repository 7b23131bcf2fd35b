import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { RoutineError } from '../../common/services/routine/routine.ts';
import { ServiceContext } from '../context.ts';
import { updateGoal } from './instructions.ts';

let directory: string;
let context: ServiceContext;
let account: number;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-instructions-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

const brief = () => context.routines.enable(account, { templateId: 'morning-brief', enableRequestId: 'a' })!;
const said = (id: string) => context.chats.messages.recent(context.chats.findOfRoutine(account, id)!, 9).map(({ text }) => text);

it('changes what the instructions name, and says so in the chat of the routine', () => {
  const { id, goal, chatId, nextRunAt } = brief();
  const work =
    'I’ll list the to-dos that are due, tell you what is in your calendar, sum up your meetings and list the questions that nobody answered';
  const onFridays = goal.replace('Every weekday morning', 'On Fridays at 4 pm');
  const answer = updateGoal(context, account, id, ` ${onFridays}\n`);
  expect(answer).toMatchObject({ error: RoutineError.ROUTINE_ERROR_OK, changed: true, chatId, routine: { goalFull: onFridays } });
  expect(said(id)).toEqual([`I now run on Fridays at 4:00 pm, and no longer on weekdays at 8:00 am. As before, ${work}.`]);
  expect(context.routines.find(account, id)).toMatchObject({ name: 'Morning brief', triggerText: 'Fridays at 4:00 pm' });
  expect(context.routines.find(account, id)?.nextRunAt).not.toBe(nextRunAt);

  expect(updateGoal(context, account, id, onFridays)).toMatchObject({ error: RoutineError.ROUTINE_ERROR_OK, changed: false });
  expect(said(id)).toHaveLength(1);
  updateGoal(context, account, id, 'Every other week, list what was decided.');
  expect(said(id)[0]).toBe(
    'I can’t keep to “Every other week”, so I still run on Fridays at 4:00 pm. From now on, I’ll list what was decided.',
  );
});

it('says which times it can’t tell apart', () => {
  const { id } = brief();
  updateGoal(context, account, id, 'Every day at 6, list what was decided.');
  expect(said(id)[0]).toBe(
    'I can’t tell whether you mean every day at 6:00 am or every day at 6:00 pm, so I still run on weekdays at 8:00 am. From now on, I’ll list what was decided.',
  );
});

it('names a routine of the user after what it does now, and its chat with it', () => {
  const plan = { when: { weekdays: [1], times: [480] }, jobs: ['news'], words: 'Lisbon' } as const;
  const texts = { name: 'Lisbon', tagline: '', icon: 'eye', goal: 'Keep an eye on Lisbon' };
  const { id, chatId } = context.routines.create(account, { ...texts, plan }, 'a', 'active');
  updateGoal(context, account, id, 'Keep an eye on Porto');
  expect(context.routines.find(account, id)).toMatchObject({ name: 'Porto', tagline: 'Looks for what is new about “Porto”' });
  expect(context.chats.find(account, chatId)?.title).toBe('Porto');
});

it.each([
  ['that are empty', () => ' \n', RoutineError.ROUTINE_ERROR_INVALID_INPUT],
  ['that are too long', () => 'a'.repeat(8001), RoutineError.ROUTINE_ERROR_INVALID_INPUT],
  [
    'of a routine that was deleted',
    (id: string) => context.routines.setStatus(account, id, 'closed')!.goal,
    RoutineError.ROUTINE_ERROR_REJECTED,
  ],
])('refuses instructions %s', (_, textFor, error) => {
  const { id } = brief();
  expect(updateGoal(context, account, id, textFor(id))).toMatchObject({ error, changed: false });
  expect(said(id)).toEqual([]);
});
