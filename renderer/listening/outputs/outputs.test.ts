// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { RoutineListeningResult } from '../../../common/services/recap.ts';
import { captureOpenHandler } from './outputs-panel.tsx';
import type { CaptureRow } from './use-listening-artifacts.ts';
import { mapListeningOutputResults } from './use-output-results.ts';

it('has the newest of each file, and of each task the newest that says how it stands', () => {
  const made = (id: string, type: string, createdAt: number, title: string, detail: unknown = '') =>
    RoutineListeningResult.create({ id, type, createdAt, title, detailJson: JSON.stringify(detail) });
  const task = (status: string, headline = '') => ({ shell: { status, headline } });
  const groups = [
    [made('f', 'artifact', 1, 'Old.md'), made('t', 'task', 2, 'Call', task('needs_you', 'Call Ada')), made(' ', 'artifact', 9, 'None')],
    [made('f', 'artifact', 3, 'New.md'), made('t', 'task', 4, 'Call'), made('d', 'task', 5, 'Write', task('done'))],
  ];
  const { files, activeTasks, completedTasks } = mapListeningOutputResults(groups.map((items) => ({ routineId: '', name: '', items })));
  expect(files.map(({ title }) => title)).toEqual(['New.md']);
  expect(activeTasks).toEqual([{ id: 't', title: 'Call Ada', status: 'need' }]);
  expect(completedTasks.map(({ title }) => title)).toEqual(['Write']);
});

const note = { heading: '', body: 'Call Ada', time: '' };
it.each<[string, Partial<CaptureRow>, string | undefined]>([
  ['no failed note', { status: 'failed', note }, undefined],
  ['a note', { note, captureId: 'c' }, 'note'],
  ['a clip as its file', { captureType: 'recording', resourceId: 'r', captureId: 'c' }, 'resource'],
  ['a picture without a file as a capture', { captureType: 'photo', captureId: 'c' }, 'capture'],
  ['nothing without an id', { captureType: 'file' }, undefined],
])('opens %s', (_, fields, opened) => {
  const row = {
    id: '1',
    status: 'ready',
    captureType: 'file',
    summary: '',
    fileType: '',
    title: '',
    time: '',
    typeLabel: '',
    ...fields,
  } as const;
  const open = vi.fn();
  const openers = { onOpenCapture: () => open('capture'), onOpenResource: () => open('resource'), onOpenNote: () => open('note') };
  captureOpenHandler(row, openers)?.();
  expect(open.mock.lastCall?.[0]).toBe(opened);
});
