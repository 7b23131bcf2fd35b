// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import type { TodoDraft } from '../../todos/todo-draft.ts';
import { useTaskCreateAttachments } from './task-create-attachments.ts';
import { TaskCreateDialog } from './task-create-dialog.tsx';

beforeAll(() => {
  startI18n();
  globalThis.ResizeObserver = class {
    observe() {}
    unobserve() {}
    disconnect() {}
  };
});
afterEach(cleanup);

const MILK: TodoDraft = { text: 'Milk', flagged: false, recurrence: 'daily' };

function open(initialDraft = MILK) {
  const [onSubmit, onClose] = [vi.fn(async (_: TodoDraft) => false), vi.fn()];
  const element = (draft: TodoDraft) => (
    <TaskCreateDialog open mode="todo" editing initialDraft={draft} onSubmit={onSubmit} onClose={onClose} />
  );
  const { rerender } = render(element(initialDraft));
  return { onSubmit, onClose, begin: (draft: TodoDraft) => rerender(element(draft)) };
}
const field = () => screen.getByRole<HTMLTextAreaElement>('textbox');
const type = (value: string) => fireEvent.change(field(), { target: { value } });
const press = (name: string) => act(async () => screen.getByRole('button', { name }).click());
const enter = (more: object = {}) => act(async () => void fireEvent.keyDown(field(), { key: 'Enter', ...more }));

it('stores with Enter, unless the key belongs to the text', async () => {
  const { onSubmit, onClose, begin } = open();
  type('  ');
  await enter();
  type(' Oat milk ');
  await enter({ shiftKey: true });
  await enter({ isComposing: true });
  expect(onSubmit).not.toHaveBeenCalled();
  await enter();
  expect(onSubmit.mock.calls).toEqual([[{ ...MILK, mode: 'todo', text: 'Oat milk', attachmentResourceIdStrs: [] }]]);
  expect([field().value, onClose.mock.calls]).toEqual([' Oat milk ', []]);
  onSubmit.mockRejectedValueOnce(new Error('no')).mockResolvedValueOnce(true);
  await enter();
  expect(onClose).not.toHaveBeenCalled();
  await enter();
  expect(onClose).toHaveBeenCalledOnce();
  begin({ text: 'Tea', flagged: true });
  expect(field().value).toBe('Tea');
});

it('sets a deadline for nine where no time is given, and takes settings back', async () => {
  const { onSubmit, onClose } = open();
  await press('Deadline');
  fireEvent.change(screen.getByLabelText('Deadline', { selector: 'input' }), { target: { value: '2037-02-08' } });
  await press('Next month');
  await press('Thursday, March 5, 2037');
  fireEvent.change(screen.getByLabelText('Time'), { target: { value: '' } });
  await press('Set');
  await press('Daily');
  await press('Never');
  await press('Save');
  const deadlineAt = new Date(2037, 2, 5, 9).getTime() / 1000;
  expect(onSubmit.mock.lastCall?.[0]).toMatchObject({ deadlineAt, recurrence: undefined });
  await press('Mar 5, 2037, 9:00 am');
  await act(async () => void fireEvent.keyDown(document.activeElement ?? document.body, { key: 'Escape' }));
  expect([screen.queryByLabelText('Time'), onClose.mock.calls]).toEqual([null, []]);
});

it('sends of something new only what belongs to its kind', async () => {
  const onSubmit = vi.fn(async () => true);
  const loadTopics = async () => ['Lisbon', 'Hiring'].map((title) => ({ id: title, title }));
  const draft = { text: 'Plan', flagged: true, recurrence: 'daily' } as const;
  render(<TaskCreateDialog open mode="todo" initialDraft={draft} loadTopics={loadTopics} onSubmit={onSubmit} onClose={() => {}} />);
  await press('Task');
  await press('Topic');
  fireEvent.change(screen.getByLabelText('Search topics'), { target: { value: ' LIS' } });
  expect(screen.queryByRole('button', { name: 'Hiring' })).toBeNull();
  await press('Lisbon');
  await press('Create');
  const topic = { id: 'Lisbon', title: 'Lisbon' };
  expect(onSubmit.mock.calls).toEqual([[{ mode: 'task', text: 'Plan', flagged: false, topic, attachmentResourceIdStrs: [] }]]);
});

it('waits for files, and heeds only the newest attempt to upload one', async () => {
  const uploads: { answer: (id: string) => void; fail: () => void }[] = [];
  const upload = () => new Promise<string>((answer, fail) => uploads.push({ answer, fail: () => fail(new Error('no')) }));
  const { result } = renderHook(() => useTaskCreateAttachments(upload));
  const status = () => result.current.attachments.map(({ status }) => status).join();
  const run = (step: () => void) => act(async () => step());
  await run(() => result.current.addFiles([new File([], 'a.txt'), new File([], 'b.txt')]));
  const [a = '', b = ''] = result.current.attachments.map(({ localId }) => localId);
  await run(() => uploads[0]?.answer(''));
  expect([status(), result.current.hasFailed]).toEqual(['failed,uploading', true]);
  await run(() => result.current.retryAttachment(a));
  await run(() => result.current.retryAttachment(a));
  await run(() => uploads[2]?.answer('old'));
  await run(() => result.current.removeAttachment(b));
  await run(() => uploads[1]?.fail());
  expect(status()).toBe('uploading');
  await run(() => uploads[3]?.answer('new'));
  expect([status(), result.current.attachmentResourceIdStrs]).toEqual(['success', ['new']]);
});
