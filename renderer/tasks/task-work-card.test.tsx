// @vitest-environment jsdom

import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import { mapListeningTaskItem } from './listening-task-card.tsx';
import { TaskWorkCard, type WorkCardTask } from './task-work-card.tsx';

beforeAll(startI18n);
// Without this, the cards of earlier tests would stay in the document and `getByRole` would find
// several matches.
afterEach(cleanup);

const task: WorkCardTask = { id: '1', status: 'sugg', headline: 'Write the plan', time: '5m ago' };

it('opens the task, and lets the user decide about a suggested one without opening it', () => {
  const [onOpen, onAction] = [vi.fn(), vi.fn()];
  // One function for both renders, so that `rerender` changes nothing but the busy flag.
  const card = (busy: boolean) => <TaskWorkCard task={task} onOpen={onOpen} onAction={onAction} showSuggestionActions actionBusy={busy} />;
  const { rerender } = render(card(false));
  fireEvent.click(screen.getByRole('button', { name: 'Accept' }));
  // Compares the whole list of calls: one press makes one call, with the task and the decision but
  // without the button's look or disabled state.
  expect(onAction.mock.calls).toEqual([[task, { label: 'Accept', kind: 'primary', action: 'accept' }]]);
  expect(onOpen).not.toHaveBeenCalled();
  fireEvent.click(screen.getByRole('button', { name: 'Write the plan' }));
  expect(onOpen).toHaveBeenCalledWith(task);
  rerender(card(true));
  // In document order: the button that opens the task stays usable, and the two decisions are
  // locked.
  expect(screen.getAllByRole('button').map((button) => (button as HTMLButtonElement).disabled)).toEqual([false, true, true]);
});

// 'thinking' stands for a word that isn't known: it reads as Active but doesn't spin. 'toString'
// is a name that plain objects inherit, so it must be treated as unknown too.
it.each([
  ['active', 'Active', true],
  ['paused', 'Paused', false],
  ['thinking', 'Active', false],
  ['toString', 'Active', false],
])('says that a task is %s', (status, label, isTurning) => {
  const { container } = render(<TaskWorkCard task={{ ...task, status }} showSuggestionActions onAction={() => {}} />);
  expect([screen.getByText(label) !== null, container.querySelector('.zelu-spin') !== null]).toEqual([true, isTurning]);
  // The one button left is that which opens the task. Decisions need the status 'sugg', even with
  // `showSuggestionActions` and a handler given.
  expect(screen.getAllByRole('button')).toHaveLength(1);
});

it('opens an attachment that is stored', () => {
  const onOpenReference = vi.fn();
  const attachments = [{ resourceId: 'r1', name: 'Plan.pdf' }, { name: 'Lost.pdf' }];
  const { rerender } = render(<TaskWorkCard task={{ ...task, attachments }} onOpenReference={onOpenReference} />);
  fireEvent.click(screen.getByRole('button', { name: 'Plan.pdf' }));
  expect(onOpenReference.mock.calls).toEqual([[{ kind: 'resource', id: 'r1' }]]);
  // Without a `resourceId` there is nothing to open, so the name is still shown but its button is
  // disabled.
  expect(screen.getByText('Lost.pdf').closest('button')?.disabled).toBe(true);
  // Where nothing opens files, no button says that it does.
  rerender(<TaskWorkCard task={{ ...task, attachments }} />);
  expect(screen.getByText('Plan.pdf').closest('button')?.disabled).toBe(true);
});

it('shows a task that has neither title nor time', () => {
  // The blank headline gives way to the id, the status 'archived' becomes 'unknown', and the
  // topic's label loses its outer spaces.
  const item = mapListeningTaskItem('42', { shell: { headline: ' ', status: 'archived', topic: { id: 't1', label: ' Lisbon ' } } }, 'en');
  expect(item).toEqual({ id: '42', status: 'unknown', topic: 'Lisbon', topicId: 't1', time: 'Just now', headline: '42' });
});
