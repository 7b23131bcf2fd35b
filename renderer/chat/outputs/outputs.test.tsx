// @vitest-environment jsdom

import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { mapBackendStatus } from '../../tasks/task-status.ts';
import { ChatArtifactsPanel } from './chat-artifacts-panel.tsx';
import { outputFileIconKind } from './output-file-icon.tsx';
import { groupOutputTasks } from './output-tasks.ts';

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  startI18n();
});
afterEach(cleanup);

it.each([
  [' Image', 'photo', 'image'],
  ['pdf', 'plan', 'pdf'],
  ['', 'figures.xlsx', 'sheet'],
  ['', 'figures', undefined],
  [undefined, 'song.mp3', 'audio'],
])('knows the kind of a file of type %o called "%s"', (type, title, kind) => {
  expect(outputFileIconKind(type, title)).toBe(kind);
});

it('sorts tasks into open ones, the most urgent first, and completed ones', () => {
  const tasks = [
    { idStr: '1', title: 'Later', target: '', status: 'scheduled' },
    { idStr: '2', title: 'Old', target: '', status: 'cancelled' },
    { idStr: ' ', title: 'Nameless', target: '', status: 'needs_you' },
    { idStr: ' 3 ', title: ' ', target: ' Choose a hotel ', status: 'needs_you' },
    { idStr: '4', title: 'Now', target: '', status: 'in_progress' },
    { idStr: '5', title: '', target: '', status: 'failed' },
  ];
  const { active, completed } = groupOutputTasks(tasks);
  expect(active.map(({ id, title }) => `${id} ${title}`)).toEqual(['3 Choose a hotel', '1 Later', '4 Now']);
  expect(completed.map(({ id }) => id)).toEqual(['2', '5']);
  expect(mapBackendStatus('archived')).toBe('unknown');
});

const NOTHING = { status: 'ready', files: [], activeTasks: [], completedTasks: [], onRetry: () => {} } as const;
const buttons = () => screen.queryAllByRole('button').map((button) => button.getAttribute('aria-label') ?? button.textContent);

it('folds long lists and completed tasks', () => {
  const onOpenTask = vi.fn();
  const files = Array.from({ length: 7 }, (_, index) => ({ id: `${index}`, title: `File ${index}`, iconKind: undefined }));
  const completedTasks = [{ id: '9', title: 'Lisbon', status: 'done' }] as const;
  render(<ChatArtifactsPanel {...NOTHING} files={files} completedTasks={completedTasks} onOpenTask={onOpenTask} />);
  expect(screen.getAllByRole('heading').map(({ textContent }) => textContent)).toEqual(['Files 7', 'Tasks 0']);
  expect(buttons()).toEqual(['File 0', 'File 1', 'File 2', 'File 3', 'File 4', 'Show 2 more', 'Completed']);
  fireEvent.click(screen.getByText('Show 2 more'));
  fireEvent.click(screen.getByText('Completed'));
  expect(buttons().slice(5)).toEqual(['File 5', 'File 6', 'Show less', 'Completed', 'Done: Lisbon']);
  fireEvent.click(screen.getByText('Lisbon'));
  expect(onOpenTask).toHaveBeenCalledWith('9');
});

it('says that there is nothing, unless it leads to the to-dos, and offers to read again what failed', () => {
  const onRetry = vi.fn();
  const { rerender } = render(<ChatArtifactsPanel {...NOTHING} />);
  expect(screen.getByRole('dialog', { name: 'Outputs' }).textContent).toBe('No results yet');
  rerender(<ChatArtifactsPanel {...NOTHING} onOpenMyTodos={() => {}} />);
  expect(screen.getByRole('dialog').textContent).toBe('My to-dos');
  rerender(<ChatArtifactsPanel {...NOTHING} status="error" onRetry={onRetry} />);
  expect(screen.getByRole('alert').textContent).toContain("Couldn't load this resource.");
  fireEvent.click(screen.getByText('Retry'));
  expect(onRetry).toHaveBeenCalledOnce();
});
