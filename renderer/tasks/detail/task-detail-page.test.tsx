// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { agentCardToLocal } from '../../content/cards/model/local-card.ts';
import { startI18n } from '../../i18n/language.ts';
import type { TaskStatus } from '../task-status.ts';
import { formatTaskCardTimestamp, lifecycleEntry } from './detail-view.ts';
import { TaskDetailPage } from './task-detail-page.tsx';
import type { TaskItem, TaskItemDetail } from './task-item.ts';

beforeAll(() => {
  startI18n();
  globalThis.IntersectionObserver = class {
    observe() {}
    disconnect() {}
  } as never;
});
// Queries through screen search the whole document, so a page left over from an earlier test would
// give getByRole more than one match.
afterEach(cleanup);

/**
 * Without the second argument the task has no detail key at all. With it, the lists start empty
 * and the given fields override them.
 */
const item = (status: TaskStatus, detail?: Partial<TaskItemDetail>): TaskItem => ({
  id: '1',
  status,
  topic: 'Task',
  time: '5m ago',
  headline: 'Find a hotel',
  detailTitle: '',
  attachments: [],
  source: {},
  ...(detail && {
    detail: { meta: '', agentOutputs: [], followUps: [], activity: [], references: [], sources: [], actions: [], ...detail },
  }),
});
/**
 * The async act lets promises and state updates that follow the click settle before the test goes
 * on.
 */
const press = (name: string) => act(async () => screen.getByRole('button', { name }).click());

it('shows what is known of a task that has nothing more to tell', () => {
  render(<TaskDetailPage task={item('paused')} />);
  expect(screen.getAllByRole('heading').map(({ textContent }) => textContent)).toEqual(['Find a hotel', 'Activity', 'Instructions']);
  // textContent joins a row's title and time without a space, hence 'Paused5m ago'.
  expect(screen.getAllByRole('listitem').map(({ textContent }) => textContent)).toEqual(['Paused5m ago', 'Created by ZeluEarlier']);
});

it.each([
  ['the first primary one of its actions', ['Later', 'Answer'], 'Answer'],
  ['the first of others', ['Later', 'Never'], 'Later'],
])('answers a task with %s', async (_, labels, expected) => {
  // Only 'Answer' is made primary. In the second case both actions are ghosts, so the first in the
  // list is expected.
  const actions = labels.map((label) => ({ label, action: label, kind: label === 'Answer' ? 'primary' : 'ghost' }) as const);
  const task = item('need', { actions, summaryText: 'Which one?' });
  const onAction = vi.fn();
  const { rerender } = render(<TaskDetailPage task={task} tasks={{ onAction }} />);
  await press(expected);
  // Comparing the whole list of calls also proves that there was just one.
  expect(onAction.mock.calls).toEqual([[task, actions.find(({ label }) => label === expected)]]);
  // Without controls the button stays in its place but can't be pressed.
  rerender(<TaskDetailPage task={task} />);
  expect(screen.getByRole<HTMLButtonElement>('button', { name: expected }).disabled).toBe(true);
});

/**
 * The card carries a status of its own, which may differ from that of the task it is put on.
 */
const cardOf = (status: string, slots = {}) =>
  agentCardToLocal({ cardId: 'c', type: 'TaskCard', shell: { headline: 'Find a hotel', status }, slots }, 'test', 0);

// A card's 'suggested' gives way to the status of the active task, while its 'scheduled' is what
// gets shown.
it.each<[TaskStatus, string, string]>([
  ['active', 'suggested', 'Active'],
  ['active', 'scheduled', 'Scheduled'],
])('shows of a task that is "%s" above a card that says "%s": %s', (status, onCard, shown) => {
  render(<TaskDetailPage task={item(status, { detailCard: cardOf(onCard) })} />);
  expect(screen.getByText(shown)).toBeTruthy();
});

// The field's preset value goes along under the field's id although nobody has typed anything:
// 'words' becomes 'Lisbon'.
it('takes along what was answered on the card of a suggested task', async () => {
  const field = { id: 'words', label: 'Which words?', mode: 'text', value: 'Lisbon' };
  const task = item('sugg', { detailCard: cardOf('suggested', { form: { fields: [field] } }) });
  const onAction = vi.fn();
  render(<TaskDetailPage task={task} tasks={{ onAction }} />);
  await press('Accept');
  expect(onAction.mock.calls).toEqual([[task, { label: 'Accept', kind: 'primary', action: 'accept', form: { words: 'Lisbon' } }]]);
});

it.each<[TaskStatus, string | undefined]>([
  ['need', 'cancel'],
  ['active', 'cancel'],
  ['paused', 'cancel'],
  ['failed', 'restore'],
  ['cancelled', 'restore'],
  ['sugg', undefined],
  ['done', undefined],
])('offers for a task that is "%s": %s', (status, entry) => expect(lifecycleEntry(item(status))).toBe(entry));

it('reads times of cards in every form', () => {
  // Months count from 0, so 2 is March. The date is built in local time, which keeps the expected
  // hour the same in whatever time zone the test runs.
  const seconds = new Date(2027, 2, 5, 9, 30).getTime() / 1000;
  // Seconds, milliseconds and seconds as padded text all give the same date. Text that is already
  // finished is only trimmed, and '2027' stays as it is instead of being read as seconds.
  expect([seconds, seconds * 1000, ` ${seconds} `, ' 5m ago ', '2027'].map(formatTaskCardTimestamp)).toEqual([
    ...Array(3).fill('Mar 5, 9:30 am'),
    '5m ago',
    '2027',
  ]);
});
